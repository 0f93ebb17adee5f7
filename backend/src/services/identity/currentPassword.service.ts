// Asks the signed-in person for the current password once more, before something that a borrowed screen must not do.
import { database } from "../../database.js";
import { type HttpError, unauthorized } from "../../errors.js";
import { isTooLongForBcrypt } from "./bcryptPassword.js";
import { hashPasswordAsync, verifyPasswordAsync } from "./passwords.js";

export async function confirmCurrentUserPassword(userId: unknown, password: unknown): Promise<void> {
  const id = Number(userId);
  if (!(id > 0)) throw refusal("Authenticated user is required.", "AUTH_REQUIRED");
  const typed = String(password ?? "");
  if (!typed) throw refusal("Current account password is required.", "PASSWORD_REQUIRED");
  const user = await database.user.findUnique({
    where: { id },
    select: { id: true, isActive: true, passwordHash: true },
  });
  if (!user?.isActive) throw refusal("Current account is no longer available.", "ACCOUNT_UNAVAILABLE");
  const verification = await verifyPasswordAsync(typed, user.passwordHash);
  if (!verification.ok) throw refusal("Current account password is incorrect.", "PASSWORD_INCORRECT");
  if (!verification.needsRehash || isTooLongForBcrypt(typed)) return;

  const renewed = await database.user.updateMany({
    // A password changed in the meantime must not be overwritten with the old one.
    where: { id, isActive: true, passwordHash: user.passwordHash },
    data: { passwordHash: await hashPasswordAsync(typed) },
  });
  if (renewed.count !== 1) throw refusal("Account credentials changed. Sign in again.", "CREDENTIAL_CHANGED");
}

function refusal(message: string, reason: string): HttpError {
  return unauthorized(message, { code: `STEP_UP_${reason}` });
}
