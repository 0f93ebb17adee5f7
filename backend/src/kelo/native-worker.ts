// The calculations as a program of their own: it reads a request from each line of its input, and writes the answer as a line.
import { createInterface } from "node:readline";
import type { Readable, Writable } from "node:stream";
import { allocationIndex, settle } from "./aging-settlement.js";
import { normalize } from "./bank-import.js";
import { amountScore } from "./bank-matching.js";
import { line, totals } from "./budget-variance.js";
import { invoiceTotals, payroll } from "./calculation-previews.js";
import { bankAmount } from "./import-mappings.js";
import { groupByType } from "./report-preparation.js";
import { monthDate, production } from "./schedule-rules.js";

/**
 * With `never[]` as its parameters, functions of quite different signatures fit into one table.
 * The price is that the compiler checks no call: the names listed beside each rule must stand in
 * the order of its arguments.
 */
type Rule = (...payloadFields: never[]) => unknown;

const longestLineBytes = 1_048_576;

/** Each rule with the fields of its payload, in the order of its arguments. */
const tasks = new Map<string, [rule: Rule, ...fields: string[]]>([
  ["report-groups", [groupByType, "rows", "types"]],
  ["invoice-exact", [invoiceTotals, "lines", "discount", "fxRate"]],
  ["payroll-exact", [payroll, "gross", "rules"]],
  ["budget-line", [line, "budget", "actual", "revenue"]],
  ["budget-totals", [totals, "rows"]],
  ["bank-amount", [bankAmount, "value"]],
  ["bank-normalize", [normalize, "row", "currency"]],
  ["bank-score", [amountScore, "left", "right"]],
  ["aging-settle", [settle, "rows", "allocations"]],
  ["allocation-index", [allocationIndex, "events"]],
  ["schedule-production", [production, "amount", "units", "totalUnits"]],
  ["schedule-month", [monthDate, "start", "offset", "firstDay"]],
]);

export function serveLines(input: Readable, output: Writable): void {
  createInterface({ input }).on("line", (text) => output.write(`${answerLine(text)}\n`));
}

export function answerLine(text: string): string {
  let id: unknown = null;
  try {
    // Bytes are counted, not characters. A line that is too long is answered before it is parsed,
    // so its error carries the id null, as does a line that is not JSON.
    if (Buffer.byteLength(text) > longestLineBytes) throw new Error("Native calculation input exceeds 1 MiB");
    const request = JSON.parse(text);
    id = request.id;
    return JSON.stringify({ id, result: calculate(request.task, request.payload) });
  } catch (error) {
    // `Object` lets even a thrown null be taken apart. A failure with its own code and status
    // keeps them; a plain Error has neither and is answered with the general code and 500.
    const { code = "KELO_NATIVE_CALCULATION", status = 500, message = String(error) } = Object(error);
    return JSON.stringify({ id, error: { code, status, message } });
  }
}

function calculate(task: string, payload: Record<string, unknown>): unknown {
  const [rule, ...fields] = tasks.get(task) ?? [];
  if (!rule) throw new Error("Unsupported native calculation");
  // A field that the payload lacks reaches the rule as undefined, and fields the table does not
  // name are ignored.
  const values = fields.map((name) => payload[name]);
  return Reflect.apply(rule, undefined, values);
}
