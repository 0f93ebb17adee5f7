// The general ledger over HTTP: every handler reads the request, asks one service and answers.
import { booleanOf } from "../../../../lib/booleanOf.js";
import { recordOf } from "../../../../lib/isRecord.js";
import { readText, recordIdOrNull } from "../../requestInput.js";
import { getAccountRorovi } from "../../services/ledger/accountRorovi.service.js";
import { getAging } from "../../services/ledger/aging.service.js";
import { getPendingAutoReversals, triggerAutoReversals } from "../../services/ledger/autoReversal.service.js";
import * as accounts from "../../services/ledger/chartOfAccounts.service.js";
import { assertValid } from "../../services/ledger/contracts.js";
import { getFinanceKpis } from "../../services/ledger/financeKpis.service.js";
import { createJournal, postJournal } from "../../services/ledger/gl.service.js";
import type { JournalInput } from "../../services/ledger/journalInput.js";
import * as register from "../../services/ledger/journalRegister.service.js";
import * as periods from "../../services/ledger/period.service.js";
import * as recurring from "../../services/ledger/recurringTransaction.service.js";
import { getSubledgerReconciliation } from "../../services/ledger/subledgerReconciliation.service.js";
import { getSuspenseBalances } from "../../services/ledger/suspenseBalances.service.js";
import { getTrialBalance } from "../../services/ledger/trialBalance.service.js";
import { answer, idParam, queryText } from "../_http.js";
import { audited } from "../audited.js";
import { reportRangeAndCurrency } from "../reportQuery.js";
import { sendRows } from "../streamedRows.js";

/**
 * Puts the general ledger's reports, periods, accounts, journals, reversals and recurring
 * transactions within reach of HTTP requests. Reads call their service directly, while most
 * changes run inside audited, which takes an action name, a describe function for the trail and a
 * callback that does the work. The describe functions are written to cope with a missing result,
 * so ids known from the route are read beforehand and can be recorded even then. Bodies are
 * narrowed before they reach a service, by ownFields for accounts and recurring transactions and
 * by journalFrom for journals.
 */
const area = "gl";

/**
 * The range and currency arrive already checked: reportRangeAndCurrency refuses a fromDate after
 * toDate and a currency id that is not a positive integer.
 */
export const trialBalance = answer("Load trial balance failed", (request) =>
  getTrialBalance({
    ...reportRangeAndCurrency(request.query),
    book: queryText(request, "book"),
    basis: request.query.basis,
    periodActivity: true,
  }),
);

export const listPeriods = answer("Load periods failed", () => periods.listPeriods());
export const listFiscalYears = answer("Load fiscal years failed", () => periods.listFiscalYears());

export const updatePeriodLock = answer("Update period lock failed", (request) => {
  const periodName = String(request.params.periodName);
  const body = recordOf(request.body);
  // Whatever booleanOf does not turn into true counts as false, so a request without isLocked asks
  // for the period to be unlocked.
  const isLocked = booleanOf(body.isLocked) === true;
  // The || also turns an empty book into undefined. With ?? it would stay an empty string, and the
  // trail's fallback to PRIMARY below would not apply.
  const book = readText(body.book, "book") || undefined;
  return audited(
    request,
    {
      ...{ area, action: "setPeriodLock" },
      describe: (locked) => ({
        details: locked ? { period: periodName, isLocked, book: book ?? "PRIMARY" } : { period: periodName },
      }),
    },
    () => periods.setPeriodLock({ periodName, isLocked, book }),
  );
});

export const listPeriodBookLocks = answer("Load period book locks failed", (request) =>
  periods.listPeriodBookLocks({ periodName: String(request.params.periodName) }),
);

export const chartOfAccounts = answer("Load chart of accounts failed", () => accounts.getChartOfAccounts());
export const postingAccounts = answer("Load accounts failed", () => accounts.getAccounts());

export const createAccount = answer("Create account failed", (request) =>
  audited(
    request,
    {
      ...{ area, action: "createAccount" },
      describe: (created) => ({ details: created && { id: created.id, code: created.code } }),
    },
    () => accounts.createAccount(ownFields(request.body)),
  ),
);

export const updateAccount = answer("Update account failed", (request) => {
  const id = idParam(request);
  // The id from the route is spread after the body's fields, so an id in the body cannot steer the
  // update to another account.
  return audited(request, { area, action: "updateAccount", describe: () => ({ details: { id } }) }, () =>
    accounts.updateAccount({ ...ownFields(request.body), id }),
  );
});

export const accountRorovi = answer("Load account ledger failed", (request) => {
  const { fromDate, toDate, limit, pageSize, cursor } = request.query;
  const book = queryText(request, "book");
  return getAccountRorovi({ accountId: idParam(request), fromDate, toDate, limit, pageSize, cursor, book });
});

export const listJournals = answer("Load journals failed", async ({ query }, response) => {
  const { page, pageSize, search, status, sortKey, sortDir } = query;
  // There are three outcomes: undefined when no journal was asked for, null when the value is not
  // a usable id, and otherwise the id itself. Null must be answered with 400 rather than passed
  // on, since it would no longer say that a filter was wanted.
  const journalId = query.journalId === undefined ? undefined : recordIdOrNull(query.journalId);
  if (journalId === null) {
    response.status(400).json({ error: "Invalid journal id" });
    return;
  }
  // Without register=1 the plain list is served, and search, status, sorting and journalId do not
  // affect it. For example, ?page=2 returns one page, while a request with neither page nor
  // pageSize streams all batches.
  if (query.register !== "1") {
    if (page !== undefined || pageSize !== undefined) return register.getJournals({ page, pageSize });
    return sendRows(response, register.journalBatches());
  }
  const wanted = { page, pageSize, search, status, sortKey, sortDir, journalId };
  if (query.export !== "1") return register.getJournalRegister(wanted);
  // The batches are taken out to be streamed as rows, and whatever else the export returned is
  // handed to sendRows beside them.
  const { batches, ...fields } = await register.exportJournalRegister(wanted);
  return sendRows(response, batches, fields);
});

