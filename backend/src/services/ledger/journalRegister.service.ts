// Lists of journals: in pages for programs, and the register in which people search, filter and sort.
import { Prisma } from "../../../../generated/prisma/client.js";
import { likeText } from "../../database/likeText.js";
import { inNumericOrder } from "../../database/numericOrder.js";
import { database } from "../../database.js";
import {
  buildKeysetResult,
  buildPageResult,
  isKeysetRequested,
  normalizeKeysetParams,
  normalizePageParams,
} from "../../pagination.js";
import { readText } from "../../requestInput.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";

type JournalsRequest = {
  legalEntityId?: number | null;
  page?: unknown;
  pageSize?: unknown;
  cursor?: unknown;
  keyset?: boolean;
};

export type RegisterRequest = {
  legalEntityId?: number | null;
  page?: unknown;
  pageSize?: unknown;
  search?: unknown;
  status?: unknown;
  sortKey?: unknown;
  sortDir?: unknown;
  journalId?: number;
};

export type ListedJournal = Awaited<ReturnType<typeof findJournals>>[number];

/** How many journals are in memory at once, however long the list. */
const batchSize = 500;

const sortColumns: ReadonlyMap<unknown, Prisma.Sql> = new Map([
  ["id", Prisma.sql`entry.id`],
  ["entryNumber", inNumericOrder(Prisma.sql`entry.entryNumber`)],
  ["postingDate", Prisma.sql`entry.postingDate`],
  ["status", Prisma.sql`entry.status`],
  ["description", inNumericOrder(Prisma.sql`COALESCE(entry.description, '')`)],
  ["amount", Prisma.sql`(SELECT COALESCE(SUM(line.debit), 0) FROM JournalLine AS line WHERE line.entryId = entry.id)`],
]);

/** A page, newest first: by cursor where one is asked for, else by number. For the whole list see `journalBatches`. */
export async function getJournals(request: JournalsRequest) {
  const legalEntityId = request.legalEntityId ?? (await getDefaultLegalEntityId());
  if (isKeysetRequested(request)) {
    const { cursor, pageSize } = normalizeKeysetParams(request);
    const rows = await findJournals({ legalEntityId, id: { lt: cursor ?? undefined } }, { take: pageSize + 1 });
    return buildKeysetResult({ rows, pageSize, getCursor: ({ id }) => id });
  }
  const { page, pageSize, skip, take } = normalizePageParams(request);
  const [rows, total] = await Promise.all([
    findJournals({ legalEntityId }, { skip, take }),
    database.journalEntry.count({ where: { legalEntityId } }),
  ]);
  return buildPageResult({ rows, total, page, pageSize });
}

/** Every journal of the company, newest first, or those of a list of ids in its order. */
export async function* journalBatches(
  given: { legalEntityId?: number | null; ids?: readonly number[] } = {},
): AsyncGenerator<ListedJournal[]> {
  const legalEntityId = given.legalEntityId ?? (await getDefaultLegalEntityId());
  const ids = given.ids ?? (await matchingIds(legalEntityId, {}));
  for (let start = 0; start < ids.length; start += batchSize) {
    const wanted = ids.slice(start, start + batchSize);
    const found = new Map(
      (await findJournals({ legalEntityId, id: { in: wanted } })).map((journal) => [journal.id, journal]),
    );
    yield wanted.flatMap((id) => found.get(id) ?? []);
  }
}

/** One page of the register: the last one there is, when a later one is asked for. */
export async function getJournalRegister(request: RegisterRequest) {
  const legalEntityId = request.legalEntityId ?? (await getDefaultLegalEntityId());
  const { pageSize } = normalizePageParams({ pageSize: request.pageSize, defaultSize: 20, maxSize: 100 });
  const [{ total } = { total: 0 }] = await database.$queryRaw<{ total: bigint }[]>`
    SELECT COUNT(*) AS total FROM JournalEntry AS entry WHERE ${registerCondition(legalEntityId, request)}`;
  const lastPage = Math.max(1, Math.ceil(Number(total) / pageSize));
  const page = Math.min(normalizePageParams(request).page, lastPage);
  const ids = await matchingIds(legalEntityId, request, { take: pageSize, skip: (page - 1) * pageSize });
  const rows: ListedJournal[] = [];
  for await (const batch of journalBatches({ legalEntityId, ids })) rows.push(...batch);
  return { rows, total: Number(total), page, pageSize };
}

/** Everything that the register's filters leave, in its order, for an export. */
export async function exportJournalRegister(request: RegisterRequest) {
  const legalEntityId = request.legalEntityId ?? (await getDefaultLegalEntityId());
  const { pageSize } = normalizePageParams({ pageSize: request.pageSize, defaultSize: 20, maxSize: 100 });
  const ids = await matchingIds(legalEntityId, request);
  const page = Math.min(normalizePageParams(request).page, Math.max(1, Math.ceil(ids.length / pageSize)));
  return { total: ids.length, page, pageSize, batches: journalBatches({ legalEntityId, ids }) };
}

async function matchingIds(
  legalEntityId: number,
  request: RegisterRequest,
  { take = Number.MAX_SAFE_INTEGER, skip = 0 }: { take?: number; skip?: number } = {},
): Promise<number[]> {
  const column = sortColumns.get(request.sortKey) ?? Prisma.sql`entry.id`;
  const direction = request.sortDir === "asc" ? Prisma.sql`ASC` : Prisma.sql`DESC`;
  const rows = await database.$queryRaw<{ id: number }[]>`
    SELECT entry.id FROM JournalEntry AS entry WHERE ${registerCondition(legalEntityId, request)}
    ORDER BY ${column} ${direction}, entry.id DESC LIMIT ${take} OFFSET ${skip}`;
  return rows.map(({ id }) => id);
}

/** A single journal is found whatever else is asked. */
function registerCondition(legalEntityId: number, { journalId, status, search }: RegisterRequest): Prisma.Sql {
  const conditions = [Prisma.sql`entry.legalEntityId = ${legalEntityId}`];
  if (journalId !== undefined) {
    conditions.push(Prisma.sql`entry.id = ${journalId}`);
    return Prisma.join(conditions, " AND ");
  }
  const wantedStatus = readText(status, "Status") || "all";
  if (wantedStatus !== "all") conditions.push(Prisma.sql`entry.status = ${wantedStatus}`);
  const text = readText(search, "Search");
  if (text) {
    const pattern = `%${likeText(text)}%`;
    conditions.push(Prisma.sql`(entry.entryNumber LIKE ${pattern} OR entry.description LIKE ${pattern}
      OR DATE_FORMAT(entry.postingDate, '%Y-%m-%d') LIKE ${pattern})`);
  }
  return Prisma.join(conditions, " AND ");
}

function findJournals(where: Prisma.JournalEntryWhereInput, page: { take?: number; skip?: number } = {}) {
  return database.journalEntry.findMany({
    where,
    ...page,
    orderBy: { id: "desc" },
    include: { lines: { include: { account: true }, orderBy: { id: "asc" } } },
  });
}
