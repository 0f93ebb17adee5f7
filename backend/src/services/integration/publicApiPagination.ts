// The paging that the public API offers: strict, so that a program that misspells a parameter learns of it.
import { badRequest } from "../../errors.js";
import { buildKeysetResult } from "../../pagination.js";

/**
 * Checks the raw query of a list request and shapes the rows fetched for it into the page sent
 * back. Names are checked before values are read, and both kinds of refusal carry the same code,
 * so a client can tell them by code alone.
 */
const largestId = 2_147_483_647;

export type KeysetPage<Row> = { data: Row[]; pageSize: number; hasNext: boolean; nextCursor: number | null };

export function keyset(query: Record<string, unknown>): { cursor?: number; pageSize: number } {
  // legalEntityId is let through but neither checked nor returned here; the caller must read it
  // from the query itself.
  allowOnly(query, ["cursor", "pageSize", "legalEntityId"]);
  return {
    cursor: positiveInteger(query, "cursor", largestId),
    pageSize: positiveInteger(query, "pageSize", 500) ?? 50,
  };
}

/** From rows read with one more than the page holds, highest id first. */
export function page<Row extends { id: number }>(fetched: Row[], pageSize: number): KeysetPage<Row> {
  const { rows, ...rest } = buildKeysetResult({ rows: fetched, pageSize, getCursor: ({ id }) => id });
  return { data: rows, ...rest };
}

function allowOnly(query: Record<string, unknown>, names: string[]): void {
  if (Object.keys(query).every((name) => names.includes(name))) return;
  throw badRequest(`Supported collection query parameters: ${names.join(", ")}`, { code: "API_PAGINATION_INVALID" });
}

function positiveInteger(query: Record<string, unknown>, name: string, largest: number): number | undefined {
  const value = query[name];
  if (value === undefined) return undefined;
  const isPlain = typeof value === "number" || typeof value === "string";
  // The pattern refuses "0", "007", "2.5" and "1e3". The type test comes first because an array
  // such as ["5"] would turn into the text "5" and pass.
  if (!isPlain || !/^[1-9]\d*$/.test(String(value))) throw refused(`${name} must be a positive integer`);
  if (Number(value) > largest) throw refused(`${name} must not exceed ${largest}`);
  return Number(value);
}

const refused = (message: string) => badRequest(message, { code: "API_PAGINATION_INVALID" });
