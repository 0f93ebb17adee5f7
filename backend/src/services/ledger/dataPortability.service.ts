// The chart of accounts as a file: written out for another program, and taken in again, by the code of each account.
import { isRecord } from "../../../../lib/isRecord.js";
import { quoteCell } from "../../../../lib/spreadsheetText.js";
import { type AccountType, accountTypes } from "../../constants/accountTypes.js";
import { database, type TransactionClient } from "../../database.js";
import { badRequest, errorMessage } from "../../errors.js";
import { serialize } from "../backup/backupWork.service.js";
import { parseImportContent, stageRows } from "../backup/importSafety.service.js";
import { parseCsv, toCsv } from "../frame/csvIo.service.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { getChartOfAccounts } from "./chartOfAccounts.service.js";
import {
  assertAccountTypeChangeAllowed,
  type ChartAccount,
  lockChart,
  operatingExpensesFor,
  readTypeHistory,
  validParentId,
} from "./chartRules.js";

/**
 * Writes a chart of accounts as CSV or JSON and takes such a file in again, matching accounts by
 * code because ids mean nothing elsewhere. An import first parses the text and checks every row
 * without a transaction. writeChart then locks the chart, creates the missing accounts, works out
 * all changes in memory and saves them in one statement. An error thrown on the way undoes
 * everything, while a parent that cannot be set is only reported.
 */
export type ChartFileFormat = "csv" | "json";

/**
 * A row that has passed accountRows: code and name are trimmed and not empty, and no code occurs
 * twice. An empty parentCode means that the file asks for no parent.
 */
type AccountRow = {
  /** In the file, counted from 1 below the header. */
  row: number;
  code: string;
  name: string;
  type: AccountType;
  isPosting: boolean;
  isActive: boolean;
  parentCode: string;
};

/** A parent that the file asks for and the account could not get. */
export type ParentNotSet = { row: number; code: string; parentCode: string; reason: string };

/**
 * The database has isActive as a boolean, while the chart rules get it as a number. Hence the
 * conversions wherever an account goes into the chart map.
 */
type StoredAccount = Omit<ChartAccount, "isActive"> & {
  isPosting: boolean;
  isActive: boolean;
  reportingClass: string | null;
};

export const COA_COLUMNS = ["code", "name", "type", "isPosting", "isActive", "parentCode"] as const;

/**
 * The same length as the name column in the statement of saveAccounts.
 */
const longestText = 191;
/** From here on, writing the file would hold up everybody else's requests. */
const rowsForWorker = 1000;
const importTimeoutMilliseconds = 60_000;

export async function exportChartOfAccounts({
  legalEntityId,
  format = "csv",
}: {
  legalEntityId?: number | null;
  format?: ChartFileFormat;
} = {}): Promise<string> {
  const accounts = await getChartOfAccounts({ legalEntityId });
  const codes = new Map(accounts.map(({ id, code }) => [id, code]));
  // Flags are written as the texts "true" and "false" in both formats, which cellBoolean reads
  // back. An account without a parent gets an empty parentCode.
  const rows = accounts.map(({ code, name, type, isPosting, isActive, parentId }) => ({
    ...{ code, name, type },
    isPosting: String(isPosting),
    isActive: String(isActive),
    parentCode: codes.get(parentId ?? 0) ?? "",
  }));
  if (rows.length >= rowsForWorker) return serialize(rows, format, COA_COLUMNS);
  return format === "json" ? JSON.stringify(rows, null, 2) : toCsv(rows, { columns: COA_COLUMNS });
}

/** The whole file or nothing of it. Accounts that it does not name stay as they are. */
export async function importChartOfAccounts({
  text,
  format = "csv",
  ...company
}: {
  legalEntityId?: number | null;
  text: string;
  format?: ChartFileFormat;
}): Promise<{ created: number; updated: number; total: number; parentsNotSet: ParentNotSet[] }> {
  const legalEntityId = company.legalEntityId ?? (await getDefaultLegalEntityId());
  // Done before the transaction opens, so a bad file is refused without the chart being locked.
  const rows = accountRows(await readFile(text, format));
  return database.$transaction((transaction) => writeChart(transaction, legalEntityId, rows), {
    timeout: importTimeoutMilliseconds,
  });
}

