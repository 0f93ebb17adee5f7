// The signed-in person's own details: which of them can be changed, and how they are saved.
import type { FormField } from "../../../design-system/FormFields.js";
import { textToTranslate } from "../../../i18n/useTranslate.js";
import { getJson, sendJson } from "../../../lib/apiRequest.js";
import { updateStoredUser } from "../../../lib/session.js";
import type { SettingsSource } from "../useSettingsForm.js";

/**
 * Loads the signed-in person's details, saves the changed ones, and copies the result into the
 * user stored for the session. The stored copy is updated only after the server has answered, so a
 * failed save leaves it as it was.
 */
type Person = { name: string; phoneNumber: string | null; avatarDataUrl: string | null };

const fields: readonly FormField[] = [
  { key: "name", label: textToTranslate("Full name"), required: true, maxLength: 160, autoComplete: "name" },
  { key: "phoneNumber", label: textToTranslate("Phone number"), type: "tel", maxLength: 32, autoComplete: "tel" },
  {
    key: "avatarDataUrl",
    label: textToTranslate("Profile picture"),
    type: "picture",
    // What the sign-in routes take in one request.
    picture: { side: 256, characters: 60_000, square: true },
  },
];

export const person: SettingsSource<Person> = {
  name: "person",
  fields,
  savedText: textToTranslate("Profile saved."),
  load: () => getJson<Person>("/auth/me"),
  save: async (changes, saved) => {
    // Emptied means removed.
    const given = Object.entries(changes).map(([key, value]) => [key, value === "" ? null : value]);
    // Only changed keys are sent: an emptied phone number goes out as null, while an untouched
    // name is not mentioned at all.
    const { user } = await sendJson<{ user: Person }>("PATCH", "/auth/me/profile", Object.fromEntries(given));
    const { name, phoneNumber, avatarDataUrl } = user;
    // The stored user marks a missing phone number with undefined, where the server uses null.
    updateStoredUser({ name, phoneNumber: phoneNumber ?? undefined, avatarDataUrl });
    // The server's values win over the typed ones; whatever else was loaded is kept from the saved
    // state.
    return { ...saved, name, phoneNumber, avatarDataUrl };
  },
};
