// Totals of an invoice and of a pay line. The order of the steps and the points where cents are rounded are fixed: stored
// documents were computed this way, and a preview must show what posting will store.
import { exact, invoice, places, type Round, type SumExact } from "./money-policy.js";
import { decimal } from "./runtime/decimal.js";

/**
 * A figure left out counts as 0 in the sum.
 */
export type InvoiceLine = { lineSubtotal?: number; taxAmount?: number };
export type InvoiceLineTotals = { subtotal: number; taxTotal: number };
export type InvoiceTotals = InvoiceLineTotals & { discountAmount: number; totalAmount: number; baseTotal: number };

type Optional<Value> = Value | null | undefined;

/**
 * `upTo` is the income at which the band ends, not its width; without it the band is open at the
 * top. The rate is a fraction.
 */
export type TaxBand = { upTo?: unknown; rate?: unknown };
/**
 * The type decides which fields count: "fixed" reads the amount, "percent" the rate, base and cap,
 * "bands" the bands. Any other type comes to 0 and so leaves no entry.
 */
export type PayrollRule = {
  name: string;
  type: string;
  /** "taxable" takes what is left after pre-tax deductions; anything else takes the gross. */
  base?: string;
  /**
   * Has no effect on an employer's rule, which never lowers the taxable amount.
   */
  preTax?: unknown;
  employer?: unknown;
  amount?: unknown;
  /** A fraction: 0.05 for five percent. */
  rate?: unknown;
  /**
   * Limits a "percent" rule only.
   */
  cap?: unknown;
  bands?: readonly TaxBand[];
};
export type PayrollEntry<Amount> = { name: string; type: string; amount: Amount };
export type PayrollTotals<Amount> = {
  gross: Amount;
  taxable: Amount;
  deductions: PayrollEntry<Amount>[];
  employerContributions: PayrollEntry<Amount>[];
  totalDeductions: Amount;
  /**
   * The sum of the employer's contributions alone; gross pay is not in it, and net pay is not
   * reduced by it.
   */
  totalEmployerCost: Amount;
  net: Amount;
};

/** A preview shows the rounded subtotal; a posting goes on with the unrounded one. */
export function invoiceLineTotals(lines: readonly InvoiceLine[], roundedSubtotal = false): InvoiceLineTotals {
  // Both sums run unrounded: three taxes of 0.004 make 0.012 and so 0.01, where rounding line by
  // line would give 0.
  let subtotal = 0;
  let taxTotal = 0;
  for (const line of lines) {
    subtotal += line.lineSubtotal || 0;
    taxTotal += line.taxAmount || 0;
  }
  return { subtotal: roundedSubtotal ? invoice(subtotal) : subtotal, taxTotal: invoice(taxTotal) };
}

export function invoiceFinalTotals(
  subtotal: number,
  taxTotal: number,
  discountAmount: number,
  fxRate = 1,
): InvoiceTotals {
  // The discount comes off after tax. The base total starts from the rounded total: 10.004 at a
  // rate of 1.5 gives 15.00, not 15.01.
  const totalAmount = invoice(subtotal + taxTotal - discountAmount);
  return { subtotal, taxTotal, discountAmount, totalAmount, baseTotal: invoice(totalAmount * fxRate) };
}

/** The same in exact text. */
export function invoiceTotals(
  lines: readonly { lineSubtotal: string; taxAmount: string }[],
  discount: string,
  fxRate: string,
) {
  const subtotal = exact(lines.reduce((sum, line) => decimal.add(sum, line.lineSubtotal), "0"));
  const taxTotal = exact(lines.reduce((sum, line) => decimal.add(sum, line.taxAmount), "0"));
  const totalAmount = exact(decimal.subtract(decimal.add(subtotal, taxTotal), discount));
  const baseTotal = exact(decimal.multiply(totalAmount, fxRate));
  // The discount is handed back as it was given; the other figures have passed through `exact`.
  return { subtotal, taxTotal, discountAmount: discount, totalAmount, baseTotal };
}

