// Totals of invoices and pay lines for previews and postings alike. Refuses what a plain number cannot carry to the cent.
import { Decimal, decimalOrNull, toSafeNumber } from "../../../../lib/decimalArithmetic.js";
import { roundMoney } from "../../../../lib/money.js";
import { badRequest } from "../../errors.js";
import {
  type InvoiceLineTotals,
  type InvoiceTotals,
  invoiceFinalTotals,
  invoiceLineTotals,
  type PayrollTotals,
} from "../../kelo/calculation-previews.js";
import { logger } from "../../logging.js";
import { computePayLine, type PayLineInput } from "../payroll/payrollCalc.service.js";

/**
 * Amounts stay unknown until readAmount turns them into numbers, so a caller need not convert them
 * first.
 */
export type InvoiceAmountLine = { lineSubtotal: unknown; taxAmount: unknown };
type InvoiceAmounts = { subtotal: unknown; taxTotal: unknown; discountAmount: unknown; fxRate?: unknown };

/** A posting goes on with the subtotal as it is; a preview shows it rounded. */
export function calculateInvoiceLineTotals(
  lines: readonly InvoiceAmountLine[],
  { roundedSubtotal = false }: { roundedSubtotal?: boolean } = {},
): InvoiceLineTotals {
  // Reading happens inside the guard as well, so a line with an unreadable amount is logged like a
  // failed calculation.
  return guarded("invoice", () => {
    const amounts = lines.map((line) => ({
      lineSubtotal: readAmount(line.lineSubtotal),
      taxAmount: readAmount(line.taxAmount),
    }));
    // Lines that pass one by one can still add up to more than a number holds to the cent, so the
    // sums are checked as decimals before invoiceLineTotals adds plain numbers.
    requireExactCents(amounts.reduce((sum, line) => sum.plus(line.lineSubtotal), new Decimal(0)));
    requireExactCents(amounts.reduce((sum, line) => sum.plus(line.taxAmount), new Decimal(0)));
    return finite(invoiceLineTotals(amounts, roundedSubtotal));
  });
}

/**
 * The default rate of 1 applies to undefined alone; a null rate goes on to readAmount as it is.
 */
export function calculateInvoiceTotals({ fxRate = 1, ...amounts }: InvoiceAmounts): InvoiceTotals {
  return guarded("invoice", () => {
    const subtotal = readAmount(amounts.subtotal);
    const taxTotal = readAmount(amounts.taxTotal);
    const discountAmount = readAmount(amounts.discountAmount);
    const rate = readAmount(fxRate);
    // With a subtotal of 100, tax of 10 and a discount of 15 the total is 95, and at a rate of 70
    // it is 6650 in base currency. Both are checked, since the converted total can be too large
    // when the first is not.
    const total = new Decimal(subtotal).plus(taxTotal).minus(discountAmount);
    requireExactCents(total);
    requireExactCents(total.times(rate));
    return finite(invoiceFinalTotals(subtotal, taxTotal, discountAmount, rate));
  });
}

export function previewInvoiceTotals(preview: {
  lines?: readonly InvoiceAmountLine[];
  lineTotals?: InvoiceLineTotals;
  discountAmount: unknown;
  fxRate: unknown;
}): InvoiceTotals {
  const { lines = [], discountAmount } = preview;
  // Line totals that are handed in win over the lines. With neither, the sums start and end at
  // zero.
  const lineTotals = preview.lineTotals ?? calculateInvoiceLineTotals(lines, { roundedSubtotal: true });
  // Left out, the rate must not become 1: the preview would show the foreign total as the total in base currency.
  const fxRate = guarded("invoice", () => readAmount(preview.fxRate));
  return calculateInvoiceTotals({ ...lineTotals, discountAmount, fxRate });
}

/** Stricter than the stored pay line, which counts an unreadable cap as nothing: a person is still typing here. */
export function previewPayroll(input: PayLineInput): PayrollTotals<number> {
  return guarded("payroll", () => {
    // Text that is no number becomes NaN and then 0, so it passes as nothing. Infinity is not
    // replaced and still reaches readAmount.
    readAmount(Number(input.gross) || 0);
    for (const rule of input.rules ?? []) {
      for (const value of [rule.amount, rule.rate]) readAmount(Number(value) || 0);
      // There is no fallback to 0 here, so a cap such as "abc" arrives as NaN and is not taken for
      // nothing. A cap of null or undefined means no cap and is skipped.
      if (isPresent(rule.cap)) readAmount(Number(rule.cap));
      for (const band of rule.bands ?? []) {
        if (isPresent(band.upTo)) readAmount(Number(band.upTo));
        readAmount(Number(band.rate) || 0);
      }
    }
    // The loop above only checks: its numbers are dropped, and computePayLine reads the untouched
    // input itself.
    return computePayLine(input);
  });
}

/**
 * Logs the operation without its amounts and throws the same error on, so the caller still sees a
 * bad request as one. The work must be synchronous: a rejected promise would pass by this catch.
 */
function guarded<Result>(operation: "invoice" | "payroll", work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    logger.error("Kelo calculation failed", { code: "KELO_PREVIEW_FAILURE", operation });
    throw error;
  }
}

function readAmount(value: unknown): number {
  const amount = decimalOrNull(value);
  // A decimal is an object and therefore truthy even at zero, so an amount of 0 is accepted here.
  if (!amount) throw badRequest("Calculation requires finite amounts");
  return toSafeNumber(amount);
}

/**
 * Called for its exception alone; the rounded number is thrown away.
 */
function requireExactCents(amount: Decimal): void {
  toSafeNumber(roundMoney(amount));
}

/**
 * A plain error and not a bad request, because the inputs have already been accepted when this
 * runs.
 */
function finite<Totals extends Record<string, number>>(totals: Totals): Totals {
  if (Object.values(totals).every(Number.isFinite)) return totals;
  throw new Error("Kelo invoice calculation returned invalid amounts");
}

/**
 * Zero and empty text count as present, which a plain truth test would miss.
 */
const isPresent = (value: unknown): boolean => value !== null && value !== undefined;
