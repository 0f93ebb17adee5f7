// Whether receivables and payables in the ledger are what invoices, bills and payments put there. A difference means that
// something else was posted to their control accounts.
import { Prisma } from "../../../../generated/prisma/client.js";
import { Decimal, decimalOf } from "../../../../lib/decimalArithmetic.js";
import { toMoneyNumber } from "../../../../lib/money.js";
import { type AnyClient, getActiveClient } from "../../database.js";
import { unprocessable } from "../../errors.js";
import { companyAccountingDateRange } from "./accountingDate.service.js";
import { resolveBook, resolveLegalEntityId, sqlBookClause } from "./book.service.js";
import { resolveGlAccounts } from "./glDefaults.service.js";
import { summarizeDocuments } from "./subledgerDocuments.js";
import { getTrialBalance, type TrialBalanceRow } from "./trialBalance.service.js";

type Side = "ar" | "ap";
type Family = "documents" | "settlements" | "revaluations";
type Control = Record<Side, number>;

type SumRow = { accountId: number; referenceType: string | null; debit: unknown; credit: unknown };
type MissingRow = {
  accountId: number;
  lineId: number;
  referenceType: string | null;
  referenceId: number | null;
  currencyId: number | null;
  currencyCode: string | null;
};

/** All that posts to the control accounts for customers and vendors, with documents in their accounts to show for it. */
const families: ReadonlyMap<string | undefined, Family> = new Map([
  ["arInvoice", "documents"],
  ["apBill", "documents"],
  ["salesReturn", "documents"],
  ["purchaseReturn", "documents"],
  ["bookOpening", "documents"],
  ["arReceipt", "settlements"],
  ["apPayment", "settlements"],
  ["paymentRun", "settlements"],
  ["fxRevaluation", "revaluations"],
]);
const tolerance = "0.02";

export async function getSubledgerReconciliation(
  options: { legalEntityId?: number | null; asOf?: unknown; client?: AnyClient } = {},
) {
  const client = options.client ?? getActiveClient();
  const legalEntityId = await resolveLegalEntityId(options.legalEntityId, options.client);
  const company = await client.legalEntity.findUnique({
    where: { id: legalEntityId },
    select: { policySettings: true, baseCurrency: { select: { id: true, code: true } } },
  });
  const { policySettings, baseCurrency: base } = company ?? {};
  const range = await companyAccountingDateRange({ legalEntityId, policySettings, toDate: options.asOf });
  const roles = await resolveGlAccounts(client, legalEntityId, ["accountsReceivable", "accountsPayable"]);
  if (!base) throw unprocessable("Legal entity functional currency is not configured");
  const { accountsReceivable, accountsPayable } = roles;
  if (!accountsReceivable || !accountsPayable) {
    throw unprocessable("AR/AP control accounts are not configured for this legal entity");
  }

  const control = { ar: accountsReceivable.id, ap: accountsPayable.id };
  const before = range.endExclusive;
  const baseCode = base.code.trim().toUpperCase();
  const lines = await readControlLines(client, { legalEntityId, before, control, baseCurrencyId: base.id });
  const { rowsInBase } = await getTrialBalance({ legalEntityId, toDate: range.toDateKey, client });
  const scope = { legalEntityId, before, baseCode };
  const missingRates = lines.missing.map(({ accountId, ...line }) => ({
    side: sideOf(control, accountId),
    ...line,
    reason: "missing historical functional-currency rate",
  }));
  const compare = async (side: Side) => ({
    ...comparison(side, control, lines.sums, rowsInBase, !missingRates.some((line) => line.side === side)),
    currencyCode: baseCode,
    sourceCurrencies: await summarizeDocuments(client, side, scope),
  });
  return {
    asOf: range.endInclusive,
    rangeEndExclusive: before,
    timezone: range.timezone,
    currencyCode: baseCode,
    isComplete: missingRates.length === 0,
    missingRates,
    ar: await compare("ar"),
    ap: await compare("ap"),
  };
}

