// Writes a new journal's lines by one statement. Prisma writes each nested record by itself: 10,000 lines take it many seconds,
// for which everyone else who posts in the company waits.
import { Prisma } from "../../../generated/prisma/client.js";
import { decimalOrNull } from "../../../lib/decimalArithmetic.js";
import { recordOf } from "../../../lib/isRecord.js";
import type { TransactionClient } from "../database.js";
import { extractCreateLines } from "../services/ledger/journalBalance.js";
import type { QueryArguments } from "./queryArguments.js";

const columns: Record<string, string> = {
  accountId: "INT",
  currencyId: "INT",
  fxRate: "DECIMAL(24, 12)",
  debit: "DECIMAL(18, 2)",
  credit: "DECIMAL(18, 2)",
  memo: "TEXT",
  customerId: "INT",
  vendorId: "INT",
  productId: "INT",
  departmentId: "INT",
  locationId: "INT",
  projectId: "INT",
};
const names = Object.keys(columns);
const columnNames = Prisma.raw(names.join(", "));
const jsonColumns = Prisma.raw(
  Object.entries(columns)
    .map(([name, type]) => `${name} ${type} PATH '$.${name}' ERROR ON ERROR`)
    .join(", "),
);

/** From so many on, a posted entry is posted when its lines are there: the totals of their accounts then take them in one go. */
const many = 100;

/** Takes arguments that the guards have passed. Lines that connect their records by relations stay with Prisma. */
export async function createJournalEntry(
  transaction: TransactionClient,
  args: QueryArguments,
  run: (args: QueryArguments) => Promise<unknown>,
): Promise<unknown> {
  const lines = extractCreateLines(args);
  if (!lines?.length || !lines.every(isPlain)) return run(args);
  const { data, ...answer } = args;
  const { lines: _lines, ...header } = recordOf(data);
  const isPostedLater = lines.length >= many && header.status === "posted";
  const asked = recordOf(answer.select ?? answer.include);
  const isReadAgain = isPostedLater || Boolean(asked.lines ?? asked._count);
  const select = { ...(isReadAgain ? {} : recordOf(answer.select)), id: true };
  const isWhole = !isReadAgain && !answer.select;
  const status = isPostedLater ? "draft" : header.status;
  const entry = recordOf(await run({ ...(isWhole ? answer : { select }), data: { ...header, status } }));
  const id = Number(entry.id);
  await transaction.$executeRaw`INSERT INTO JournalLine (entryId, ${columnNames}) ${rowsOf(id, lines.map(asStored))}`;
  if (isPostedLater) await transaction.$executeRaw`UPDATE JournalEntry SET status = 'posted' WHERE id = ${id}`;
  if (!isReadAgain) return entry;
  // As the caller asked for it, which the caller's own types know and these cannot.
  return Reflect.get(transaction.journalEntry, "findUniqueOrThrow")({ where: { id }, ...answer });
}

/** Value by value, which is quicker for a few lines and takes very long for thousands. */
function rowsOf(entryId: number, lines: readonly QueryArguments[]): Prisma.Sql {
  if (lines.length >= many) {
    return Prisma.sql`
      SELECT ${entryId}, line.* FROM JSON_TABLE(${JSON.stringify(lines)}, '$[*]' COLUMNS (${jsonColumns})) AS line`;
  }
  const rows = lines.map((line) => Prisma.join([entryId, ...names.map((name) => line[name] ?? null)]));
  return Prisma.sql`VALUES (${Prisma.join(rows, "), (")})`;
}

/** Anything else is for Prisma to refuse, which says what is wrong with it. */
function isPlain(line: QueryArguments): boolean {
  return Object.entries(line).every(([name, value]) => {
    if (value === null || value === undefined) return Object.hasOwn(columns, name);
    if (columns[name] === "INT") return Number.isSafeInteger(value);
    return Object.hasOwn(columns, name) && (name !== "memo" || typeof value === "string");
  });
}

/** As text in the decimals of the columns: a number of JSON could lose the last digit of a large amount. */
function asStored({ fxRate, debit, credit, ...line }: QueryArguments) {
  const text = (value: unknown, decimals: number) => decimalOrNull(value)?.toFixed(decimals);
  return {
    ...line,
    fxRate: fxRate === undefined || fxRate === null ? null : text(fxRate, 12),
    debit: text(debit ?? null, 2),
    credit: text(credit ?? null, 2),
  };
}
