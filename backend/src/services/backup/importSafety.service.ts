// What every import passes before it may change anything: limits on its size, no formulas, and a way back.
import { setImmediate as nextTurn } from "node:timers/promises";
import { stableStringify } from "../../../../lib/canonicalJson.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { errorMessage } from "../../errors.js";
import { sha256Hex } from "../../security/digest.js";

export type ImportLimits = {
  maxBytes: number;
  maxRows: number;
  maxColumns: number;
  maxCellLength: number;
  /** For reading the file, and again for checking its rows. */
  maxParseMs: number;
};

export type StagedRows<Row> = {
  ok: boolean;
  rowCount: number;
  /**
   * Rows that passed, in their given order; it is filled even when ok is false, so look at ok
   * before using it.
   */
  validRows: Row[];
  /** Rows count from 1. */
  errors: { row: number; message: string }[];
  /**
   * Taken over all rows given, refused ones included, and not over validRows alone.
   */
  fingerprint: string;
};

type StageOptions<Row> = Partial<ImportLimits> & {
  /** Refuses a row by throwing. */
  validateRow?: (row: Row, index: number) => void;
  /**
   * Left out, this counts as true; only an explicit false lets formulas through.
   */
  rejectFormulas?: boolean;
};

export const DEFAULT_IMPORT_LIMITS: Readonly<ImportLimits> = Object.freeze({
  maxBytes: 5 * 1024 * 1024,
  maxRows: 10_000,
  maxColumns: 256,
  maxCellLength: 32_767,
  maxParseMs: 3000,
});

export function assertImportContentLimits(
  content: string | Uint8Array | null | undefined,
  { maxBytes = DEFAULT_IMPORT_LIMITS.maxBytes }: { maxBytes?: number } = {},
): { bytes: number } {
  // Text is measured in UTF-8 bytes, not characters, so "é" counts as 2. Missing content counts as
  // 0 bytes and passes.
  const bytes = Buffer.byteLength(content ?? "");
  if (bytes > maxBytes) throw new Error(`Import file is ${bytes} bytes; maximum is ${maxBytes}.`);
  return { bytes };
}

/** A reader that takes too long is not waited for; one that kept everybody waiting is refused afterwards. */
export async function parseImportContent<Content extends string | Uint8Array | null | undefined, Rows>(
  content: Content,
  parse: (content: Content) => Rows | Promise<Rows>,
  limits: Partial<ImportLimits> = {},
): Promise<{ rows: Rows; bytes: number; elapsedMs: number }> {
  const { maxBytes, maxParseMs } = { ...DEFAULT_IMPORT_LIMITS, ...limits };
  const { bytes } = assertImportContentLimits(content, { maxBytes });
  const tooLong = () => new Error(`Import parsing exceeded ${maxParseMs}ms.`);
  const startedAt = Date.now();
  let timer: NodeJS.Timeout | undefined;
  // This promise can only reject. The clock starts before the parser is called, so the wait for
  // its turn counts towards the limit too.
  const timeOut = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(tooLong()), maxParseMs);
  });
  try {
    // The parser starts in a later turn of the event loop, which lets waiting work go first and
    // turns a synchronous throw into a rejection. Losing the race does not stop the parser: it may
    // run on, but its result is dropped.
    const rows = await Promise.race([nextTurn().then(() => parse(content)), timeOut]);
    const elapsedMs = Date.now() - startedAt;
    // A parser that blocks the event loop also holds up the timer, and its result can then win the
    // race. With a limit of 20 ms and a parser busy for 40, this check is what refuses it.
    if (elapsedMs > maxParseMs) throw tooLong();
    return { rows, bytes, elapsedMs };
  } finally {
    // Needed on success and failure alike, since a pending timer would keep the process alive
    // until it fired.
    clearTimeout(timer);
  }
}

/** Goes through all rows, so that a person can mend all of them before trying again. */
export function stageRows<Row>(rows: readonly Row[], options: StageOptions<Row> = {}): StagedRows<Row> {
  const limits = { ...DEFAULT_IMPORT_LIMITS, ...options };
  // Too many rows throws at once, before any row is looked at, unlike faults in single rows, which
  // are gathered in errors.
  if (rows.length > limits.maxRows) throw new Error(`Import has ${rows.length} rows; maximum is ${limits.maxRows}.`);
  const deadline = Date.now() + limits.maxParseMs;
  const validRows: Row[] = [];
  const errors: StagedRows<Row>["errors"] = [];
  for (const [index, row] of rows.entries()) {
    try {
      // Thrown inside the try, so it becomes the error of this row and of each one after it, and
      // the loop still reaches the end quickly. The time is read between rows, so a slow
      // validateRow is not interrupted.
      if (Date.now() > deadline) throw new Error(`Import validation exceeded ${limits.maxParseMs}ms.`);
      // Runs before validateRow, which therefore sees only rows within the limits. Messages count
      // rows from 1, while validateRow gets the index from 0.
      checkCells(row, index + 1, limits, options.rejectFormulas ?? true);
      options.validateRow?.(row, index);
      validRows.push(row);
    } catch (error) {
      errors.push({ row: index + 1, message: errorMessage(error) });
    }
  }
  return { ok: errors.length === 0, rowCount: rows.length, validRows, errors, fingerprint: hashImportPayload(rows) };
}

