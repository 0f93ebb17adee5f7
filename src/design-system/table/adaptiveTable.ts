// Fits a table to its room: how wide each column is, which ones stay when it gets narrow, and what a record shows on a phone.
import { type ColumnRole, cellText, isRightAligned, roleOf, type TableColumn } from "./tableColumn.js";

export type ColumnWidths = Record<string, number>;
export type TableDensity = "ultra" | "compact" | "standard" | "spacious";

/** The ring before the word. */
const statusSignRoom = 20;
const characterWidth: Record<TableDensity, number> = { ultra: 6.7, compact: 7, standard: 7, spacious: 7.2 };
const cellPadding = 26;
const sortSignRoom = 22;
const numericRoom = 8;
const defaultMinWidth = 64;
const maxMeasuredWidth = 420;
const measuredRows = 60;
const flexibleNames = /^(name|title|description|customer|vendor|contact|product|account|warehouse|task)(name)?$/i;

/** The widths of all columns without one of their own, from their heads and a sample of the rows. */
export function measureColumnWidths<Row>(
  columns: readonly TableColumn<Row>[],
  rows: readonly Row[],
  density: TableDensity = "compact",
  totals: Record<string, string> = {},
): ColumnWidths {
  const sample = spread(rows, measuredRows);
  const measured = columns
    .filter(({ width }) => width === undefined)
    .map((column): [string, number] => {
      const longest = Math.max(textWidth(totals[column.key] ?? ""), ...sample.map((row) => safeTextWidth(column, row)));
      const content = longest * characterWidth[density] + (column.type === "status" ? statusSignRoom : 0);
      // The arrow of a sorted column stands beside its name.
      const head =
        textWidth(column.header ?? column.key) * characterWidth[density] +
        (column.sortKey === false ? 0 : sortSignRoom);
      const room = cellPadding + (isRightAligned(column) ? numericRoom : 0);
      const width = Math.min(maxMeasuredWidth, Math.ceil(Math.max(content, head)) + room);
      return [column.key, Math.round(Math.max(column.minWidth ?? defaultMinWidth, width))];
    });
  return Object.fromEntries(measured);
}

/** Gives what is left over to the columns that hold names and descriptions. */
export function distributeSpareWidth<Row>(
  columns: readonly TableColumn<Row>[],
  widths: ColumnWidths,
  {
    userWidths = {},
    available = 0,
    metaWidth = 0,
  }: { userWidths?: ColumnWidths; available?: number; metaWidth?: number },
): ColumnWidths {
  const used = columns.reduce((sum, { key }) => sum + (widths[key] ?? 0), metaWidth);
  const spare = Math.max(0, available - used);
  const flexible = columns.filter(
    (column) =>
      column.flex !== false &&
      userWidths[column.key] === undefined &&
      !isRightAligned(column) &&
      (Number(column.flex) > 0 || flexibleNames.test(column.key)),
  );
  const weightOf = ({ flex }: TableColumn<Row>) => Number(flex) || 1;
  const weights = flexible.reduce((sum, column) => sum + weightOf(column), 0);
  const gains = flexible.map((column) => [
    column.key,
    (widths[column.key] ?? 0) + (spare * weightOf(column)) / weights,
  ]);
  return { ...widths, ...Object.fromEntries(gains) };
}

/** How much room the column needs at least where it is scarce. */
export function estimateCompactColumnWidth<Row>(
  column: TableColumn<Row>,
  rows: readonly Row[] = [],
  total = "",
): number {
  const role = roleOf(column);
  if (role === "status") return 84;
  if (role === "primary") return 160;
  if (role !== "amount") return 96;
  const longest = Math.max(total.length, ...spread(rows, 60).map((row) => safeTextWidth(column, row)));
  return Math.max(84, longest * 8 + 16);
}

/** The columns that can be shown, the least important left out, in their given order. */
export function fitColumnsToWidth<Row>(
  columns: readonly TableColumn<Row>[],
  width = 768,
  {
    rows = [],
    metaWidth = 120,
    totals = {},
  }: { rows?: readonly Row[]; metaWidth?: number; totals?: Record<string, string> } = {},
): TableColumn<Row>[] {
  const most = width < 700 ? 4 : width < 840 ? 5 : Math.max(5, Math.floor((width - metaWidth) / 96));
  let room = Math.max(0, width - metaWidth);
  const kept = new Set<TableColumn<Row>>();
  for (const column of byPriority(columns)) {
    const needed = estimateCompactColumnWidth(column, rows, totals[column.key]);
    if (needed > room || kept.size >= most) continue;
    kept.add(column);
    room -= needed;
  }
  return kept.size > 0 ? columns.filter((column) => kept.has(column)) : columns.slice(0, 1);
}

export type ColumnArrangement<Row> = {
  columns: readonly TableColumn<Row>[];
  widths: ColumnWidths;
  /** False when columns had to leave, or the table is wider than its room. */
  isWhole: boolean;
};
type ArrangeOptions<Row> = {
  rows: readonly Row[];
  density: TableDensity;
  available: number;
  metaWidth: number;
  userWidths?: ColumnWidths;
  /** The text of each total, which must fit below its column. */
  totals?: Record<string, string>;
};