/** Each band taxes only the part of the income that lies in it. Not rounded. */
export function progressiveTaxCompatible(income: number, bands: readonly TaxBand[]): number {
  // A new array, so that sorting leaves the caller's bands in their order.
  const bounded = bands.map(({ upTo, rate }) => ({
    bound: isPresent(upTo) ? Number(upTo) : Number.POSITIVE_INFINITY,
    rate: Number(rate) || 0,
  }));
  // Two open bands both end at infinity, and infinity minus itself is NaN; the test for equality
  // gives 0 instead.
  bounded.sort((a, b) => (a.bound === b.bound ? 0 : a.bound - b.bound));
  let tax = 0;
  let lower = 0;
  for (const { bound, rate } of bounded) {
    // With 10 percent up to 1000 and 20 percent above, an income of 1500 pays 100 on the first
    // 1000 and 100 on the remaining 500: 200 in all.
    if (income > lower) tax += (Math.min(income, bound) - lower) * rate;
    lower = bound;
    if (income <= lower) break;
  }
  return tax;
}

export function ruleAmountCompatible(
  rule: PayrollRule | null | undefined,
  gross: number,
  taxable: number,
  round: Round,
): number {
  // No case returns less than 0, so a negative amount or rate cannot turn a deduction into a
  // payment.
  switch (rule?.type) {
    case "fixed":
      return Math.max(0, round(Number(rule.amount) || 0, places));
    case "percent": {
      const amount = (Number(rule.rate) || 0) * (rule.base === "taxable" ? taxable : gross);
      // The cap applies before rounding, and a cap of 0 is a real one: 5 percent of 2000 is 100,
      // with a cap of 80 it is 80, with a cap of 0 nothing.
      return Math.max(0, round(isPresent(rule.cap) ? Math.min(amount, Number(rule.cap)) : amount, places));
    }
    case "bands":
      // Bands work on the taxable amount, whatever the rule's base says.
      return Math.max(0, round(progressiveTaxCompatible(taxable, rule.bands ?? []), places));
    default:
      return 0;
  }
}

/** Each pre-tax deduction sees what the earlier ones left; every other rule sees the final taxable amount. */
export function payrollCompatible(
  grossAmount: number,
  rules: readonly PayrollRule[],
  round: Round,
  sumExact: SumExact,
): PayrollTotals<number> {
  let taxable = grossAmount;
  // Kept by the rule's index, with gaps for the other rules. The second pass must reuse these
  // amounts: 10 percent of a taxable 1000 is 100, but worked out again on the 900 left it would be
  // 90.
  const preTaxAmounts: number[] = [];
  for (const [index, rule] of rules.entries()) {
    // Only the value true itself marks a pre-tax rule here.
    if (rule.preTax !== true || rule.employer) continue;
    const amount = ruleAmountCompatible(rule, grossAmount, taxable, round);
    preTaxAmounts[index] = amount;
    // Stops at 0 for the rules that follow, while the deduction keeps its full amount: 1200 off a
    // gross of 1000 leaves 0 taxable and a net of -200.
    taxable = Math.max(0, round(taxable - amount, places));
  }

  const deductions: PayrollEntry<number>[] = [];
  const employerContributions: PayrollEntry<number>[] = [];
  for (const [index, rule] of rules.entries()) {
    // A pre-tax amount of 0 is kept too, since only a gap falls through to the calculation.
    const amount = preTaxAmounts[index] ?? ruleAmountCompatible(rule, grossAmount, taxable, round);
    if (amount <= 0) continue;
    const entry = { name: rule.name, type: rule.type, amount: round(amount, places) };
    (rule.employer ? employerContributions : deductions).push(entry);
  }
  // Adds the entries as listed, already rounded, so that the total agrees with them.
  const total = (entries: PayrollEntry<number>[]) => round(sumExact(entries.map(({ amount }) => amount)), places);
  const totalDeductions = total(deductions);
  return {
    gross: grossAmount,
    taxable: round(taxable, places),
    deductions,
    employerContributions,
    totalDeductions,
    totalEmployerCost: total(employerContributions),
    net: round(grossAmount - totalDeductions, places),
  };
}

