// What the body of a request must look like, told all at once: a person mends every field before sending it again.
import { isRecord } from "../../../../lib/isRecord.js";
import { badRequest } from "../../errors.js";
import { isGiven } from "../../requestInput.js";
import { instantOrNull } from "./accountingDate.service.js";

export type Rule = {
  type: "string" | "number" | "boolean" | "array" | "object" | "date";
  required?: boolean;
  /**
   * What the bounds measure depends on the type: the value of a number, the length of a list or
   * text. Booleans, objects and dates ignore them, and max is applied to numbers alone.
   */
  min?: number;
  max?: number;
  /** What every item of a list must look like. */
  of?: Schema;
};
export type Schema = Readonly<Record<string, Rule>>;

const id: Rule = { type: "number", min: 1 };
const amount: Rule = { type: "number", min: 0 };

/** Fields without a rule pass as they are: the services behind check everything themselves. */
export const CONTRACTS = {
  createJournal: {
    postingDate: { type: "date" },
    description: { type: "string" },
    lines: {
      type: "array",
      required: true,
      min: 2,
      of: {
        accountId: { ...id, required: true },
        ...{ projectId: id, departmentId: id, vendorId: id, customerId: id },
        ...{ debit: amount, credit: amount },
      },
    },
  },
  createApBill: { vendorId: { ...id, required: true }, issueDate: { type: "date" }, totalAmount: amount },
} satisfies Record<string, Schema>;

/**
 * Takes the name of a contract or a schema of the caller's own. All problems go into one message,
 * joined by semicolons, and separately into validationErrors.
 */
export function assertValid(payload: unknown, contract: Schema | keyof typeof CONTRACTS): void {
  const schema = typeof contract === "string" ? CONTRACTS[contract] : contract;
  // An unknown name is a mistake in the program, not in the request, hence a plain Error.
  if (!schema) throw new Error(`Unknown contract: ${contract}`);
  const { ok, errors } = validateShape(payload, schema);
  if (!ok) throw Object.assign(badRequest(errors.join("; ")), { validationErrors: errors });
}

export function validateShape(payload: unknown, schema: Schema): { ok: boolean; errors: string[] } {
  // A payload that is no record counts as empty, so a missing body is reported through its
  // required fields: "lines is required" for createJournal.
  const fields = isRecord(payload) ? payload : {};
  const errors = Object.entries(schema).flatMap(([name, rule]) => problemsOf(name, fields[name], rule));
  return { ok: errors.length === 0, errors };
}

function problemsOf(name: string, value: unknown, rule: Rule): string[] {
  // Whether a value is there is settled before its type, so an optional field that is left out
  // passes.
  if (!isGiven(value)) return rule.required ? [`${name} is required`] : [];
  const { min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY } = rule;
  switch (rule.type) {
    case "number": {
      // Numeric text such as "12.5" is accepted. Other types become NaN, since Number would turn
      // true into 1 and [5] into 5.
      const number = typeof value === "number" || typeof value === "string" ? Number(value) : Number.NaN;
      if (Number.isNaN(number)) return [`${name} must be a number`];
      return [
        ...(number < min ? [`${name} must be ≥ ${min}`] : []),
        ...(number > max ? [`${name} must be ≤ ${max}`] : []),
      ];
    }
    case "array": {
      if (!Array.isArray(value)) return [`${name} must be a list`];
      const { of = {} } = rule;
      // Length and items are reported together. A single line with accountId -1 gives both "lines
      // must have at least 2 item(s)" and "lines[0].accountId must be ≥ 1".
      return [
        ...(value.length < min ? [`${name} must have at least ${min} item(s)`] : []),
        ...value.flatMap((item, index) => validateShape(item, of).errors.map((error) => `${name}[${index}].${error}`)),
      ];
    }
    case "string":
      if (typeof value !== "string") return [`${name} must be text`];
      return value.length < min ? [`${name} must be at least ${min} character(s)`] : [];
    case "boolean":
      return typeof value === "boolean" ? [] : [`${name} must be true or false`];
    case "object":
      // A Date is an object too, but has a rule type of its own.
      return isRecord(value) && !(value instanceof Date) ? [] : [`${name} must be an object`];
    case "date":
      return instantOrNull(value) ? [] : [`${name} must be a valid date`];
  }
}
