// Numbers for documents and journals, such as INV-17: issued without gaps or repeats while the company's row is locked.
import { isDeepStrictEqual } from "node:util";
import { Prisma } from "../../../../generated/prisma/client.js";
import { isRecord, recordOf } from "../../../../lib/isRecord.js";
import { likeText } from "../../database/likeText.js";
import type { TransactionClient } from "../../database.js";
import { badRequest, conflict, notFound } from "../../errors.js";

export type NumberingEntry = { prefix: string; next: number };
export type NumberingKey = keyof typeof numberedDocuments;
export type NumberingDocument = Record<NumberingKey, NumberingEntry>;

/** Each kind of document, with the table and the column that hold its numbers. */
const numberedDocuments = {
  arInvoice: { prefix: "INV-", table: "ARInvoice", column: "invoiceNumber" },
  journalEntry: { prefix: "JE-", table: "JournalEntry", column: "entryNumber" },
  arReceipt: { prefix: "RCPT-", table: "ARReceipt", column: "receiptNumber" },
  apBill: { prefix: "BILL-", table: "APBill", column: "billNumber" },
  apPayment: { prefix: "PAY-", table: "APPayment", column: "paymentNumber" },
  inventoryTxn: { prefix: "STK-", table: "InventoryTxn", column: "txnNumber" },
  bankDeposit: { prefix: "DEP-", table: "BankDeposit", column: "depositNumber" },
  bankTransfer: { prefix: "TRF-", table: "BankTransfer", column: "transferNumber" },
  safeCashExchange: { prefix: "FX-", table: "SafeCashExchange", column: "exchangeNumber" },
  packageBuild: { prefix: "BLD-", table: "PackageBuild", column: "buildNumber" },
  cashCount: { prefix: "CNT-", table: "CashCount", column: "countNumber" },
  bankCashMovement: { prefix: "BCM-", table: "BankCashMovement", column: "movementNumber" },
} as const;

const keys = Object.keys(numberedDocuments) as NumberingKey[];
const maximumNumberLength = 40;

/** The complete document for whatever is stored. Entries of other names are carried along. */
export function mergeNumberingDefaults(stored: unknown): NumberingDocument {
  const document = isRecord(stored) ? stored : {};
  const entries = keys.map((key) => {
    const entry = document[key];
    const { prefix, next } = isRecord(entry) ? entry : {};
    return [key, { prefix: String(prefix ?? numberedDocuments[key].prefix), next: counter(next ?? 1) }];
  });
  return { ...document, ...Object.fromEntries(entries) };
}

/**
 * Issues the next number, within the transaction that stores its document: a refused posting gives the number back. Other
 * postings of the company wait until that transaction ends, so call this as late as the posting allows.
 */
export async function allocateNextNumber(
  transaction: TransactionClient,
  legalEntityId: number,
  key: NumberingKey,
): Promise<string> {
  if (!Object.hasOwn(numberedDocuments, key)) throw new Error(`Unknown numbering key: ${key}`);
  const { table, column } = sqlNames(key);
  const stored = (name: string) => Prisma.raw(`company.numbering ->> '$.${key}.${name}'`);
  // Reading with the lock gives the latest committed counter, also in a transaction that has read the row before. The whole
  // company waits for the answer, so whether a document has the number already is part of the question.
  const [company] = await transaction.$queryRaw<{ numbering: unknown; isUsed: number | null }[]>`
    SELECT company.numbering, (
      SELECT 1 FROM ${table} AS document
      WHERE document.legalEntityId = company.id AND document.${column} = CONCAT(${stored("prefix")}, ${stored("next")})
      LIMIT 1
    ) AS isUsed
    FROM LegalEntity AS company WHERE company.id = ${legalEntityId} FOR UPDATE OF company`;
  if (!company) throw notFound("Legal entity not found");

  const document = mergeNumberingDefaults(company.numbering);
  const { prefix, next } = document[key];
  const isStored = isDeepStrictEqual(recordOf(company.numbering)[key], document[key]);
  const isUsed = isStored
    ? company.isUsed !== null
    : await isNumberUsed(transaction, legalEntityId, key, prefix + next);
  const issue = async (number: number) => {
    const updated = JSON.stringify({ ...document, [key]: { prefix, next: number + 1 } });
    // By SQL, since a posting is no edit of the company: its time of change stays. No key changes, and looking for rows that
    // refer to the company in all the tables that may would take longer than everything else here.
    await transaction.$executeRaw`
      UPDATE /*+ SET_VAR(foreign_key_checks = OFF) */ LegalEntity SET numbering = ${updated} WHERE id = ${legalEntityId}`;
    return prefix + number;
  };
  if (!isUsed) return issue(next);
  return issue(Math.max(next, await highestNumber(transaction, legalEntityId, key, prefix)) + 1);
}

