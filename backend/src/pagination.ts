// Pages of long lists: by page number with a total, or by a cursor, which costs the same at any depth.
import { largestId } from "./requestInput.js";

export type PageParams = { page: number; pageSize: number; skip: number; take: number };
export type PageResult<Row> = {
  rows: Row[];
  total: number;
  page: number;
  pageSize: number;
  totalPages: number;
  hasNext: boolean;
  hasPrev: boolean;
};
/** Rows come highest id first; the cursor is the id of the last row seen. */
export type KeysetParams = { cursor: number | null; pageSize: number };
export type KeysetResult<Row> = { rows: Row[]; pageSize: number; hasNext: boolean; nextCursor: number | null };

/** As they arrive in a query: texts, numbers or nothing. */
type Requested = { page?: unknown; pageSize?: unknown; cursor?: unknown; keyset?: unknown };
type Sizes = { defaultSize?: number; maxSize?: number };

/** How many records to read: as many as are asked for, within reason. */
export function limitOf(wanted: unknown, usual: number, most: number): number {
  return Math.min(most, Math.max(1, Math.floor(Number(wanted) || usual)));
}

/** Where neither is given, a list answers in full, as older clients expect. */
export function isPaginationRequested({ page, pageSize }: Requested): boolean {
  return isGiven(page) || isGiven(pageSize);
}

export function normalizePageParams({ page, pageSize, ...sizes }: Requested & Sizes): PageParams {
  const size = sizeOf(pageSize, sizes);
  const number = Math.max(1, wholeNumber(page) || 1);
  return { page: number, pageSize: size, skip: (number - 1) * size, take: size };
}

export function buildPageResult<Row>(result: {
  rows: Row[];
  total: number;
  page: number;
  pageSize: number;
}): PageResult<Row> {
  const totalPages = Math.max(1, Math.ceil(result.total / result.pageSize));
  return { ...result, totalPages, hasNext: result.page < totalPages, hasPrev: result.page > 1 };
}

export function isKeysetRequested({ cursor, keyset }: Requested): boolean {
  return isGiven(cursor) || keyset === true;
}

export function normalizeKeysetParams({ cursor, pageSize, ...sizes }: Requested & Sizes): KeysetParams {
  return { cursor: cursor === "" || !isGiven(cursor) ? null : wholeNumber(cursor), pageSize: sizeOf(pageSize, sizes) };
}

/** The rows were read with one more than the page holds: whether it came tells if there is a next page. */
export function buildKeysetResult<Row>(given: {
  rows: Row[];
  pageSize: number;
  getCursor: (row: Row) => number;
}): KeysetResult<Row> {
  const rows = given.rows.slice(0, given.pageSize);
  const last = rows.at(-1);
  const hasNext = given.rows.length > given.pageSize;
  return { rows, pageSize: given.pageSize, hasNext, nextCursor: hasNext && last ? given.getCursor(last) : null };
}

function sizeOf(pageSize: unknown, { defaultSize = 50, maxSize = 500 }: Sizes): number {
  return limitOf(pageSize, defaultSize, maxSize);
}

/** Held to what ids and pages can be: nonsense finds nothing, where the database would fail on it. */
function wholeNumber(value: unknown): number | null {
  const number = Math.floor(Number(value));
  return Number.isFinite(number) ? Math.min(Math.max(number, -largestId), largestId) : null;
}

const isGiven = (value: unknown): boolean => value !== undefined && value !== null;
