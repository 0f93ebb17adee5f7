// Reads a journal as a person or a service gives it, and refuses what the ledger could not keep, before anyone is kept waiting.
import type { Account } from "../../../../generated/prisma/client.js";
import { booleanOf } from "../../../../lib/booleanOf.js";
import { decimalOrNull, toSafeNumber } from "../../../../lib/decimalArithmetic.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { database } from "../../database.js";
import { badRequest, unprocessable } from "../../errors.js";
import { isGiven, readText, recordIdOrNull } from "../../requestInput.js";
import { companyPostingInstant, instantOrNull } from "./accountingDate.service.js";
import { type BookSelector, resolveBook, resolveLegalEntityId } from "./book.service.js";
import { assertSupportedCurrencyPrecision } from "./currencyStorage.js";
import { relatedId } from "./entityOwnership.service.js";
import { assertBalancedJournal, assertFunctionalCurrencyBalanced, type BalanceLine } from "./journalBalance.js";

export type JournalLineInput = BalanceLine & {
  accountId: unknown;
  memo?: unknown;
  projectId?: unknown;
  departmentId?: unknown;
  locationId?: unknown;
  vendorId?: unknown;
  customerId?: unknown;
};

export type JournalInput = {
  legalEntityId?: number | null;
  actorUserId?: number | null;
  /** A day of the company or an instant; now when it is left out. */
  postingDate?: unknown;
  description?: unknown;
  lines: readonly JournalLineInput[];
  /** Anything but nothing, false, 0 and empty text posts at once. */
  postNow?: unknown;
  referenceType?: unknown;
  referenceId?: unknown;
  autoReverseDate?: unknown;
  book?: BookSelector;
};

type BaseCurrency = { organizationId: number; id: number; code: string; precision: number };

export type PreparedJournal = Awaited<ReturnType<typeof prepareJournal>>;

export async function prepareJournal(input: JournalInput) {
  const legalEntityId = await resolveLegalEntityId(input.legalEntityId);
  const referenceType = readText(input.referenceType, "Reference type") || null;
  // Only the close of a fiscal year writes these, under its own rules.
  if (referenceType?.toLowerCase() === "yearendclosing") {
    throw unprocessable("The year-end closing reference is reserved for the controlled fiscal close workflow", {
      code: "RESERVED_REFERENCE_TYPE",
    });
  }
  if (!Array.isArray(input.lines) || input.lines.length < 2) throw badRequest("At least 2 lines are required");
  if (input.lines.some((line) => !isRecord(line))) {
    throw badRequest("Each journal line needs an account and an amount");
  }
  assertBalancedJournal(input.lines);
  const baseCurrencyId = await assertManualJournalFunctionalBalance({ legalEntityId, lines: input.lines });
  const book = isGiven(input.book) ? await resolveBook(legalEntityId, input.book) : null;
  const postingDate = await companyPostingInstant({ legalEntityId, value: input.postingDate });
  if (isGiven(input.autoReverseDate) && !instantOrNull(input.autoReverseDate)) {
    throw unprocessable("Auto-reversal date must be a valid date");
  }
  const autoReverseDate = isGiven(input.autoReverseDate)
    ? await companyPostingInstant({ legalEntityId, value: input.autoReverseDate })
    : null;
  const accounts = await requirePostableAccounts(legalEntityId, input.lines);
  return {
    legalEntityId,
    bookId: book?.id ?? null,
    postingDate,
    postNow: Boolean(booleanOf(input.postNow)),
    actorUserId: input.actorUserId ?? null,
    description: isGiven(input.description) ? readText(input.description, "Description") : null,
    referenceType,
    referenceId: readReferenceId(input.referenceId),
    autoReverseDate,
    accounts,
    lines: input.lines.map((line) => ({
      accountId: Number(line.accountId),
      // A line in the ledger says its currency, also where the person left it out.
      currencyId: isGiven(line.currencyId) ? Number(line.currencyId) : baseCurrencyId,
      // As text, since a plain number would lose the last decimals of some rates.
      fxRate: isGiven(line.fxRate) ? decimalOrNull(line.fxRate)?.toFixed() : null,
      debit: exactNumber(line.debit),
      credit: exactNumber(line.credit),
      memo: isGiven(line.memo) ? readText(line.memo, "Memo") : null,
      projectId: relatedId(line.projectId, "Project"),
      departmentId: relatedId(line.departmentId, "Department"),
      locationId: relatedId(line.locationId, "Location"),
      vendorId: relatedId(line.vendorId, "Vendor"),
      customerId: relatedId(line.customerId, "Customer"),
    })),
  };
}

