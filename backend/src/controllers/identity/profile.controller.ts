// The signed-in person's own profile.
import * as globalIdentity from "../../services/federation/globalIdentity.service.js";
import { logEvent } from "../../services/frame/audit.service.js";
import { updateProfile, validateProfilePatch } from "../../services/identity/accountProfile.service.js";
import { actorMeta, answer } from "../_http.js";
import { userIdOf } from "./session.controller.js";

/**
 * Checks the patch, writes it to the global identity and then to the local user, and logs the
 * change before answering. The two writes are separate calls: if the first throws, the second
 * doesn't run.
 */
export const patchMyProfile = answer(
  "Could not update your profile",
  async (request) => {
    const patch = validateProfilePatch(request.body);
    const userId = userIdOf(request);
    // The identity first: its values are the ones on show.
    await globalIdentity.updateProfile(userId, patch);
    const user = await updateProfile(userId, patch);
    // Names without values: a patch of { name: "A" } is logged as ["name"].
    const details = { userId, fields: Object.keys(patch) };
    await logEvent({ action: "updateOwnProfile", area: "security", details, ...actorMeta(request) });
    return { user };
  },
  { defaultStatus: 400 },
);