/** Checks an administrator's edit, and gives the document to store. The caller has locked the company's row. */
export async function validateNumberingUpdate(
  transaction: TransactionClient,
  legalEntityId: number,
  requested: unknown,
  stored: unknown,
): Promise<NumberingDocument> {
  if (!isRecord(requested)) throw badRequest("Document numbering must be an object", { code: "NUMBERING_INVALID" });
  const current = mergeNumberingDefaults(stored);
  const overlaid = Object.entries(requested).map(([key, entry]) => {
    const before = Object.hasOwn(numberedDocuments, key) ? current[key as NumberingKey] : {};
    return [key, isRecord(entry) ? { ...before, ...entry } : entry];
  });
  const updated = mergeNumberingDefaults({ ...current, ...Object.fromEntries(overlaid) });

  const changed = new Set<NumberingKey>();
  for (const key of keys) {
    if (!Object.hasOwn(requested, key)) continue;
    checkEntry(key, requested[key], current[key], updated[key]);
    if (updated[key].prefix !== current[key].prefix || updated[key].next !== current[key].next) changed.add(key);
  }
  refuseSharedPreviews(updated, changed);
  for (const key of keys.filter((key) => changed.has(key))) {
    const preview = previewOf(updated[key]);
    if (await isNumberUsed(transaction, legalEntityId, key, preview)) {
      throw conflict(`${key} preview ${preview} already belongs to a document`, { code: "NUMBERING_ALREADY_USED" });
    }
  }
  return updated;
}

function checkEntry(key: NumberingKey, requested: unknown, current: NumberingEntry, updated: NumberingEntry): void {
  if (!isRecord(requested)) throw badRequest(`Invalid numbering for ${key}`, { code: "NUMBERING_INVALID" });
  const { prefix, next } = requested;
  if (prefix !== undefined && prefix !== current.prefix && !isPrefix(prefix)) {
    throw badRequest(
      `${key} prefix must be 1–24 letters, digits, periods, underscores, slashes, or hyphens without spaces`,
      { code: "NUMBERING_PREFIX_INVALID" },
    );
  }
  if (next !== undefined && Number(next) !== current.next && !isCounter(next)) {
    throw badRequest(`${key} next number must be a positive integer`, { code: "NUMBERING_NEXT_INVALID" });
  }
  if (updated.prefix === current.prefix && updated.next < current.next) {
    throw conflict(`${key} next number cannot move backwards`, { code: "NUMBERING_BACKWARDS" });
  }
  if (previewOf(updated).length > maximumNumberLength) {
    throw badRequest(`${key} preview exceeds the ${maximumNumberLength}-character document number limit`, {
      code: "NUMBERING_TOO_LONG",
    });
  }
}

/** Two kinds of document with one number would be taken for each other. Pairs that were there before are left alone. */
function refuseSharedPreviews(document: NumberingDocument, changed: Set<NumberingKey>): void {
  const owners = new Map<string, NumberingKey>();
  for (const key of keys) {
    const preview = previewOf(document[key]);
    const other = owners.get(preview);
    if (other && (changed.has(key) || changed.has(other))) {
      throw conflict(`${key} and ${other} would both issue ${preview}`, { code: "NUMBERING_DUPLICATE_PREVIEW" });
    }
    owners.set(preview, key);
  }
}

async function isNumberUsed(client: TransactionClient, legalEntityId: number, key: NumberingKey, number: string) {
  const { table, column } = sqlNames(key);
  const rows = await client.$queryRaw<unknown[]>`
    SELECT 1 FROM ${table} WHERE legalEntityId = ${legalEntityId} AND ${column} = ${number} LIMIT 1`;
  return rows.length > 0;
}

/** The highest counter in use under the prefix. Longer runs of digits are no counters: a counter past them would lose digits. */
async function highestNumber(client: TransactionClient, legalEntityId: number, key: NumberingKey, prefix: string) {
  const { table, column } = sqlNames(key);
  const digits = Prisma.sql`SUBSTRING(${column}, ${prefix.length + 1})`;
  const [row] = await client.$queryRaw<{ highest: bigint | null }[]>`
    SELECT MAX(CAST(${digits} AS UNSIGNED)) AS highest FROM ${table}
    WHERE legalEntityId = ${legalEntityId} AND ${column} LIKE ${`${likeText(prefix)}%`}
      AND ${digits} REGEXP '^[0-9]+$' AND CAST(${digits} AS UNSIGNED) < ${Number.MAX_SAFE_INTEGER}`;
  return Number(row?.highest ?? 0);
}

function sqlNames(key: NumberingKey) {
  const { table, column } = numberedDocuments[key];
  return { table: Prisma.raw(table), column: Prisma.raw(column) };
}

function previewOf({ prefix, next }: NumberingEntry): string {
  return prefix + next;
}

function counter(value: unknown): number {
  const next = Math.trunc(Number(value));
  return Number.isSafeInteger(next) && next > 0 ? next : 1;
}

function isCounter(value: unknown): boolean {
  const isNumeric = typeof value === "number" || (typeof value === "string" && /^\d+$/.test(value));
  return isNumeric && Number.isSafeInteger(Number(value)) && Number(value) >= 1;
}

function isPrefix(value: unknown): boolean {
  return typeof value === "string" && /^[\p{L}\p{Nd}][\p{L}\p{Nd}._/-]{0,23}$/u.test(value);
}
