// Proves with a passkey that the person at the keyboard is the signed-in one.
import { translate } from "../i18n/useTranslate.js";
import { parseAuthResponse } from "./apiErrors.js";
import { apiFetch } from "./apiRequest.js";
import { readStoredProfile } from "./session.js";

/** What the step-up routes accept in place of a password. A cancelled ceremony throws "NotAllowedError". */
export async function requestPasskeyAssertion(): Promise<{ webauthnAssertion: unknown }> {
  const answer = await apiFetch("/auth/webauthn/login/options", {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({ email: readStoredProfile()?.email }),
  });
  const { startAuthentication } = await import("@simplewebauthn/browser");
  type Ceremony = Parameters<typeof startAuthentication>[0]["optionsJSON"];
  const { data } = await parseAuthResponse<{ options: Ceremony }>(
    answer,
    translate("Could not start passkey verification."),
  );
  return { webauthnAssertion: await startAuthentication({ optionsJSON: data.options }) };
}
