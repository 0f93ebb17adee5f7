// Posts the gain or loss on open foreign invoices and bills at the end of a day, and has it reversed the day after.
import { Decimal, decimalOf } from "../../../../lib/decimalArithmetic.js";
import { dayMilliseconds } from "../../../../lib/durations.js";
import { toMoneyNumber } from "../../../../lib/money.js";
import { database, type TransactionClient } from "../../database.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { lockCompany } from "./companyLock.js";
import { previewRevaluation, type RevaluationInput } from "./fxRevaluation.service.js";
import { afterPosting, createJournal } from "./gl.service.js";
import { resolveOrCreateGlAccount } from "./glDefaults.service.js";
import type { JournalLineInput } from "./journalInput.js";

type Adjustment = { ar: Decimal; ap: Decimal };

/** Asked again for the same day, it posts only what has changed since. */
export async function postRevaluation({
  actorUserId,
  ...input
}: RevaluationInput & { actorUserId?: number | null } = {}) {
  const legalEntityId = input.legalEntityId ?? (await getDefaultLegalEntityId());
  const preview = await previewRevaluation({ ...input, legalEntityId });
  const { asOf } = preview;
  const day = asOf.toISOString().slice(0, 10);
  const autoReverseDate = new Date(asOf.getTime() + dayMilliseconds);

  const written = await database.$transaction(async (transaction) => {
    // Of two people posting the same day, the second sees what the first has posted.
    await lockCompany(transaction, legalEntityId);
    const standing = await standingRevaluation(transaction, legalEntityId, day);
    const missing = {
      ar: new Decimal(preview.arDelta).minus(standing.ar),
      ap: new Decimal(preview.apDelta).minus(standing.ap),
    };
    if (missing.ar.isZero() && missing.ap.isZero()) return null;
    const journal = await createJournal(
      {
        legalEntityId,
        actorUserId,
        postingDate: asOf,
        description: `Unrealized FX revaluation — ${day}`,
        lines: await adjustmentLines(transaction, legalEntityId, missing, `FX revaluation ${day}`),
        postNow: true,
        referenceType: "fxRevaluation",
        autoReverseDate,
      },
      { transaction, deferPostEffects: true },
    );
    return { journal, netAdjustment: toMoneyNumber(missing.ar.minus(missing.ap)) };
  });

  if (!written) return { posted: false as const, reason: "No FX movement to revalue", preview };
  await afterPosting(written.journal);
  const { journal, netAdjustment } = written;
  return { posted: true as const, journal: { ...journal, autoReverseDate }, netAdjustment, preview };
}

/** What earlier revaluations of the day still add to it. Their reversal on the next day takes nothing from this one. */
async function standingRevaluation(
  transaction: TransactionClient,
  legalEntityId: number,
  day: string,
): Promise<Adjustment> {
  const [start, end] = [new Date(`${day}T00:00:00.000Z`), new Date(`${day}T23:59:59.999Z`)];
  const [sums] = await transaction.$queryRaw<{ ar: Decimal | null; ap: Decimal | null }[]>`
    SELECT SUM(IF(line.memo LIKE '% — AR %', line.credit - line.debit, 0)) AS ar,
      SUM(IF(line.memo LIKE '% — AP %', line.debit - line.credit, 0)) AS ap
    FROM JournalEntry AS entry JOIN JournalLine AS line ON line.entryId = entry.id
    WHERE entry.legalEntityId = ${legalEntityId} AND entry.referenceType = 'fxRevaluation' AND entry.status = 'posted'
      AND entry.postingDate BETWEEN ${start} AND ${end}
      AND NOT EXISTS (
        SELECT 1 FROM JournalEntry AS reversal
        WHERE reversal.legalEntityId = entry.legalEntityId AND reversal.referenceId = entry.id
          AND reversal.referenceType IN ('autoReversal', 'journalEntryRollback') AND reversal.status = 'posted'
          AND reversal.postingDate <= ${end})`;
  return { ar: decimalOf(sums?.ar), ap: decimalOf(sums?.ap) };
}

/** Each control account against the gain or loss, in the base currency. */
async function adjustmentLines(
  transaction: TransactionClient,
  legalEntityId: number,
  { ar, ap }: Adjustment,
  memo: string,
): Promise<JournalLineInput[]> {
  const receivables = await resolveOrCreateGlAccount(transaction, legalEntityId, "accountsReceivable");
  const payables = await resolveOrCreateGlAccount(transaction, legalEntityId, "accountsPayable");
  const gainLoss = await resolveOrCreateGlAccount(transaction, legalEntityId, "fxGainLoss");
  return [
    ...pairOf(receivables.id, gainLoss.id, ar, memo, `AR ${ar.greaterThan(0) ? "gain" : "loss"}`),
    ...pairOf(payables.id, gainLoss.id, ap.negated(), memo, `AP ${ap.greaterThan(0) ? "loss" : "gain"}`),
  ];
}

/** Debits the control account by the amount, or credits it by what is below zero. */
function pairOf(controlId: number, gainLossId: number, amount: Decimal, memo: string, effect: string) {
  if (amount.isZero()) return [];
  const [control, other] = amount.greaterThan(0) ? (["debit", "credit"] as const) : (["credit", "debit"] as const);
  const size = toMoneyNumber(amount.abs());
  return [
    { accountId: controlId, [control]: size, memo },
    { accountId: gainLossId, [other]: size, memo: `${memo} — ${effect}` },
  ];
}