/** Which columns are shown and how wide: text gives way first, then the least important column leaves. */
export function arrangeColumns<Row>(
  columns: readonly TableColumn<Row>[],
  options: ArrangeOptions<Row>,
): ColumnArrangement<Row> {
  const { rows, density, available, metaWidth, userWidths = {}, totals } = options;
  const given = columns.flatMap(({ key, width }) => (width === undefined ? [] : [[key, width]]));
  const widths: ColumnWidths = {
    ...measureColumnWidths(columns, rows, density, totals),
    ...Object.fromEntries(given),
    ...userWidths,
  };
  const room = available - metaWidth;
  const sumOf = (size: (column: TableColumn<Row>) => number) => columns.reduce((sum, column) => sum + size(column), 0);
  const widthOf = ({ key }: TableColumn<Row>) => widths[key] ?? defaultMinWidth;
  const isFixed = (column: TableColumn<Row>) =>
    column.width !== undefined ||
    userWidths[column.key] !== undefined ||
    isRightAligned(column) ||
    column.type === "status" ||
    column.type === "date";
  const leastOf = (column: TableColumn<Row>) => {
    const least = column.minWidth ?? (roleOf(column) === "primary" || flexibleNames.test(column.key) ? 180 : 88);
    return isFixed(column) ? widthOf(column) : Math.min(widthOf(column), least);
  };
  const used = sumOf(widthOf);
  if (used <= room) {
    const hasFlexible = columns.some((column) => Number(column.flex) > 0 || flexibleNames.test(column.key));
    // Somebody must take the spare room, else the browser gives it to dates and numbers too.
    const firstText = hasFlexible ? undefined : columns.find((column) => !isFixed(column) && column.flex !== false);
    const flexible = columns.map((column) => (column === firstText ? { ...column, flex: 1 } : column));
    const spread = distributeSpareWidth(flexible, widths, { userWidths, available, metaWidth });
    return { columns, widths: spread, isWhole: true };
  }
  const least = sumOf(leastOf);
  // Who has dragged a column wider wants to see all of it, and scrolls sideways.
  if (least > room && columns.length > 1 && Object.keys(userWidths).length === 0) {
    const fitting = fitColumnsToWidth(columns, available, { rows, metaWidth, totals });
    const [leastImportant] = byPriority(columns).slice(-1);
    const kept = fitting.length < columns.length ? fitting : columns.filter((column) => column !== leastImportant);
    return { ...arrangeColumns(kept, options), isWhole: false };
  }
  const share = used > least ? Math.min(1, (used - room) / (used - least)) : 0;
  const shrunk = columns.map((column) => [column.key, widthOf(column) - (widthOf(column) - leastOf(column)) * share]);
  return { columns, widths: Object.fromEntries(shrunk), isWhole: least <= room };
}

export type RecordRoles<Row> = {
  primary: TableColumn<Row> | undefined;
  status: TableColumn<Row> | undefined;
  amounts: TableColumn<Row>[];
  secondary: TableColumn<Row>[];
};

/** Where each column stands when a record takes two lines instead of a row. */
export function assignRecordRoles<Row>(columns: readonly TableColumn<Row>[]): RecordRoles<Row> {
  const primary = columns.find((column) => roleOf(column) === "primary") ?? columns[0];
  const others = columns.filter((column) => column !== primary);
  const status = others.find((column) => roleOf(column) === "status");
  const amounts = byPriority(others.filter((column) => roleOf(column) === "amount")).filter(
    (column, index) => index < 2 || column.mobileEssential,
  );
  const taken = new Set([status, ...amounts]);
  const rest = others.filter((column) => !taken.has(column) && roleOf(column) !== "action");
  return { primary, status, amounts, secondary: byPriority(rest).slice(0, 3) };
}

/** Names and amounts stay longest; the others leave from the end. */
const usualRanks: Partial<Record<ColumnRole, number>> = { primary: 0, amount: 1, status: 2 };

function byPriority<Row>(columns: readonly TableColumn<Row>[]): TableColumn<Row>[] {
  return columns
    .map((column, index) => ({ column, rank: column.priority ?? usualRanks[roleOf(column)] ?? 10 + index }))
    .sort((a, b) => a.rank - b.rank)
    .map(({ column }) => column);
}

/** Every k-th row, so that a long table costs no more than a short one. */
function spread<Row>(rows: readonly Row[], count: number): Row[] {
  const step = Math.max(1, Math.floor(rows.length / count));
  return rows.filter((_, index) => index % step === 0).slice(0, count);
}

/** A cell that cannot be drawn costs only its own measure. */
function safeTextWidth<Row>(column: TableColumn<Row>, row: Row): number {
  try {
    return textWidth(cellText(column, row));
  } catch {
    return 0;
  }
}

/** In Latin letters; a Chinese sign takes the room of two. */
function textWidth(text: string): number {
  const wide = text.match(/[\u1100-\u115f\u2e80-\ua4cf\uac00-\ud7a3\uf900-\ufaff\uff00-\uff60]/g);
  return text.length + (wide?.length ?? 0) * 0.85;
}
