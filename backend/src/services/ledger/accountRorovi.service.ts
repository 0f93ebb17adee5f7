// The ledger of one account: every posted line with a running balance, and the way on to the document behind it.
import { database, getActiveClient } from "../../database.js";
import { badRequest, notFound } from "../../errors.js";
import { limitOf } from "../../pagination.js";
import { recordIdOrNull } from "../../requestInput.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { companyAccountingDateRange } from "./accountingDate.service.js";
import { getAccountRoroviPage, readAccountLines } from "./accountRoroviPagination.js";
import { buildAccountRoroviRows } from "./accountRoroviRows.js";
import { type BookSelector, resolveBook } from "./book.service.js";
import { readReportCurrencies } from "./reportCurrencies.js";

/**
 * Answers a request for one account's ledger, either as a plain list up to a limit or as pages.
 * Both ways first settle the company, account, book, base currency and date range, and share the
 * same heading and selection. The selection then goes either to the page reader, which computes
 * its own totals, or to the line reader, whose rows are built here.
 */
export type AccountRoroviRequest = {
  legalEntityId?: number | null;
  accountId?: unknown;
  fromDate?: unknown;
  toDate?: unknown;
  book?: BookSelector;
  /** The most lines of the plain list. */
  limit?: unknown;
  /** Either of these asks for pages. */
  pageSize?: unknown;
  cursor?: unknown;
};

const usualLimit = 500;
const largestLimit = 5000;

export async function getAccountRorovi(request: AccountRoroviRequest) {
  const legalEntityId = request.legalEntityId ?? (await getDefaultLegalEntityId());
  const accountId = recordIdOrNull(request.accountId);
  if (!accountId) throw badRequest("accountId is required");
  const book = await resolveBook(legalEntityId, request.book);
  // Searching by company as well means that another company's account gets the same 404 as one
  // that does not exist.
  const account = await database.account.findFirst({
    where: { id: accountId, legalEntityId },
    select: { id: true, code: true, name: true, type: true },
  });
  if (!account) throw notFound("Account not found");
  const client = getActiveClient();
  const { base, policySettings } = await readReportCurrencies(client, legalEntityId);
  const { fromDate, toDate } = request;
  const range = await companyAccountingDateRange({ legalEntityId, policySettings, fromDate, toDate });

  const { startInclusive: start, endExclusive } = range;
  const selection = { account, legalEntityId, book, base, start, endExclusive };
  const heading = {
    account,
    baseCode: base.code,
    fromDate: start,
    toDate: range.endInclusive,
    rangeEndExclusive: endExclusive,
    timezone: range.timezone,
  };
  // Only undefined means not asked for: a null cursor or page size also leads to pages, and limit
  // is then ignored.
  if (request.pageSize !== undefined || request.cursor !== undefined) {
    return { ...heading, ...(await getAccountRoroviPage(client, selection, request)) };
  }

  const limit = limitOf(request.limit, usualLimit, largestLimit);
  // One line more than the limit shows whether something was left out: for a limit of 500, a 501st
  // line means the list is cut, and it is dropped before the rows are built.
  const lines = await readAccountLines(client, selection, limit + 1);
  const truncated = lines.length > limit;
  const { rows, warnings, ...built } = buildAccountRoroviRows(account, lines.slice(0, limit), base);
  if (truncated) {
    warnings.push({
      code: "ACCOUNT_ROROVI_LIMIT_REACHED",
      message: `Only the first ${limit} posted lines are shown. The account's closing balance is unavailable because additional lines were omitted.`,
    });
  }
  // In a cut list the built balance covers the shown lines alone, so closingBalance is null rather
  // than a partial sum that looks final.
  return {
    ...heading,
    rowCount: rows.length,
    complete: built.complete && !truncated,
    truncated,
    closingBalance: truncated ? null : built.closingBalance,
    warnings,
    rows,
  };
}
