// The signed-in person's own preferences.
import { isRecord } from "../../../../lib/isRecord.js";
import {
  getUserPreferencesForUser,
  patchUserPreferencesForUser,
} from "../../services/settings/userPreferences.service.js";
import { answer } from "../_http.js";

/**
 * Loads and saves preferences for the user id of the session, so a request can't choose whose they
 * are. Both answers wrap the result in a preferences field.
 */
export const getMyPreferences = answer("Load user preferences failed", async (request) => ({
  preferences: await getUserPreferencesForUser(request.authUserId),
}));

export const patchMyPreferences = answer(
  "Save user preferences failed",
  async (request, response) => {
    // Refused here, before the service could take something else for a patch.
    if (!isRecord(request.body)) return response.status(400).json({ error: "JSON object body required" });
    return { preferences: await patchUserPreferencesForUser(request.authUserId, request.body) };
  },
  { defaultStatus: 400 },
);
