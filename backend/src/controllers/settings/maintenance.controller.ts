// The actions by which an administrator tidies up, or fills a demo database.
import * as demo from "../../services/settings/demoData.service.js";
import * as maintenance from "../../services/settings/maintenance.service.js";
import { answer, bodyOf } from "../_http.js";
import { audited } from "../audited.js";
import { requireCurrentAccountPassword } from "../identity/stepUp.js";

const area = "admin";

export const cleanupJunkFiles = answer("Junk file cleanup failed", async (request, response) => {
  const action = "junkFilesCleaned";
  // The check is given the response, so on refusal this handler ends without a result of its own.
  // It stands before `audited`, so neither the cleanup nor its audit entry begins without the
  // password.
  if (!(await requireCurrentAccountPassword(request, response, action))) return;
  // Copies the two numbers by name, so whatever else the cleanup returns stays out of the audit
  // entry. Without a result the details are undefined.
  const describe = (cleaned?: { removedCount: number; freedBytes: number }) => ({
    details: cleaned && { removedCount: cleaned.removedCount, freedBytes: cleaned.freedBytes },
  });
  return audited(request, { area, action, describe }, maintenance.cleanupJunkFiles);
});

export const resyncPartnerNames = answer("Partner name re-sync failed", (request) => {
  const describe = (synced?: { updated: number; skipped: number }) => ({
    details: synced && { updated: synced.updated, skipped: synced.skipped },
  });
  return audited(request, { area, action: "partnerNamesResynced", describe }, maintenance.resyncPartnerNames);
});

export const getDemoStatus = answer("Load demo status failed", () => demo.getDemoStatus());

export const seedDemoData = answer("Seed demo data failed", (request) => {
  // `seeded` is recorded beside the counts because a run can end without an error and still report
  // that it filled nothing.
  const describe = (filled?: { seeded: boolean; counts: object }) => ({
    details: filled && { seeded: filled.seeded, counts: filled.counts },
  });
  // Forcing takes the boolean true itself: "true" or 1 in the body counts as not forced.
  return audited(request, { area, action: "seedDemoData", describe }, () =>
    demo.seedDemoData({ actorUserId: request.authUserId, force: bodyOf(request).force === true }),
  );
});
