// Tells an administrator which rights should not be given to one person together.
import { recordOf } from "../../../../lib/isRecord.js";
import { findSodConflicts } from "../../services/controls/segregationOfDuties.service.js";
import { getSettings } from "../../services/identity/organizationSettings.service.js";
import { answer } from "../_http.js";

export const checkSegregationOfDuties = answer("SoD check failed", async ({ body }) => {
  const { separationOfDutiesWarnings } = await getSettings();
  return { conflicts: separationOfDutiesWarnings ? findSodConflicts(recordOf(body).permissionKeys) : [] };
});
