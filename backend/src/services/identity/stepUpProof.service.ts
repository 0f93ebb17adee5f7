// The proof that the signed-in person is still the one at the keyboard: the current password, or a passkey of the account.
import { unauthorized } from "../../errors.js";
import { confirmCurrentUserPassword } from "./currentPassword.service.js";
import { verifyAuthentication } from "./passkeyAssertion.service.js";

export async function confirmStepUpAuth({
  userId,
  currentPassword,
  webauthnAssertion,
}: {
  userId: number | undefined;
  currentPassword?: unknown;
  webauthnAssertion?: unknown;
}): Promise<void> {
  if (!userId) throw unauthorized("Authenticated user is required.");
  if (!webauthnAssertion) return confirmCurrentUserPassword(userId, currentPassword);
  const owner = await verifyAuthentication(webauthnAssertion);
  if (owner.id === userId) return;
  throw unauthorized("This passkey does not belong to your account.", { code: "STEP_UP_PASSKEY_MISMATCH" });
}
