// From all records to the lines on screen: searched, filtered, sorted, and under the headings of their groups.
import { currentUiLocale } from "../../i18n/uiLanguage.js";
import { foldSearchText } from "../../lib/foldSearchText.js";
import { readDocumentStatus, urgencyOf } from "../Status.js";
import {
  cellText,
  isRightAligned,
  readField,
  roleOf,
  sortFieldOf,
  type TableColumn,
  valueText,
} from "./tableColumn.js";
import { type FilterCondition, matchesCondition } from "./tableFilters.js";

export type SortDirection = "asc" | "desc";
export type SortCriterion = { key: string; dir: SortDirection };

/**
 * `position` counts records, not headings, and runs on through all groups.
 */
export type TableItem<Row> =
  | { kind: "row"; row: Row; position: number }
  | { kind: "group"; label: string; rows: readonly Row[]; isOpen: boolean }
  | { kind: "details"; row: Row };

type RowQuery = { search: string; filters: readonly FilterCondition[]; sort: readonly SortCriterion[] };

/**
 * Filters and searches first, then sorts what is left. With nothing to do it returns the very
 * array it was given, so the result must not be changed in place.
 */
export function selectRows<Row>(
  rows: readonly Row[],
  columns: readonly TableColumn<Row>[],
  { search, filters, sort }: RowQuery,
): readonly Row[] {
  // Each word must be found, in whatever order; a search of spaces alone gives no words and hides
  // nothing.
  const words = foldSearchText(search).split(" ").filter(Boolean);
  // A condition on a column that is not among these is dropped; it does not hide the rows.
  const conditions = filters.flatMap((condition) => {
    const column = columns.find(({ key }) => key === condition.key);
    return column ? [{ column, condition }] : [];
  });
  // Conditions are tested first, so the searchable text is built only for rows that pass them.
  const matching =
    words.length === 0 && conditions.length === 0
      ? rows
      : rows.filter(
          (row) =>
            conditions.every(({ column, condition }) => matchesCondition(column, row, condition)) &&
            (words.length === 0 || includesWords(haystackOf(row, columns), words)),
        );
  return sortRows(matching, columns, sort);
}

function sortRows<Row>(
  rows: readonly Row[],
  columns: readonly TableColumn<Row>[],
  sort: readonly SortCriterion[],
): readonly Row[] {
  // A criterion may name a column's key or the field it sorts by. One without a column, or whose
  // column has `sortKey` false, is skipped.
  const criteria = sort.flatMap(({ key, dir }) => {
    const column = columns.find((other) => other.key === key || sortFieldOf(other) === key);
    const field = column && sortFieldOf(column);
    if (!field) return [];
    const isStatus = column.type === "status";
    // A status compares as a number because `sortValueOf` puts its urgency in place of its name.
    return [{ field, isStatus, isNumeric: isStatus || isRightAligned(column), sign: dir === "desc" ? -1 : 1 }];
  });
  if (criteria.length === 0) return rows;
  const sortValueOf = (row: Row) => (criterion: (typeof criteria)[number]) => {
    const value = readField(row, criterion.field);
    const status = criterion.isStatus ? readDocumentStatus(value) : null;
    return status ? urgencyOf(status) : value;
  };
  // `numeric` puts "INV-9" before "INV-10"; base sensitivity lets "e", "E" and "é" count as equal.
  const collator = new Intl.Collator(currentUiLocale(), { numeric: true, sensitivity: "base" });
  // Read once for each row: a comparison sort looks at each some fifteen times.
  const keyed = rows.map((row) => ({ row, values: criteria.map(sortValueOf(row)) }));
  // Sorts the new `keyed` array, so the caller's rows keep their order. The first criterion that
  // differs decides.
  keyed.sort((a, b) => {
    for (const [index, { isNumeric, sign }] of criteria.entries()) {
      const order = compareValues(a.values[index], b.values[index], isNumeric, collator, sign);
      if (order !== 0) return order;
    }
    // The sort is stable, so full ties stay in the order in which they came.
    return 0;
  });
  return keyed.map(({ row }) => row);
}

/** The criteria after a click on a column's head; with Shift it is added to those that there are. */
export function sortAfterClick(sort: readonly SortCriterion[], key: string, isAdded: boolean): SortCriterion[] {
  const flip = (dir: SortDirection): SortDirection => (dir === "asc" ? "desc" : "asc");
  const current = sort.find((criterion) => criterion.key === key);
  // Only the leading criterion flips. With a, b both ascending, a click on a gives a descending,
  // and a click on b gives b ascending; the other is dropped either way.
  if (!isAdded) return [{ key, dir: current && sort[0] === current ? flip(current.dir) : "asc" }];
  if (!current) return [...sort, { key, dir: "asc" }];
  // Flips in place, so the criterion keeps its rank among the others.
  return sort.map((criterion) => (criterion === current ? { key, dir: flip(criterion.dir) } : criterion));
}

