// The settings of the accounts behind automatic postings, over HTTP.
import { recordOf } from "../../../../lib/isRecord.js";
import {
  getGlDefaults as readDefaults,
  updateGlDefaults as writeDefaults,
} from "../../services/ledger/glDefaultsSettings.service.js";
import { answer } from "../_http.js";
import { audited } from "../audited.js";

/**
 * Reads and updates the general ledger's default settings; the read goes straight to its service,
 * while the update runs inside audited, with the request body turned into a record first.
 */
export const getGlDefaults = answer("Load GL defaults failed", () => readDefaults());

export const updateGlDefaults = answer("Update GL defaults failed", (request) =>
  audited(request, { area: "gl", action: "updateGlDefaults" }, () => writeDefaults(recordOf(request.body))),
);
