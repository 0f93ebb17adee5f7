// Shows the audit trail to those who may read it, and anchors it for them.
import type { Request } from "express";
import { recordOf } from "../../../../lib/isRecord.js";
import { quoteCell } from "../../../../lib/spreadsheetText.js";
import { getActiveClient } from "../../database.js";
import { badRequest } from "../../errors.js";
import { type EventFilters, getEvents } from "../../services/frame/audit.service.js";
import { anchorAuditHead } from "../../services/frame/auditAnchor.service.js";
import { enrichActors } from "../../services/identity/accountProfile.service.js";
import { instantOrNull } from "../../services/ledger/accountingDate.service.js";
import { answer, queryText } from "../_http.js";
import { audited, recordEvent } from "../audited.js";

/**
 * Gives out the audit trail as events or as CSV, and anchors its head. Both ways of reading build
 * their filters with commonFilters, which refuses dates it cannot read; exporting and anchoring
 * leave events of their own. The order of these fields is that of the CSV columns, in the header
 * and in the lines alike.
 */
const exportedFields = [
  ...(["at", "area", "action", "success", "entityType", "entityId", "actorId", "actorName", "ip", "hash"] as const),
];

export const getAuditEvents = answer("Load audit events failed", async (request) => {
  const actorId = queryText(request, "actorId");
  // Only one to ten digits pass. Something like x or -1 is refused here, instead of becoming NaN
  // or a negative id in the filter.
  if (actorId !== undefined && !/^\d{1,10}$/.test(actorId)) throw badRequest("actorId must be the number of a user.");
  const events = await getEvents({
    ...commonFilters(request),
    actorId: actorId === undefined ? null : Number(actorId),
    search: queryText(request, "search"),
  });
  // The trail is worth reading without faces, too.
  return enrichActors(events, getActiveClient(), request.authUserId).catch(() => events);
});

export const exportAuditCsv = answer("Audit export failed", async (request, response) => {
  // This limit replaces the one from commonFilters because it comes after it. Missing, unreadable
  // and 0 all turn into 2000, since NaN and 0 are falsy.
  const events = await getEvents({ ...commonFilters(request), limit: Number(queryText(request, "limit")) || 2000 });
  const lines = events.map((event) => exportedFields.map((name) => csvCell(event[name])).join(","));
  // Recorded after the events were read, so the export does not contain itself.
  recordEvent(request, { area: "admin", action: "auditExport", details: { rows: events.length } });
  // The date in the file name is that of UTC: at 02:00 on 1 April in Kabul it still says 31 March.
  const today = new Date().toISOString().slice(0, 10);
  response.setHeader("Content-Type", "text/csv; charset=utf-8");
  response.setHeader("Content-Disposition", `attachment; filename="audit-log-${today}.csv"`);
  response.send([exportedFields.join(","), ...lines].join("\n"));
});

/**
 * The reference is checked inside the work, so that a refused one is logged as a failed attempt
 * too. After a success the event carries the anchor itself.
 */
export const anchorAudit = answer("Audit anchor failed", (request) =>
  audited(request, { area: "audit", action: "auditAnchored", describe: (anchor) => ({ details: anchor }) }, () =>
    anchorAuditHead({ externalRef: externalRefOf(request) }),
  ),
);

/** As text, so that no value of an event is taken for a number or a formula. */
function csvCell(value: unknown): string {
  return quoteCell(value === null || value === undefined ? "" : String(value));
}

/**
 * Filters that are not given stay undefined, except the limit, which becomes NaN.
 */
function commonFilters(request: Request): EventFilters {
  return {
    limit: Number(queryText(request, "limit")),
    area: queryText(request, "area"),
    action: queryText(request, "action"),
    entityType: queryText(request, "entityType"),
    entityId: queryText(request, "entityId"),
    fromDate: queryInstant(request, "fromDate"),
    toDate: queryInstant(request, "toDate"),
  };
}

/**
 * A missing date means no bound, but an unreadable one is an error, since dropping it would
 * quietly widen the answer. So fromDate=2026-02-30 ends in a 400.
 */
function queryInstant(request: Request, name: string): Date | undefined {
  const text = queryText(request, name);
  if (text === undefined) return undefined;
  const instant = instantOrNull(text);
  if (!instant) throw badRequest(`${name} must be a valid date`);
  return instant;
}

/**
 * Undefined and null both mean that there is no reference. Numbers and objects are refused rather
 * than turned into text, and 255 characters still pass where 256 do not.
 */
function externalRefOf(request: Request): string | null {
  const { externalRef } = recordOf(request.body);
  if (externalRef === undefined || externalRef === null) return null;
  if (typeof externalRef !== "string" || externalRef.length > 255) {
    throw badRequest("The external reference must be a text of at most 255 characters.");
  }
  return externalRef;
}
