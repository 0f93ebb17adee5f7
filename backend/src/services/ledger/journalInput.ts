// Reads a journal as a person or a service gives it, and refuses what the ledger could not keep, before anyone is kept waiting.
import type { Account } from "../../../../generated/prisma/client.js";
import { decimalOrNull, toSafeNumber } from "../../../../lib/decimalArithmetic.js";
import { database } from "../../database.js";
import { badRequest, unprocessable } from "../../errors.js";
import { recordIdOrNull } from "../../requestInput.js";
import { instantOrNull } from "./accountingDate.service.js";
import { type BookSelector, resolveBook, resolveLegalEntityId } from "./book.service.js";
import { assertSupportedCurrencyPrecision } from "./currencyStorage.js";
import { assertBalancedJournal, assertFunctionalCurrencyBalanced, type BalanceLine } from "./journalBalance.js";

export type JournalLineInput = BalanceLine & {
  accountId: unknown;
  memo?: string | null;
  projectId?: unknown;
  departmentId?: unknown;
  vendorId?: unknown;
  customerId?: unknown;
};

export type JournalInput = {
  legalEntityId?: number | null;
  actorUserId?: number | null;
  postingDate?: Date | string | number | null;
  description?: string | null;
  lines: readonly JournalLineInput[];
  /** Anything but nothing, false, 0 and empty text posts at once. */
  postNow?: unknown;
  referenceType?: string | null;
  referenceId?: number | string | null;
  autoReverseDate?: Date | string | null;
  book?: BookSelector;
};

export type PreparedJournal = Awaited<ReturnType<typeof prepareJournal>>;

export async function prepareJournal(input: JournalInput) {
  const legalEntityId = await resolveLegalEntityId(input.legalEntityId);
  // Only the close of a fiscal year writes these, under its own rules.
  if (input.referenceType?.trim().toLowerCase() === "yearendclosing") {
    throw unprocessable("The year-end closing reference is reserved for the controlled fiscal close workflow", {
      code: "RESERVED_REFERENCE_TYPE",
    });
  }
  if (!Array.isArray(input.lines) || input.lines.length < 2) throw badRequest("At least 2 lines are required");
  assertBalancedJournal(input.lines);
  const baseCurrencyId = await assertManualJournalFunctionalBalance({ legalEntityId, lines: input.lines });
  const book = isGiven(input.book) ? await resolveBook(legalEntityId, input.book) : null;
  const autoReverseDate = isGiven(input.autoReverseDate) ? instantOrNull(input.autoReverseDate) : null;
  if (isGiven(input.autoReverseDate) && !autoReverseDate) {
    throw unprocessable("Auto-reversal date must be a valid date");
  }
  const accounts = await requirePostableAccounts(legalEntityId, input.lines);
  return {
    legalEntityId,
    bookId: book?.id ?? null,
    /** As it was given: a day stays that day in every zone. */
    postingDate: isGiven(input.postingDate) ? input.postingDate : new Date(),
    postNow: Boolean(input.postNow),
    actorUserId: input.actorUserId ?? null,
    description: input.description ?? null,
    referenceType: input.referenceType || null,
    referenceId: input.referenceId ? Number(input.referenceId) : null,
    autoReverseDate,
    accounts,
    lines: input.lines.map((line) => ({
      accountId: Number(line.accountId),
      // A line in the ledger says its currency, also where the person left it out.
      currencyId: isGiven(line.currencyId) ? Number(line.currencyId) : baseCurrencyId,
      fxRate: isGiven(line.fxRate) ? exactNumber(line.fxRate) : null,
      debit: exactNumber(line.debit),
      credit: exactNumber(line.credit),
      memo: line.memo ?? null,
      projectId: optionalId(line.projectId),
      departmentId: optionalId(line.departmentId),
      vendorId: optionalId(line.vendorId),
      customerId: optionalId(line.customerId),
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
  const company = await database.legalEntity.findUnique({
    where: { id: legalEntityId },
    select: { organizationId: true, baseCurrency: { select: { id: true, code: true, precision: true } } },
  });
  const baseCurrency = company?.baseCurrency ?? null;
  if (!lines.some(({ currencyId, fxRate }) => isGiven(currencyId) || isGiven(fxRate))) return baseCurrency?.id ?? null;

  const given = lines.map(({ currencyId }) => currencyId).filter(isGiven);
  const currencyIds = [...new Set(given.map(requireCurrencyId))];
  if (!company || !baseCurrency) {
    throw badRequest("Legal entity currency setup is incomplete", { code: "JOURNAL_BASE_CURRENCY_REQUIRED" });
  }
  const known = await database.currency.count({
    where: { organizationId: company.organizationId, id: { in: currencyIds } },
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

function optionalId(value: unknown): number | null {
  return isGiven(value) ? Number(value) : null;
}

function isGiven<Value>(value: Value): value is NonNullable<Value> {
  return value !== undefined && value !== null && value !== "";
}
