// Registers the first owner, as the person at this machine has been invited to do, and signs them in.
import { translate } from "../../i18n/useTranslate.js";
import { unlockAppSession } from "../../lib/appLock/appLock.js";
import { storeSignedInUser } from "../../lib/session.js";
import { setupOwnerEmail } from "../../lib/setupToken.js";
import { postAuth } from "./authRequest.js";
import { rememberEmail, type SignedInAnswer } from "./signIn.js";
import { meetsPasswordRule } from "./signupValidation.js";

/**
 * Checks the first owner's details, registers them at the server and leaves that person signed in
 * on this device. The order matters: the user is stored before the app lock is opened for a new
 * session.
 */
export type NewOwner = { name: string; email: string; password: string };

export function startingOwner(): NewOwner {
  return { name: "", email: setupOwnerEmail(), password: "" };
}

export async function registerOwner({ name, email, password }: NewOwner): Promise<void> {
  if (!name.trim()) throw new Error(translate("Enter your name."));
  if (!meetsPasswordRule(password)) throw new Error(translate("Choose a stronger password."));
  const body = { name: name.trim(), email: email.trim(), password };
  // Takes the flag out of the answer, so that only the user's own fields are stored.
  const { needsCompanyOwner: _, ...user } = await postAuth<SignedInAnswer>("/setup/register-owner", body);
  await storeSignedInUser(user);
  void unlockAppSession({ newSession: true });
  // An answer without an email clears the remembered one.
  rememberEmail(user.email ?? null);
}
