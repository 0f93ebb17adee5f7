// Hides bank and identity numbers in answers from whoever does not manage them: the last digits are enough to tell them apart.
import { isPlainRecord } from "../../../../lib/isRecord.js";
import { isGiven } from "../../requestInput.js";

const bankPrivileges = ["banking.manage", "ap.payments.manage"];

/** Who sees a field in full: everybody who holds one of its privileges. */
const privilegesOf = new Map<string, readonly string[]>([
  ["accountNumber", bankPrivileges],
  ["routingNumber", bankPrivileges],
  ["iban", bankPrivileges],
  ["swift", bankPrivileges],
  ["nationalId", ["customers.manage", "users.manage"]],
]);

/** A copy: records that others still work with keep their values. */
export function maskSensitiveFields(value: unknown, privileges: readonly string[] = []): unknown {
  const hidden = new Set(
    [...privilegesOf]
      .filter(([, sufficient]) => !sufficient.some((privilege) => privileges.includes(privilege)))
      .map(([key]) => key),
  );
  return hidden.size > 0 ? masked(value, hidden) : value;
}

function masked(value: unknown, hidden: ReadonlySet<string>): unknown {
  if (Array.isArray(value)) return value.map((item) => masked(item, hidden));
  if (!isPlainRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, content]) => {
      const isHidden = hidden.has(key) && isGiven(content);
      return [key, isHidden ? `••••${String(content).slice(-4)}` : masked(content, hidden)];
    }),
  );
}
