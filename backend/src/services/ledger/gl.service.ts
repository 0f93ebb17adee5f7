// Writes journals: as drafts, posted at once, or several in one go. Whoever needs an entry in the ledger comes here.
import type { Account, JournalEntry, JournalLine } from "../../../../generated/prisma/client.js";
import { booleanOf } from "../../../../lib/booleanOf.js";
import type { Logger } from "../../../../lib/kelo-structured-log.js";
import { database, getActiveTenantSlug, runWithClient, type TransactionClient } from "../../database.js";
import { badRequest, conflict, errorMessage, field, notFound, unprocessable } from "../../errors.js";
import { logger } from "../../logging.js";
import { evaluateAndFlag } from "../controls/anomalyDetection.service.js";
import { assertWorkflowApproved } from "../controls/workflowGate.service.js";
import { traceOperation } from "../frame/tracing.service.js";
import { scheduleAutoReversal } from "./autoReversalSchedule.js";
import { resolveLegalEntityId } from "./book.service.js";
import { lockCompany } from "./companyLock.js";
import { journalPosted } from "./documentEvent.service.js";
import { requireOwnedJournalLineRelations } from "./entityOwnership.service.js";
import { assertBalancedJournal } from "./journalBalance.js";
import {
  assertManualJournalFunctionalBalance,
  type JournalInput,
  type PreparedJournal,
  prepareJournal,
  requirePostableAccounts,
} from "./journalInput.js";
import { allocateNextNumber } from "./numbering.service.js";
import { assertPostingDateAllowed } from "./period.service.js";

export type WrittenJournal = JournalEntry & { lines: (JournalLine & { account: Account })[] };

const inOrder = { lines: { orderBy: { id: "asc" } } } as const;

/**
 * With a transaction the journal stands or falls with the caller's other work. The caller then defers what follows a posting and
 * calls `afterPosting` once that transaction is committed.
 */
export async function createJournal(
  input: JournalInput,
  { transaction, deferPostEffects = false }: { transaction?: TransactionClient; deferPostEffects?: boolean } = {},
): Promise<WrittenJournal> {
  if (transaction) {
    if (booleanOf(input.postNow) && !deferPostEffects) {
      throw unprocessable("Injected transactions support draft journals only");
    }
    return joined(transaction, async () => {
      const journal = await prepareJournal(input);
      return withLines(await writeJournal(transaction, journal), journal);
    });
  }
  const journal = await prepareJournal(input);
  const written = await runJournalCreateWithNumberRetry(() =>
    database.$transaction((opened) => joined(opened, () => writeJournal(opened, journal))),
  );
  // Read after the commit: the next person can post by then.
  const entry = await withLines(written, journal);
  if (journal.postNow && !deferPostEffects) await afterPosting(entry);
  return entry;
}

/** All of them or none, also across companies. */
export async function createJournalsAtomically(
  inputs: readonly (JournalInput & { legalEntityId: number })[],
): Promise<WrittenJournal[]> {
  if (!Array.isArray(inputs) || inputs.length === 0) throw badRequest("At least one journal is required");
  const companies = [...new Set(inputs.map(({ legalEntityId }) => Number(legalEntityId)))].sort((a, b) => a - b);
  if (companies.some((id) => !Number.isInteger(id) || id < 1)) {
    throw badRequest("Every journal requires a legal entity");
  }
  const entries = await runJournalCreateWithNumberRetry(() =>
    database.$transaction(
      async (transaction) => {
        // In one order for everybody, or two batches could wait for each other.
        for (const id of companies) await lockCompany(transaction, id);
        const written: WrittenJournal[] = [];
        for (const input of inputs) {
          written.push(await createJournal(input, { transaction, deferPostEffects: true }));
        }
        return written;
      },
      { timeout: 30_000 },
    ),
  );
  for (const entry of entries) if (entry.status === "posted") await afterPosting(entry);
  return entries;
}

/** Posts a draft. A second time it answers the posted entry as it is. */
export async function postJournal(request: {
  id: number;
  legalEntityId?: number | null;
  actorUserId?: number | null;
  logger?: Logger;
}) {
  const { id, actorUserId = null } = request;
  const legalEntityId = await resolveLegalEntityId(request.legalEntityId);
  const post = async () => {
    const draft = await findJournal(legalEntityId, id);
    if (draft.status !== "posted") await assertManualJournalFunctionalBalance({ legalEntityId, lines: draft.lines });
    const { entry, isNew } = await database.$transaction((transaction) =>
      joined(transaction, () => postDraft(transaction, { id, legalEntityId, actorUserId })),
    );
    if (isNew) await afterPosting(entry);
    return entry;
  };
  return traceOperation("gl.postJournal", post, {
    logger: request.logger,
    attributes: { journalId: id, legalEntityId },
  });
}

