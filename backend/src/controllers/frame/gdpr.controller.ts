// Answers people who ask what the company knows of them, or ask to be forgotten.
import { badRequest } from "../../errors.js";
import { isGiven } from "../../requestInput.js";
import { logEvent } from "../../services/frame/audit.service.js";
import { erasePersonalData, exportPersonalData } from "../../services/frame/gdpr.service.js";
import { getDefaultLegalEntityId } from "../../services/frame/setup.service.js";
import { actorMeta, answer, bodyOf, queryText } from "../_http.js";
import { recordEvent } from "../audited.js";

/**
 * Both handlers work on a person known by a customer number, a vendor number or both, within the
 * default legal entity. Each number passes through recordNumber before the service sees it, so a
 * malformed one ends the request with nothing exported or erased. The audit entry follows the
 * service's success.
 */
export const exportPerson = answer("Export personal data failed", async (request) => {
  const legalEntityId = await getDefaultLegalEntityId();
  const customerId = recordNumber("customerId", queryText(request, "customerId"));
  const vendorId = recordNumber("vendorId", queryText(request, "vendorId"));
  const found = await exportPersonalData({ legalEntityId, customerId, vendorId });
  const details = { legalEntityId, customerId, vendorId };
  recordEvent(request, { area: "admin", action: "gdprExport", success: true, details });
  return found;
});

export const erasePerson = answer("Erase personal data failed", async (request) => {
  const { customerId, vendorId, confirmation } = bodyOf(request);
  // The confirmation goes on as it came; judging it is left to the service, while the two numbers
  // are checked here.
  const erased = await erasePersonalData({
    legalEntityId: await getDefaultLegalEntityId(),
    customerId: recordNumber("customerId", customerId),
    vendorId: recordNumber("vendorId", vendorId),
    confirmation,
  });
  // Kind and id come from the service's result, not from the request.
  const event = { area: "admin", action: "gdprErase", success: true, entityType: erased.kind, entityId: erased.id };
  // Awaited: what cannot be undone must not be answered before it is on record.
  await logEvent({ ...event, details: erased, ...actorMeta(request) });
  return erased;
});

function recordNumber(name: string, value: unknown): number | undefined {
  if (!isGiven(value)) return undefined;
  // Other types become NaN because Number would accept them: true would turn into 1 and [5] into
  // 5.
  const number = typeof value === "string" || typeof value === "number" ? Number(value) : Number.NaN;
  // "12" gives 12, while "1.5", "abc" and 0 are refused.
  if (!Number.isSafeInteger(number) || number < 1) throw badRequest(`${name} must be the number of a record.`);
  return number;
}