async function writeChart(transaction: TransactionClient, legalEntityId: number, rows: readonly AccountRow[]) {
  // Must come before the first read: the codes found decide what is created, and another import
  // must not add the same ones in between.
  await lockChart(transaction, legalEntityId);
  const known = new Set((await readAccounts(transaction, legalEntityId)).map(({ code }) => code));
  const added = rows.filter(({ code }) => !known.has(code));
  // Created without parents, because a parent may be among these same rows and has no id yet.
  await transaction.account.createMany({
    data: added.map(({ code, name, type, isPosting, isActive }) => ({
      ...{ legalEntityId, code, name, type, isPosting, isActive },
    })),
  });

  // Read a second time to learn the ids of the accounts just created.
  const stored = await readAccounts(transaction, legalEntityId);
  // Copies, since the loops below change them while "stored" keeps the old values for the
  // comparison at the end. The chart map holds further copies by id, which must be set again after
  // every change.
  const byCode = new Map(stored.map((account) => [account.code, { ...account }]));
  const chart = new Map(
    stored.map(({ id, code, isActive, ...account }) => [id, { ...account, id, code, isActive: Number(isActive) }]),
  );
  // New accounts already have the type of their row, so only existing ones that change can be
  // found here.
  const retyped = rows.filter(({ code, type }) => byCode.get(code)?.type !== type);
  const retypedIds = retyped.flatMap(({ code }) => byCode.get(code)?.id ?? []);
  const history = await readTypeHistory(transaction, legalEntityId, retypedIds);
  for (const { code, name, type, isPosting, isActive } of rows) {
    const account = byCode.get(code);
    if (!account) continue;
    // Checked before Object.assign, while the account still has its old type. Nothing catches an
    // error here, so a forbidden change of type, or a present parent that does not fit the new
    // type, refuses the whole file.
    if (account.type !== type) {
      assertAccountTypeChangeAllowed(chart, account, type, history);
      validParentId(chart, { id: account.id, type, parentId: account.parentId });
      // The reporting class belonged to the old type and does not carry over.
      account.reportingClass = null;
    }
    Object.assign(account, { name, type, isPosting, isActive });
    chart.set(account.id, { ...account, isActive: Number(isActive) });
  }

  // Only now, since a parent may come later in the file than its child.
  const parentsNotSet: ParentNotSet[] = [];
  for (const { row, code, type, parentCode } of rows) {
    const account = byCode.get(code);
    if (!account) continue;
    // Only new accounts get the usual parent; an existing one without a parent stays so. 6100 may
    // itself be the usual parent, and must not become its own.
    if (!known.has(code)) {
      const usual = operatingExpensesFor(chart, type, code);
      account.parentId = usual === account.id ? null : usual;
    }
    try {
      // A named parent is looked up by code. An empty cell keeps what the account has, so a file
      // cannot remove a parent.
      const parentId = parentCode ? (byCode.get(parentCode)?.id ?? null) : account.parentId;
      if (parentCode && parentId === null) throw badRequest("There is no account with this code.");
      // A kept parent is checked as well. On failure the assignment does not happen, and the
      // account stays where it was.
      account.parentId = validParentId(chart, { id: account.id, type, parentId });
    } catch (error) {
      parentsNotSet.push({ row, code, parentCode, reason: errorMessage(error) });
    }
    // Later rows must see this parent, or two rows could form a circle. If 6998 goes below 6100
    // first, a later row that puts 6100 below 6998 is refused.
    chart.set(account.id, { ...account, isActive: Number(account.isActive) });
  }

  // The copies keep the order of their keys, so equal accounts give equal text. Only those that
  // differ are written, and the others keep their updatedAt.
  const before = new Map(stored.map((account) => [account.id, JSON.stringify(account)]));
  await saveAccounts(
    transaction,
    [...byCode.values()].filter((account) => before.get(account.id) !== JSON.stringify(account)),
  );
  // Of 10 rows with 3 new codes, 7 count as updated, whether or not anything in them changed.
  return { created: added.length, updated: rows.length - added.length, total: rows.length, parentsNotSet };
}

function readAccounts(transaction: TransactionClient, legalEntityId: number): Promise<StoredAccount[]> {
  return transaction.account.findMany({
    where: { legalEntityId },
    select: {
      id: true,
      code: true,
      name: true,
      type: true,
      isPosting: true,
      isActive: true,
      parentId: true,
      reportingClass: true,
    },
    orderBy: { id: "asc" },
  });
}

/** In one statement, however many have changed. */
async function saveAccounts(transaction: TransactionClient, accounts: readonly StoredAccount[]): Promise<void> {
  if (accounts.length === 0) return;
  // JSON_TABLE reads the flags as numbers, so true becomes 1 and false 0.
  const rows = JSON.stringify(accounts.map((row) => ({ ...row, isPosting: +row.isPosting, isActive: +row.isActive })));
  // Joined by id alone, which suffices because the accounts were read from one company. Raw SQL
  // passes by Prisma's own handling of fields, so updatedAt is set here.
  await transaction.$executeRaw`
    UPDATE Account AS account JOIN JSON_TABLE(${rows}, '$[*]' COLUMNS (
      id INT PATH '$.id', name VARCHAR(191) PATH '$.name', type VARCHAR(16) PATH '$.type',
      isPosting BOOLEAN PATH '$.isPosting', isActive BOOLEAN PATH '$.isActive', parentId INT PATH '$.parentId',
      reportingClass VARCHAR(32) PATH '$.reportingClass'
    )) AS changed ON changed.id = account.id
    SET account.name = changed.name, account.type = changed.type, account.isPosting = changed.isPosting,
      account.isActive = changed.isActive, account.parentId = changed.parentId,
      account.reportingClass = changed.reportingClass, account.updatedAt = ${new Date()}`;
}

