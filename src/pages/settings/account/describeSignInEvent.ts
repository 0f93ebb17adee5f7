// What happened to an account, in one line.
import { isRecord } from "../../../../lib/isRecord.js";
import { textsToTranslate, translate } from "../../../i18n/useTranslate.js";

/**
 * Turns one recorded account event into a single translated sentence. The describing function
 * reads the address and the numbers out of the untyped details, tries the sign-in actions first,
 * and then looks the action up in the table of the account's other steps. That table counts only
 * for events of the "security" area. What neither of them knows comes out as the raw area and
 * action, so a new kind of event still gets a readable trace.
 */
export type SignInEvent = {
  id: number | string;
  at: string;
  area: string | null;
  action: string | null;
  details: unknown;
};

/**
 * The keys must equal the action names in the events. The texts are translated only at the lookup
 * below, not when this table is built.
 */
const ownSteps: Readonly<Record<string, string>> = textsToTranslate({
  logout: "Signed out.",
  changePassword: "Password changed.",
  passwordReset: "Password reset by a link.",
  stepUpAuthFailed: "Wrong password at a confirmation.",
  mfaRecoveryCodesRegenerated: "New recovery codes made.",
  webauthnCredentialRegistered: "Passkey added.",
  webauthnCredentialRemoved: "Passkey removed.",
  emailVerified: "E-mail address verified.",
  emailAddressRemoved: "E-mail address removed.",
  emailVerificationRequested: "Verification of an e-mail address requested.",
  revokeSession: "Signed out another device.",
  logoutOtherSessions: "Signed out all other devices.",
  deviceTrusted: "Device trusted.",
  deviceTrustRemoved: "Trust in a device removed.",
  updateOwnProfile: "Profile changed.",
  exportAuthorized: "Download confirmed.",
  loginMfaChallengeIssued: "Asked for the second factor.",
  createUser: "User added.",
  updateUser: "User changed.",
  deleteUser: "User deleted.",
});

export function describeSignInEvent({ area, action, details }: Omit<SignInEvent, "id" | "at">): string {
  // Details that are no record count as an empty one, so the three values are undefined and take
  // the defaults below.
  const { email, retryAfterMs, remainingIdentityAttempts } = isRecord(details) ? details : {};
  const who = email ? String(email) : translate("this account");
  // Rounded up: 61,000 ms gives 2 minutes and 1 ms gives 1. Missing gives 0, which picks the
  // wording without a time.
  const minutes = Math.ceil(Number(retryAfterMs ?? 0) / 60_000);
  const attempts = Number(remainingIdentityAttempts ?? 0);
  if (action === "login") return translate("Successful sign-in for {email}.", { email: who });
  if (action === "loginFailed") {
    return attempts > 0
      ? translate("Failed sign-in for {email} ({count} identity attempts remaining).", { email: who, count: attempts })
      : translate("Failed sign-in for {email}.", { email: who });
  }
  if (action === "loginTemporarilyBlocked" || action === "loginRateLimited") {
    const isBlocked = action === "loginTemporarilyBlocked";
    if (minutes > 0) {
      const values = { email: who, count: minutes };
      return isBlocked
        ? translate("Sign-in temporarily blocked for {email} for about {count} minutes.", values)
        : translate("Sign-in rate-limited for {email} for about {count} minutes.", values);
    }
    return isBlocked
      ? translate("Sign-in temporarily blocked for {email}.", { email: who })
      : translate("Sign-in rate-limited for {email}.", { email: who });
  }
  // The actions above were answered whatever their area. From here an unlisted action, or one of
  // another area, falls through: a null area with "export" gives "event/export".
  const step = area === "security" && ownSteps[action ?? ""];
  return step ? translate(step) : `${area || "event"}/${action || "unknown"}`;
}