/** Groups stand in the order in which their first record comes. */
export function groupRows<Row>(
  rows: readonly Row[],
  column: TableColumn<Row> | undefined,
  closed: ReadonlySet<string>,
): TableItem<Row>[] {
  if (!column) return rows.map((row, position) => ({ kind: "row", row, position }));
  // A Map keeps the order of insertion, which gives the groups theirs. Records whose cell has no
  // text share the label "".
  const groups = new Map<string, Row[]>();
  for (const row of rows) {
    const label = cellText(column, row);
    const group = groups.get(label);
    if (group) group.push(row);
    else groups.set(label, [row]);
  }
  let position = 0;
  return [...groups].flatMap(([label, members]): TableItem<Row>[] => {
    const isOpen = !closed.has(label);
    // Built for closed groups too, so that positions are used up: after a closed group of three,
    // the next record has position 3.
    const lines = members.map((row): TableItem<Row> => ({ kind: "row", row, position: position++ }));
    return [{ kind: "group", label, rows: members, isOpen }, ...(isOpen ? lines : [])];
  });
}

/** Columns by which rows can be grouped: words that repeat, and no dates, amounts or numbers of records. */
export function groupableColumns<Row>(columns: readonly TableColumn<Row>[], rows: readonly Row[]): TableColumn<Row>[] {
  // The first 200 rows stand for the whole list, which keeps the check cheap on long ones.
  const sample = rows.slice(0, 200);
  return columns.filter((column) => {
    const { key, type, groupable, editable } = column;
    if (groupable === false || editable || isRightAligned(column) || roleOf(column) === "action") return false;
    if (type === "date" || type === "datetime" || type === "boolean") return false;
    // The capital matters: "customerId" and "customer_id" are left out, "paid" is not.
    if (/date|timestamp/.test(key) || key === "id" || /(_id|Id)$/.test(key)) return false;
    const values = sample
      .map((row) => readField(row, key))
      .filter((value) => value !== null && value !== undefined && value !== "");
    // One number, day or value other than text in the sample rules the column out, and so does a
    // sample without values.
    return values.length > 0 && values.every((value) => typeof value === "string" && !isNumberOrDay(value.trim()));
  });
}

function isNumberOrDay(text: string): boolean {
  // Matches "1,250.00", "12 %" and "2026-12-26T08:00", but not "INV-12".
  return /^[+-]?\d[\d,.\s]*%?$/.test(text) || /^\d{4}-\d{2}-\d{2}(T|$)/.test(text);
}

/** What is not there comes last, whichever way the column is sorted. */
function compareValues(a: unknown, b: unknown, isNumeric: boolean, collator: Intl.Collator, sign: number): number {
  const [hasA, hasB] = [isPresent(a), isPresent(b)];
  // A missing `a` against a present `b` gives 1 and puts `a` after it. `sign` is left out on
  // purpose of the order: with it, descending would bring the gaps to the top.
  if (!hasA || !hasB) return Number(hasB) - Number(hasA);
  // Text that is no number makes the difference NaN; `|| 0` turns that into a tie, so the next
  // criterion gets its turn.
  if (isNumeric || (typeof a === "number" && typeof b === "number")) return sign * (Number(a) - Number(b) || 0);
  if (typeof a === "boolean" && typeof b === "boolean") return sign * (Number(a) - Number(b));
  return sign * collator.compare(String(a), String(b));
}

function isPresent(value: unknown): boolean {
  return value !== null && value !== undefined && value !== "";
}

/**
 * Held weakly, so an entry goes when its row does. A changed record must come as a new object,
 * since one changed in place keeps its old text here.
 */
const haystacks = new WeakMap<object, { columns: unknown; text: string }>();

/** All that a row shows, kept, since a long list is searched with every letter typed. */
function haystackOf<Row>(row: Row, columns: readonly TableColumn<Row>[]): string {
  const known = typeof row === "object" && row !== null ? haystacks.get(row) : undefined;
  // Compared by identity: a new columns array, even with the same content, has the text built
  // anew.
  if (known?.columns === columns) return known.text;
  // Both the shown text and the raw value, so that an amount is found as formatted and as stored;
  // the Set drops what is the same in both.
  const texts = columns.flatMap((column) => [valueText(column, row), String(readField(row, column.key) ?? "")]);
  const text = foldSearchText([...new Set(texts)].join(" "));
  // A WeakMap takes no plain strings or numbers as keys, so for such rows the text is built each
  // time.
  if (typeof row === "object" && row !== null) haystacks.set(row, { columns, text });
  return text;
}

function includesWords(haystack: string, words: readonly string[]): boolean {
  // Parts of words count too: "voi" finds "invoice".
  return words.every((word) => haystack.includes(word));
}