function comparison(
  side: Side,
  control: Control,
  sums: readonly SumRow[],
  trialBalance: readonly TrialBalanceRow[],
  isComplete: boolean,
) {
  const ledger = trialBalance.find(({ accountId }) => accountId === control[side]);
  const glControl = owed(side, ledger ?? { debit: 0, credit: 0 });
  const components = { documents: new Decimal(0), settlements: new Decimal(0), revaluations: new Decimal(0) };
  for (const row of sums) {
    const family = families.get(row.referenceType?.replace(/(Revision)?Reversal$/, ""));
    if (family && sideOf(control, row.accountId) === side)
      components[family] = components[family].plus(owed(side, row));
  }
  const { documents, settlements, revaluations } = components;
  const subledger = documents.plus(settlements).plus(revaluations);
  const difference = subledger.minus(glControl);
  const known = (amount: Decimal) => (isComplete ? toMoneyNumber(amount) : null);
  return {
    subledger: known(subledger),
    glControl: toMoneyNumber(glControl),
    difference: known(difference),
    isComplete,
    isReconciled: isComplete && difference.abs().lessThanOrEqualTo(tolerance),
    components: isComplete
      ? {
          documents: toMoneyNumber(documents),
          settlements: toMoneyNumber(settlements),
          revaluations: toMoneyNumber(revaluations),
        }
      : null,
  };
}

/**
 * The posted lines of both accounts: each worth what it was posted at, added up by the kind of document behind it. What undoes
 * itself on a later day belongs with the entry that it undoes.
 */
async function readControlLines(
  client: AnyClient,
  given: { legalEntityId: number; before: Date; control: Control; baseCurrencyId: number },
) {
  const { legalEntityId, before, control, baseCurrencyId } = given;
  const book = await resolveBook(legalEntityId, null, client);
  const currencyId = Prisma.sql`
    COALESCE(line.currencyId, invoice.currencyId, receipt.currencyId, bill.currencyId, payment.currencyId, ${baseCurrencyId})`;
  const rate = Prisma.sql`IF(${currencyId} = ${baseCurrencyId}, 1, line.fxRate)`;
  const referenceType = Prisma.sql`COALESCE(undone.referenceType, entry.referenceType)`;
  /** Only older lines have no currency of their own, and are in that of their document. */
  const document = (type: string) =>
    Prisma.sql`line.currencyId IS NULL AND entry.referenceType IN (${type}, ${`${type}Reversal`})`;
  const lines = Prisma.sql`
    FROM JournalLine AS line JOIN JournalEntry AS entry ON entry.id = line.entryId
      LEFT JOIN JournalEntry AS undone ON entry.referenceType = 'autoReversal' AND undone.id = entry.referenceId
      LEFT JOIN ARInvoice AS invoice ON ${document("arInvoice")} AND invoice.id = entry.referenceId
      LEFT JOIN ARReceipt AS receipt ON ${document("arReceipt")} AND receipt.id = entry.referenceId
      LEFT JOIN APBill AS bill ON ${document("apBill")} AND bill.id = entry.referenceId
      LEFT JOIN APPayment AS payment ON ${document("apPayment")} AND payment.id = entry.referenceId
    WHERE line.accountId IN (${control.ar}, ${control.ap}) AND line.postingDate < ${before}
      AND entry.legalEntityId = ${legalEntityId} AND entry.status = 'posted' AND ${sqlBookClause(book, "entry")}`;
  const sums = await client.$queryRaw<SumRow[]>`
    SELECT line.accountId, ${referenceType} AS referenceType, SUM(ROUND(line.debit * ${rate}, 2)) AS debit,
      SUM(ROUND(line.credit * ${rate}, 2)) AS credit ${lines} AND ${rate} > 0 GROUP BY 1, 2`;
  const missing = await client.$queryRaw<MissingRow[]>`
    SELECT missing.*, currency.code AS currencyCode FROM (
      SELECT line.accountId, line.id AS lineId, entry.referenceType, entry.referenceId, ${currencyId} AS currencyId ${lines}
        AND NOT COALESCE(${rate} > 0, FALSE)
    ) AS missing LEFT JOIN Currency AS currency ON currency.id = missing.currencyId ORDER BY missing.lineId`;
  return { sums, missing: missing.map((line) => ({ ...line, currencyId: Number(line.currencyId) || null })) };
}

/** Customers owe debits, vendors are owed credits. */
function owed(side: Side, row: { debit: unknown; credit: unknown }): Decimal {
  const [debit, credit] = [decimalOf(row.debit), decimalOf(row.credit)];
  return side === "ar" ? debit.minus(credit) : credit.minus(debit);
}

const sideOf = (control: Control, accountId: number): Side => (accountId === control.ar ? "ar" : "ap");
