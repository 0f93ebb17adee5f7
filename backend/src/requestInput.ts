// Reads the values that a request brings: nonsense is refused with a sentence before it becomes "[object Object]" in a record.
import { badRequest } from "./errors.js";

export const largestId = 2 ** 31 - 1;

/** The text to the letter, as passwords need it. Anything else is as good as nothing, and tells an attacker no more. */
export function textOf(value: unknown): string {
  return typeof value === "string" ? value : "";
}

/** The trimmed text, empty where nothing was given. Numbers count as text, since forms send either. */
export function readText(value: unknown, label: string): string {
  if (value === undefined || value === null) return "";
  if (typeof value !== "string" && typeof value !== "number") throw badRequest(`${label} must be a text.`);
  return String(value).trim();
}

/** Forms send an empty text for a field that nobody filled in. */
export function isGiven<Value>(value: Value): value is NonNullable<Value> {
  return value !== undefined && value !== null && value !== "";
}

/** The number of a record, from a number or its digits; null for anything that no record can have. */
export function recordIdOrNull(value: unknown): number | null {
  if (typeof value !== "number" && (typeof value !== "string" || !/^\s*\d+\s*$/.test(value))) return null;
  const id = Number(value);
  return Number.isInteger(id) && id > 0 && id <= largestId ? id : null;
}
