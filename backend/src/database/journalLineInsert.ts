// Writes a new journal's lines by one statement. Prisma writes each nested record by itself: 10,000 lines take it many seconds,
// for which everyone else who posts in the company waits.
import { Prisma } from "../../../generated/prisma/client.js";
import { isPlainRecord, recordOf } from "../../../lib/isRecord.js";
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
const columnNames = Prisma.raw(Object.keys(columns).join(", "));
const jsonColumns = Prisma.raw(
  Object.entries(columns)
    .map(([name, type]) => `${name} ${type} PATH '$.${name}' ERROR ON ERROR`)
    .join(", "),
);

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
  const asked = recordOf(answer.select ?? answer.include);
  const asksForLines = Boolean(asked.lines ?? asked._count);
  const select = { ...(asksForLines ? {} : recordOf(answer.select)), id: true };
  const isWhole = !asksForLines && !answer.select;
  const entry = recordOf(await run({ ...(isWhole ? answer : { select }), data: header }));
  const id = Number(entry.id);
  await transaction.$executeRaw`
    INSERT INTO JournalLine (entryId, ${columnNames})
    SELECT ${id}, line.* FROM JSON_TABLE(
      ${JSON.stringify(lines.map(withAmountsAsText))}, '$[*]' COLUMNS (${jsonColumns})
    ) AS line`;
  if (!asksForLines) return entry;
  // As the caller asked for it, which the caller's own types know and these cannot.
  return Reflect.get(transaction.journalEntry, "findUniqueOrThrow")({ where: { id }, ...answer });
}

function isPlain(line: QueryArguments): boolean {
  return Object.entries(line).every(([name, value]) => Object.hasOwn(columns, name) && !isPlainRecord(value));
}

/** A number of JSON could lose the last digit of a large amount. */
function withAmountsAsText({ fxRate, debit, credit, ...line }: QueryArguments) {
  const rate = fxRate === undefined || fxRate === null ? null : String(fxRate);
  return { ...line, fxRate: rate, debit: String(debit ?? 0), credit: String(credit ?? 0) };
}