/** Checks the lines in the company's own currency, whose id it answers. Lines that name neither currency nor rate are in it. */
export async function assertManualJournalFunctionalBalance({
  legalEntityId,
  lines,
}: {
  legalEntityId: number;
  lines: readonly BalanceLine[];
}): Promise<number | null> {
  const [baseCurrency] = await database.$queryRaw<BaseCurrency[]>`
    SELECT company.organizationId, currency.id, currency.code, currency.precision
    FROM LegalEntity AS company JOIN Currency AS currency ON currency.id = company.baseCurrencyId
    WHERE company.id = ${legalEntityId}`;
  if (!lines.some(({ currencyId, fxRate }) => isGiven(currencyId) || isGiven(fxRate))) return baseCurrency?.id ?? null;

  const given = lines.map(({ currencyId }) => currencyId).filter(isGiven);
  const currencyIds = [...new Set(given.map(requireCurrencyId))];
  if (!baseCurrency) {
    throw badRequest("Legal entity currency setup is incomplete", { code: "JOURNAL_BASE_CURRENCY_REQUIRED" });
  }
  const known = await database.currency.count({
    where: { organizationId: baseCurrency.organizationId, id: { in: currencyIds } },
  });
  if (known < currencyIds.length) {
    throw badRequest("One or more journal currencies are invalid for this legal entity", {
      code: "JOURNAL_CURRENCY_INVALID",
    });
  }
  assertFunctionalCurrencyBalanced(lines, {
    baseCurrencyId: baseCurrency.id,
    baseCurrencyPrecision: assertSupportedCurrencyPrecision(baseCurrency),
    requireExplicitForeignRates: true,
  });
  return baseCurrency.id;
}

export async function requirePostableAccounts(
  legalEntityId: number,
  lines: readonly { accountId: unknown }[],
): Promise<Map<number, Account>> {
  const ids = new Set(lines.map(({ accountId }) => recordIdOrNull(accountId) ?? 0));
  const accounts = await database.account.findMany({ where: { legalEntityId, id: { in: [...ids] } } });
  if (accounts.length < ids.size) throw badRequest("One or more accounts are invalid");
  assertAccountsPostable(accounts);
  return new Map(accounts.map((account) => [account.id, account]));
}

export function assertAccountsPostable(accounts: readonly Account[]): void {
  for (const { code, name, isPosting, isActive } of accounts) {
    if (!isPosting) throw badRequest(`Account ${code} (${name}) is a header and cannot be posted`);
    if (!isActive) throw badRequest(`Account ${code} (${name}) is inactive`);
  }
}

function requireCurrencyId(value: unknown): number {
  const id = recordIdOrNull(value);
  if (!id) throw badRequest("Journal line currency is invalid", { code: "JOURNAL_CURRENCY_INVALID" });
  return id;
}

/** The balance checks have refused what is no amount. */
function exactNumber(value: unknown): number {
  const amount = decimalOrNull(value ?? 0);
  if (!amount) throw badRequest("Journal amounts and rates must be numbers", { code: "JOURNAL_AMOUNT_INVALID" });
  return toSafeNumber(amount);
}

function readReferenceId(value: unknown): number | null {
  if (!isGiven(value) || value === 0) return null;
  const id = recordIdOrNull(value);
  if (!id) throw badRequest("Reference id must be the number of a record");
  return id;
}