/** Each stage begins when the one before has succeeded: no data changes without a way back to them. */
export async function runStagedImport<Row, Preview, RestorePoint, Applied>(given: {
  kind: string;
  rows: readonly Row[];
  validateRow?: (row: Row, index: number) => void;
  preview?: (rows: Row[]) => Preview | Promise<Preview>;
  createRestorePoint?: (about: { kind: string; staged: StagedRows<Row>; preview: unknown }) => Promise<RestorePoint>;
  apply: (
    rows: Row[],
    about: { staged: StagedRows<Row>; preview: unknown; restorePoint: RestorePoint | null },
  ) => Applied | Promise<Applied>;
  dryRun?: boolean;
  limits?: Partial<ImportLimits> & { rejectFormulas?: boolean };
}) {
  const { kind, rows, validateRow, limits, dryRun = false } = given;
  if (!kind) throw new Error("Import kind is required.");
  const staged = stageRows(rows, { ...limits, validateRow });
  // Early returns carry the same fields as a finished run, with null for stages that were not
  // reached.
  const unfinished = { kind, staged, preview: null, applied: null, restorePoint: null };
  // One refused row stops the whole import; the rows that passed are not applied on their own.
  if (!staged.ok) return { ok: false, ...unfinished };
  const preview = given.preview ? await given.preview(staged.validRows) : { rows: staged.validRows.length };
  // The preview callback has already run by now, in a dry run too, so it must not change data. Its
  // result comes after the spread to replace the null there.
  if (dryRun) return { ok: true, ...unfinished, preview };
  // A rejection here leaves the function before apply is called. Without the callback, apply
  // receives null as its restore point.
  const restorePoint = (await given.createRestorePoint?.({ kind, staged, preview })) ?? null;
  const applied = await given.apply(staged.validRows, { staged, preview, restorePoint });
  return { ok: true, kind, staged, preview, applied, restorePoint };
}

/** Text that a spreadsheet would run. A negative amount is none. */
export function looksLikeFormula(value: unknown): boolean {
  if (typeof value !== "string") return false;
  const text = value.trimStart();
  // A minus is accepted only before plain digits with at most one decimal part: "-42,5" passes,
  // "-1,000.50" does not. A leading plus is refused even before a number.
  return /^[=+@]/.test(text) || (text.startsWith("-") && !/^-\d+([.,]\d+)?$/.test(text));
}

/** The same for the same content, in whatever order its fields come. */
export function hashImportPayload(value: unknown): string {
  return sha256Hex(stableStringify(value));
}

/** What an import would create, change and remove. */
export function previewDiff(
  before: readonly Record<string, unknown>[],
  after: readonly Record<string, unknown>[],
  { key = "id" }: { key?: string } = {},
) {
  // Keys are compared as text, so 2 and "2" meet. Where rows share a key the last one stands, so
  // the counts are of distinct keys, not of rows.
  const textsByKey = (rows: readonly Record<string, unknown>[]) =>
    new Map(rows.map((row) => [String(row[key]), stableStringify(row)]));
  const [earlier, later] = [textsByKey(before), textsByKey(after)];
  const kept = [...later].filter(([id]) => earlier.has(id));
  const unchanged = kept.filter(([id, text]) => earlier.get(id) === text).length;
  // With ids 1, 2, 3 before and 1, 2, 4 after, two are kept. If one of those has the same text,
  // this gives 1 create, 1 update, 1 delete and 1 unchanged.
  return {
    creates: later.size - kept.length,
    updates: kept.length - unchanged,
    deletes: earlier.size - kept.length,
    unchanged,
  };
}

/**
 * Throws at the first fault, so a row adds at most one message to the errors that stageRows
 * gathers.
 */
function checkCells(row: unknown, number: number, limits: ImportLimits, rejectFormulas: boolean): void {
  // A record's columns are its values in property order, so the column number in a message is a
  // position, not a field name. A row that is neither list nor record counts as one cell.
  const cells = Array.isArray(row) ? row : isRecord(row) ? Object.values(row) : [row];
  if (cells.length > limits.maxColumns) {
    throw new Error(`Row ${number} has ${cells.length} columns; maximum is ${limits.maxColumns}.`);
  }
  for (const [index, cell] of cells.entries()) {
    const place = `Row ${number}, column ${index + 1}`;
    if (typeof cell === "string" && cell.length > limits.maxCellLength) {
      throw new Error(`${place} exceeds ${limits.maxCellLength} characters.`);
    }
    if (rejectFormulas && looksLikeFormula(cell)) throw new Error(`${place} contains a spreadsheet formula.`);
  }
}