async function readFile(text: string, format: ChartFileFormat): Promise<Record<string, unknown>[]> {
  const { rows } = await parseImportContent(text, format === "json" ? readJson : (csv) => parseCsv(csv)).catch(
    (error) => {
      if (error instanceof SyntaxError) throw badRequest("The file is no valid JSON.", { code: "INVALID_JSON" });
      throw badRequest(errorMessage(error));
    },
  );
  // One row with the column is enough, because JSON rows may leave out keys. A file without rows
  // passes and imports nothing.
  if (rows.length > 0 && !rows.some((row) => Object.hasOwn(row, "code"))) {
    throw badRequest(`The file has no column "code". It must name its columns: ${COA_COLUMNS.join(", ")}.`);
  }
  // Must look at the cells before their marks come off: "'=SUM(A1)" passes as text, but without
  // its apostrophe it would be refused as a formula.
  const { errors } = staged(rows);
  if (errors[0]) throw badRequest(errors[0].message);
  return format === "json" ? rows : rows.map(withoutTextMarks);
}

function staged(rows: readonly Record<string, unknown>[]) {
  try {
    return stageRows(rows);
  } catch (error) {
    throw badRequest(errorMessage(error));
  }
}

function readJson(text: string): Record<string, unknown>[] {
  const rows = text.trim() === "" ? [] : JSON.parse(text);
  if (!Array.isArray(rows)) throw new Error("JSON import must be an array of rows");
  // What is no object becomes an empty row instead of being dropped, so the numbers of the rows
  // after it still fit the file.
  return rows.map((row) => (isRecord(row) ? row : {}));
}

/** Takes off the apostrophe that the export puts before what a spreadsheet would run, and no other. */
function withoutTextMarks(row: Record<string, unknown>): Record<string, unknown> {
  const cells = Object.entries(row).map(([name, cell]) => {
    const text = String(cell);
    // Asks whether the export would have marked the rest. "'=SUM(A1)" loses its apostrophe because
    // quoteCell puts one before "=SUM(A1)"; "'quoted" keeps it because "quoted" needs none. The
    // pattern allows a quote mark first, for cells that are also wrapped in quotes.
    const isMarked = text.startsWith("'") && !text.startsWith("''") && /^"?'/.test(quoteCell(text.slice(1)));
    return [name, isMarked ? text.slice(1) : cell];
  });
  return Object.fromEntries(cells);
}

/** Rows without code and name are blank lines. */
function accountRows(records: readonly Record<string, unknown>[]): AccountRow[] {
  const codes = new Set<string>();
  // The number is taken before blank rows are dropped, so messages point to the right place in the
  // file.
  return records.flatMap((record, index) => {
    const row = index + 1;
    const [code, name, type] = [cellText(record.code), cellText(record.name), cellText(record.type)];
    if (!code && !name) return [];
    if (!code) throw badRequest(`Row ${row}: missing account code`);
    if (!name) throw badRequest(`Row ${row}: missing account name for code ${code}`);
    // Compared exactly, so "Asset" is refused where "asset" is meant.
    const known = accountTypes.find((candidate) => candidate === type);
    if (!known) throw badRequest(`Row ${row}: invalid account type "${type}" for code ${code}`);
    if (codes.has(code)) throw badRequest(`Row ${row}: duplicate account code ${code} in the import`);
    if (Math.max(code.length, name.length) > longestText) {
      throw badRequest(`Row ${row}: code and name may have at most ${longestText} characters`);
    }
    codes.add(code);
    const [isPosting, isActive] = [cellBoolean(record.isPosting), cellBoolean(record.isActive)];
    return { row, code, name, type: known, isPosting, isActive, parentCode: cellText(record.parentCode) };
  });
}

const cellText = (value: unknown): string => (value === undefined || value === null ? "" : String(value).trim());

/**
 * Anything but these four words, in capitals or not, is true, so a missing column or an empty cell
 * gives an active posting account.
 */
const cellBoolean = (value: unknown): boolean => !/^(false|0|no|n)$/i.test(cellText(value));
