// Reads the arguments of a query, which are checked before they reach the database and may hold anything.

export type QueryArguments = Record<string, unknown>;

/** A plain record: not a list, a date, a decimal or bytes. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  if (typeof value !== "object" || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

export function asList(value: unknown): unknown[] {
  if (value === undefined || value === null) return [];
  return Array.isArray(value) ? value : [value];
}