/**
 * Amount, rate and bands are required whatever the type, though each type reads only its own.
 */
export type ExactPayrollRule = Omit<PayrollRule, "amount" | "rate" | "cap" | "bands"> & {
  amount: string;
  rate: string;
  cap?: string | null;
  /** In ascending order; the open top band has a null bound. */
  bands: readonly { upTo: string | null; rate: string }[];
};

/** A pay line in exact text. */
export function payroll(grossInput: string, rules: readonly ExactPayrollRule[]): PayrollTotals<string> {
  // The rules see the gross after `exact`, the same figure that is returned.
  const gross = exact(grossInput);
  let taxable = gross;
  const preTaxAmounts: string[] = [];
  for (const [index, rule] of rules.entries()) {
    if (!rule.preTax || rule.employer) continue;
    const amount = ruleAmount(rule, gross, taxable);
    preTaxAmounts[index] = amount;
    taxable = notBelowZero(exact(decimal.subtract(taxable, amount)));
  }

  const deductions: PayrollEntry<string>[] = [];
  const employerContributions: PayrollEntry<string>[] = [];
  for (const [index, rule] of rules.entries()) {
    const amount = preTaxAmounts[index] ?? ruleAmount(rule, gross, taxable);
    if (decimal.compare(amount, "0") <= 0) continue;
    const entry = { name: rule.name, type: rule.type, amount: exact(amount) };
    (rule.employer ? employerContributions : deductions).push(entry);
  }
  // An empty list starts and ends at zero.
  const total = (entries: PayrollEntry<string>[]) =>
    exact(entries.reduce((sum, { amount }) => decimal.add(sum, amount), "0"));
  const totalDeductions = total(deductions);
  return {
    gross,
    taxable: exact(taxable),
    deductions,
    employerContributions,
    totalDeductions,
    totalEmployerCost: total(employerContributions),
    net: exact(decimal.subtract(gross, totalDeductions)),
  };
}

/**
 * Takes the texts as they are: a value that is no number does not become 0 here, as it does in
 * `ruleAmountCompatible`.
 */
function ruleAmount(rule: ExactPayrollRule, gross: string, taxable: string): string {
  switch (rule.type) {
    case "fixed":
      return notBelowZero(exact(rule.amount));
    case "percent": {
      const amount = decimal.multiply(rule.rate, rule.base === "taxable" ? taxable : gross);
      return notBelowZero(exact(isPresent(rule.cap) ? smaller(amount, rule.cap) : amount));
    }
    case "bands":
      return notBelowZero(exact(progressiveTax(taxable, rule.bands)));
    default:
      return "0";
  }
}

/**
 * Does not sort, so the order of the bands matters: were a band up to 2000 to stand before one up
 * to 1000, an income of 1500 would be taxed wholly at the first rate.
 */
function progressiveTax(taxable: string, bands: ExactPayrollRule["bands"]): string {
  let tax = "0";
  let lower = "0";
  for (const { upTo, rate } of bands) {
    if (decimal.compare(taxable, lower) > 0) {
      const upper = upTo === null ? taxable : smaller(taxable, upTo);
      tax = decimal.add(tax, decimal.multiply(decimal.subtract(upper, lower), rate));
    }
    // The open band takes all the rest, so nothing after it is read.
    if (upTo === null) break;
    lower = upTo;
    if (decimal.compare(taxable, lower) <= 0) break;
  }
  return tax;
}

/**
 * Zero and empty text count as present.
 */
const isPresent = <Value>(value: Optional<Value>): value is Value => value !== null && value !== undefined;

/**
 * Compared as numbers, because as plain text "10" would come before "9".
 */
const smaller = (a: string, b: string): string => (decimal.compare(a, b) <= 0 ? a : b);

const notBelowZero = (value: string): string => (decimal.compare(value, "0") < 0 ? "0" : value);
