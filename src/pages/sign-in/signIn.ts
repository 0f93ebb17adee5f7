// What every way of signing in ends with: the person is known, the lock is open, and the next page is decided.
import type { NavigateFunction } from "react-router";
import { translate } from "../../i18n/useTranslate.js";
import { unlockAppSession } from "../../lib/appLock/appLock.js";
import { readStored, writeStored } from "../../lib/browserStorage.js";
import { safeReturnPath } from "../../lib/linkAddress.js";
import { type SignedInPayload, storeSignedInUser } from "../../lib/session.js";
import { showToast } from "../../lib/toasts.js";

export type SignedInAnswer = SignedInPayload & { needsCompanyOwner?: boolean };
/** The password was right, and the account asks for a code as well. */
export type SecondFactorQuestion = { mfaRequired?: boolean; challengeToken?: string };

const rememberedEmailKey = "kelo.login.rememberedEmail";
const returnPathKey = "kelo.sso.returnPath";
/** Coming back to one of these after signing in would lead in a circle. */
const pagesBeforeSigningIn = [
  "/login",
  "/forgot-password",
  "/reset-password",
  "/verify-email",
  "/verify-email/pending",
  "/sso/callback",
];

export function readReturnPath(candidate: string | null): string {
  return safeReturnPath(candidate, "/", { blockedPathnames: pagesBeforeSigningIn });
}

export async function finishSignIn(
  { needsCompanyOwner, ...user }: SignedInAnswer,
  { returnPath, navigate }: { returnPath: string; navigate: NavigateFunction },
): Promise<void> {
  await storeSignedInUser(user);
  void unlockAppSession({ newSession: true });
  if (user.passwordChangeRequired) {
    const next = returnPath === "/" ? "" : `?next=${encodeURIComponent(returnPath)}`;
    navigate(`/login${next}`, { replace: true });
    return;
  }
  showToast({ title: translate("Welcome"), message: user.name, tone: "success" });
  navigate(needsCompanyOwner ? "/setup/first-run" : returnPath, { replace: true });
}

export function readRememberedEmail(): string {
  return (readStored(rememberedEmailKey) ?? "").slice(0, 254);
}

/** Null forgets it. */
export function rememberEmail(email: string | null): void {
  writeStored(rememberedEmailKey, email);
}

/** Kept while the browser is away at the company's own sign-in, and used once. */
export function keepReturnPath(path: string): void {
  writeStored(returnPathKey, path, "session");
}

export function takeReturnPath(): string {
  const path = readStored(returnPathKey, "session");
  writeStored(returnPathKey, null, "session");
  return readReturnPath(path);
}