export const writeJournal = answer("Create journal failed", (request) =>
  audited(
    request,
    {
      ...{ area, action: "createJournal" },
      describe: (entry) =>
        entry
          ? {
              ...{ entityType: "journalEntry", entityId: entry.id },
              details: { id: entry.id, entryNumber: entry.entryNumber, status: entry.status },
            }
          : {},
    },
    async () => {
      // The check sits inside the callback, so a body that fails it is an attempt made under
      // audited, not an error thrown before audited is called.
      assertValid(request.body, "createJournal");
      // The actor is set after the fields from the body and is the signed-in user, or null when
      // the request has none.
      return createJournal({ ...journalFrom(request.body), actorUserId: request.authUserId ?? null });
    },
  ),
);

export const postDraft = answer("Post journal failed", (request) => {
  const id = idParam(request);
  return audited(
    request,
    {
      ...{ area, action: "postJournal" },
      // The journal's id comes from the route, so the trail can name the entry even when posting
      // gives no result. The entry number is known only afterwards.
      describe: (entry) => ({
        ...{ entityType: "journalEntry", entityId: id },
        details: entry ? { id, entryNumber: entry.entryNumber } : { id },
      }),
    },
    () => postJournal({ id, actorUserId: request.authUserId ?? null, logger: request.log }),
  );
});

export const pendingReversals = answer("Load pending auto-reversals failed", ({ query }) =>
  getPendingAutoReversals({ asOf: query.asOf }),
);

/**
 * The day comes from the body here, whereas pendingReversals reads it from the query. The trail
 * keeps the results themselves and their number.
 */
export const runReversals = answer("Trigger auto-reversals failed", (request) =>
  audited(
    request,
    {
      ...{ area, action: "triggerAutoReversals" },
      describe: (results) => ({ details: results && { triggered: results.length, results } }),
    },
    () => triggerAutoReversals({ asOf: recordOf(request.body).asOf, actorUserId: request.authUserId ?? null }),
  ),
);

export const aging = answer("Load aging failed", (request) => getAging({ asOfDate: queryText(request, "asOfDate") }));
export const financeKpis = answer("Load finance KPIs failed", () => getFinanceKpis());
export const subledgerReconciliation = answer("Load subledger reconciliation failed", () =>
  getSubledgerReconciliation(),
);
export const suspenseBalances = answer("Load suspense balances failed", () => getSuspenseBalances());

export const listRecurring = answer("Load recurring transactions failed", () => recurring.listRecurring());

/**
 * createdByUserId is set after the body's fields, so a value sent by the client is replaced by the
 * signed-in user's id.
 */
export const createRecurring = answer("Create recurring transaction failed", (request) =>
  audited(
    request,
    {
      ...{ area, action: "createRecurring" },
      describe: (created) =>
        created
          ? {
              ...{ entityType: "recurringTransaction", entityId: created.id },
              details: { name: created.name, frequency: created.frequency },
            }
          : {},
    },
    () => recurring.createRecurring({ ...ownFields(request.body), createdByUserId: request.authUserId ?? null }),
  ),
);

export const setRecurringStatus = answer("Update recurring status failed", (request) =>
  recurring.setStatus({ id: idParam(request), status: recordOf(request.body).status }),
);

export const deleteRecurring = answer("Delete recurring transaction failed", (request) =>
  recurring.deleteRecurring({ id: idParam(request) }),
);

/**
 * Generates what is due as of the given day. The trail records how many were due beside what was
 * generated, so the two can be compared.
 */
export const runRecurring = answer("Run recurring transactions failed", (request) =>
  audited(
    request,
    {
      ...{ area, action: "runRecurringDue" },
      describe: (run) => ({ details: run && { dueCount: run.dueCount, generated: run.generated } }),
    },
    () => recurring.runDue({ asOf: recordOf(request.body).asOf }),
  ),
);

/** The company is always that of the selected book, whatever the body names. */
function ownFields(body: unknown): Record<string, unknown> {
  // Removes this one key and lets all others through: { legalEntityId: 7, name: "Cash" } becomes {
  // name: "Cash" }. A body that should carry fewer fields needs a list of its own, as in
  // journalFrom.
  const { legalEntityId: _ignored, ...fields } = recordOf(body);
  return fields;
}

function journalFrom(body: unknown): JournalInput {
  // Only the fields named here reach the service, so a new journal field must be added both to
  // this list and to the object returned below.
  const { lines, postingDate, description, postNow, referenceType, referenceId, autoReverseDate, book } =
    recordOf(body);
  // A value for lines that is not an array becomes an empty list, so later code can rely on having
  // an array.
  return {
    ...{ postingDate, description, postNow, referenceType, referenceId, autoReverseDate },
    lines: Array.isArray(lines) ? lines : [],
    book: readText(book, "book"),
  };
}
