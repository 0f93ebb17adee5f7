// Every posted journal line of a period, for an auditor to draw samples from, with a hash that proves the list complete.
import type { Decimal } from "decimal.js";
import { toMoneyNumber } from "../../../../lib/money.js";
import { database } from "../../database.js";
import { badRequest } from "../../errors.js";
import { companyAccountingDateRange } from "../ledger/accountingDate.service.js";
import { computeAnchorHash } from "./auditAnchor.service.js";
import { getDefaultLegalEntityId } from "./setup.service.js";

/**
 * Reads the posted journal lines of one legal entity for a period and returns them with a manifest
 * that describes and fingerprints them. The dates given are first turned into a range in the
 * company's accounting calendar, which then limits the query. Rows are brought to plain values
 * before they are hashed, so the hash can be computed again from the exported rows. It depends on
 * their order as well as their content.
 */
type PopulationLine = {
  journalEntryId: number;
  entryNumber: string;
  postingDate: Date;
  description: string | null;
  referenceType: string | null;
  referenceId: number | null;
  lineId: number;
  accountCode: string;
  accountName: string;
  accountType: string;
  debit: Decimal;
  credit: Decimal;
  memo: string | null;
  vendorId: number | null;
  customerId: number | null;
  projectId: number | null;
};

export async function exportJournalPopulation(given: {
  legalEntityId?: number;
  fromDate?: string;
  toDate?: string;
  generatedByUserId?: number | null;
}) {
  if (!given.fromDate || !given.toDate) throw badRequest("fromDate and toDate are required");
  // Only a missing id falls back to the default entity.
  const legalEntityId = given.legalEntityId ?? (await getDefaultLegalEntityId());
  const range = await companyAccountingDateRange({ legalEntityId, fromDate: given.fromDate, toDate: given.toDate });
  // Dates become their UTC day and amounts plain numbers before the hash is taken: the hash must
  // cover what the auditor receives, not the database's own types.
  const rows = (await readPostedLines(legalEntityId, range.startInclusive, range.endExclusive)).map((line) => ({
    ...line,
    postingDate: line.postingDate.toISOString().slice(0, 10),
    debit: toMoneyNumber(line.debit),
    credit: toMoneyNumber(line.credit),
  }));
  const manifest = {
    exportType: "journal-entry-population",
    legalEntityId,
    fromDate: range.fromDateKey,
    toDate: range.toDateKey,
    timezone: range.timezone,
    rangeEndExclusive: range.endExclusive.toISOString(),
    rowCount: rows.length,
    generatedAt: new Date().toISOString(),
    generatedByUserId: given.generatedByUserId ?? null,
    // Of the rows alone, so that whoever repeats the export gets the same.
    sha256: computeAnchorHash(rows),
  };
  return { manifest, rows };
}

/** The columns stand in the order in which the export shows them. */
function readPostedLines(legalEntityId: number, from: Date | null, before: Date): Promise<PopulationLine[]> {
  // The start belongs to the period, the end does not, so periods that adjoin share no line. A
  // null start would match no row, as a comparison with NULL is never true in SQL. The line's id
  // comes last in the sorting and settles every tie; without it, equal data could arrive in
  // another order and give another hash. The order of the columns does not affect the hash, since
  // keys are sorted for it.
  return database.$queryRaw`
    SELECT entry.id AS journalEntryId, entry.entryNumber, entry.postingDate, entry.description, entry.referenceType,
           entry.referenceId, line.id AS lineId, account.code AS accountCode, account.name AS accountName,
           account.type AS accountType, line.debit, line.credit, line.memo, line.vendorId, line.customerId, line.projectId
    FROM JournalEntry entry
    JOIN JournalLine line ON line.entryId = entry.id
    JOIN Account account ON account.id = line.accountId
    WHERE entry.legalEntityId = ${legalEntityId} AND entry.status = 'posted'
      AND entry.postingDate >= ${from} AND entry.postingDate < ${before}
    ORDER BY entry.postingDate, entry.id, line.id`;
}