/** What follows a posting once it is certain. Its failure changes nothing about the posting. */
export async function afterPosting(journal: JournalEntry & { lines: JournalLine[] }): Promise<void> {
  try {
    await evaluateAndFlag({ journal });
  } catch (error) {
    logger.warn("A posted journal could not be checked for anomalies", {
      journalId: journal.id,
      message: errorMessage(error),
    });
  }
}

async function writeJournal(transaction: TransactionClient, journal: PreparedJournal): Promise<JournalEntry> {
  const { legalEntityId, bookId, postingDate, postNow, actorUserId, autoReverseDate, description, lines } = journal;
  // This locks the company, so the checks below see what was committed last. A refusal gives the number back.
  const entryNumber = await allocateNextNumber(transaction, legalEntityId, "journalEntry");
  if (postNow) {
    await assertPostingDateAllowed({ legalEntityId, date: postingDate, book: bookId, client: transaction });
    await refuseUnderApproval(transaction, legalEntityId);
  }
  await requireOwnedJournalLineRelations(transaction, legalEntityId, lines);
  const entry = await transaction.journalEntry.create({
    data: {
      legalEntityId,
      bookId,
      entryNumber,
      status: postNow ? "posted" : "draft",
      postedAt: postNow ? new Date() : null,
      postingDate,
      createdById: actorUserId,
      description,
      referenceType: journal.referenceType,
      referenceId: journal.referenceId,
      lines: { create: lines },
    },
  });
  if (autoReverseDate) await scheduleAutoReversal(transaction, entry.id, autoReverseDate);
  if (postNow) await journalPosted(transaction, entry, actorUserId);
  return entry;
}

async function withLines(entry: JournalEntry, { accounts }: PreparedJournal): Promise<WrittenJournal> {
  const lines = await database.journalLine.findMany({ where: { entryId: entry.id }, ...inOrder.lines });
  return {
    ...entry,
    lines: lines.flatMap((line) => {
      const account = accounts.get(line.accountId);
      return account ? [{ ...line, account }] : [];
    }),
  };
}

async function postDraft(
  transaction: TransactionClient,
  { id, legalEntityId, actorUserId }: { id: number; legalEntityId: number; actorUserId: number | null },
) {
  await lockCompany(transaction, legalEntityId);
  const stored = await findJournal(legalEntityId, id);
  if (stored.status === "posted") return { entry: stored, isNew: false };
  await assertWorkflowApproved(transaction, { actionKey: "journal.post", targetId: id, legalEntityId, actorUserId });
  if (stored.lines.length < 2) throw unprocessable("At least 2 journal lines are required before posting");
  assertBalancedJournal(stored.lines);
  await assertManualJournalFunctionalBalance({ legalEntityId, lines: stored.lines });
  const { postingDate: date, bookId: book } = stored;
  await assertPostingDateAllowed({ legalEntityId, date, book, client: transaction });
  await requirePostableAccounts(legalEntityId, stored.lines);
  await requireOwnedJournalLineRelations(transaction, legalEntityId, stored.lines);
  const entry = await transaction.journalEntry.update({
    where: { id },
    data: { status: "posted", postedAt: stored.postedAt ?? new Date(), postedById: actorUserId },
    include: { lines: { ...inOrder.lines, include: { account: true } } },
  });
  await journalPosted(transaction, entry, actorUserId);
  return { entry, isNew: true };
}

/** A journal under approval is saved first: only what is stored can be approved. */
async function refuseUnderApproval(transaction: TransactionClient, legalEntityId: number): Promise<void> {
  const [policy] = await transaction.$queryRaw<unknown[]>`
    SELECT 1 FROM WorkflowPolicy WHERE legalEntityId = ${legalEntityId} AND actionKey = 'journal.post' AND isActive LIMIT 1`;
  if (!policy) return;
  throw conflict(
    "Approval policies are active. Save this journal as a draft, request workflow approval, then post it.",
    { code: "WORKFLOW_DRAFT_REQUIRED" },
  );
}

/** A number that was typed in elsewhere at the same moment is passed over at the next attempt. */
export async function runJournalCreateWithNumberRetry<Result>(attempt: () => Promise<Result>): Promise<Result> {
  for (let attempts = 1; ; attempts += 1) {
    try {
      return await attempt();
    } catch (error) {
      const isNumberTaken = field(error, "code") === "P2002" && errorMessage(error).includes("entryNumber");
      if (!isNumberTaken || attempts === 3) throw error;
    }
  }
}

/** Services called inside then read and write in the same transaction. */
function joined<Result>(transaction: TransactionClient, work: () => Promise<Result>): Promise<Result> {
  return runWithClient(transaction, work, { tenantSlug: getActiveTenantSlug() });
}

async function findJournal(legalEntityId: number, id: number) {
  const entry = await database.journalEntry.findFirst({ where: { id, legalEntityId }, include: inOrder });
  if (!entry) throw notFound("Journal not found");
  return entry;
}
