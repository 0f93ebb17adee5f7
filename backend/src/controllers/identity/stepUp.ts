// Asks for a fresh proof of the account before an action that a borrowed screen or a stolen session must not do.
import type { Request, Response } from "express";
import { isRecord } from "../../../../lib/isRecord.js";
import { errorMessage, field, isErrorStatus } from "../../errors.js";
import { textOf } from "../../requestInput.js";
import {
  recentlyAuthenticated,
  tenantKey,
  usableSession,
} from "../../services/identity/enrollmentAuthorization.service.js";
import {
  clearLoginFailures,
  getThrottleState,
  recordLoginFailure,
  retryAfterSeconds,
} from "../../services/identity/loginThrottle.service.js";
import { isPasswordWorkFailure } from "../../services/identity/passwordWork.js";
import { recordSessionAuthentication } from "../../services/identity/sessionList.service.js";
import { confirmStepUpAuth } from "../../services/identity/stepUpProof.service.js";
import { recordEvent } from "../audited.js";

export const STEP_UP_MAX_FAILURES = 5;

/**
 * True when the person has just proved the account. False when the request is answered already: the caller returns at once
 * and writes nothing. Each action has its own budget of wrong proofs.
 */
export async function requireStepUp(
  request: Request,
  response: Response,
  targetAction: string,
  credentials: unknown = request.body,
): Promise<boolean> {
  const isProved = await requireProof(request, response, {
    targetAction,
    key: JSON.stringify([tenantKey(request), request.authUserId ?? "unknown", targetAction || "step-up"]),
    area: "security",
    proof: proofIn(credentials),
    missing: "Current account password or a passkey is required for this action.",
  });
  if (isProved) await noteFreshProof(request);
  return isProved;
}

/** The same before what the administration console can destroy or give away. There, only the password counts. */
export function requireCurrentAccountPassword(
  request: Request,
  response: Response,
  targetAction: string,
): Promise<boolean> {
  return requireProof(request, response, {
    targetAction,
    key: `${request.authUserId ?? "unknown"}:${targetAction}`,
    area: "admin",
    proof: { reauthPassword: proofIn(request.body).reauthPassword },
    missing: "Current account password is required for this action.",
  });
}

/** In front of adding a way to sign in. A sign-in of the last minutes is proof enough. */
export async function requireEnrollmentAuth(
  request: Request,
  response: Response,
  targetAction: string,
): Promise<boolean> {
  if (!usableSession(request)) {
    const message = "Unlock and verify your current account session before changing security settings.";
    response.status(401).json({ message });
    return false;
  }
  if (recentlyAuthenticated(request)) return true;
  const { reauthPassword, webauthnAssertion } = proofIn(request.body);
  if (reauthPassword || webauthnAssertion) return requireStepUp(request, response, targetAction);
  const message =
    "Verify your password or existing passkey, or sign in again through your identity provider, before changing security settings.";
  response.status(401).json({ code: "STEP_UP_REQUIRED", message });
  return false;
}

export function sendStepUpThrottle(response: Response, waitMilliseconds: number | undefined): void {
  response
    .status(429)
    .set("Retry-After", retryAfterSeconds(waitMilliseconds))
    .json({ error: "Too many verification attempts. Try again later.", code: "step_up_rate_limited" });
}

/** Says nothing about the password: the threads that check it are busy. */
export function sendPasswordWorkFailure(response: Response, error: unknown, message: string): void {
  const status = field(error, "status");
  response
    .status(isErrorStatus(status) ? status : 503)
    .set("Retry-After", "1")
    .json({ error: "Service unavailable", code: field(error, "code"), message });
}

export function auditStepUpFailure(request: Request, targetAction: string, reason: string, area = "security"): void {
  recordEvent(request, { action: "stepUpAuthFailed", area, success: false, details: { targetAction, reason } });
}

/** A wrong proof, and no failure of the server: only that counts against the person. */
export function isRefusal(error: unknown): boolean {
  const status = field(error, "status");
  return isErrorStatus(status) && status < 500;
}

/** For some minutes now, ways to sign in may be added without another proof. */
export async function noteFreshProof({ authUserId = 0, authSession }: Request): Promise<void> {
  await recordSessionAuthentication(authUserId, authSession?.sessionId).catch(() => false);
}

type Gate = {
  targetAction: string;
  /** What the wrong proofs are counted by. */
  key: string;
  /** Where the audit trail files a refusal. */
  area: string;
  proof: { reauthPassword: string; webauthnAssertion?: unknown };
  missing: string;
};

async function requireProof(request: Request, response: Response, gate: Gate): Promise<boolean> {
  const { targetAction, key, area, missing } = gate;
  const { reauthPassword, webauthnAssertion } = gate.proof;
  const bucket = await getThrottleState("stepup", key, STEP_UP_MAX_FAILURES);
  if (bucket.blocked) {
    auditStepUpFailure(request, targetAction, "stepUpRateLimited", area);
    sendStepUpThrottle(response, bucket.retryAfterMs);
    return false;
  }
  if (!reauthPassword && !webauthnAssertion) {
    auditStepUpFailure(request, targetAction, "missingCurrentAccountPassword", area);
    response.status(401).json({ error: "Unauthorized", message: missing });
    return false;
  }

  try {
    await confirmStepUpAuth({ userId: request.authUserId, currentPassword: reauthPassword, webauthnAssertion });
  } catch (error) {
    if (isPasswordWorkFailure(error)) {
      sendPasswordWorkFailure(response, error, "Account verification is busy. Try again shortly.");
      return false;
    }
    if (!isRefusal(error)) throw error;
    await recordLoginFailure("stepup", key, STEP_UP_MAX_FAILURES);
    const { blocked, retryAfterMs } = await getThrottleState("stepup", key, STEP_UP_MAX_FAILURES);
    auditStepUpFailure(request, targetAction, "invalidCurrentAccountPassword", area);
    if (blocked) sendStepUpThrottle(response, retryAfterMs);
    else {
      const message = errorMessage(error) || "Current account password is incorrect.";
      response.status(401).json({ error: "Unauthorized", message });
    }
    return false;
  }
  await clearLoginFailures("stepup", key);
  return true;
}

function proofIn(credentials: unknown) {
  const { reauthPassword, webauthnAssertion } = isRecord(credentials) ? credentials : {};
  return { reauthPassword: textOf(reauthPassword), webauthnAssertion };
}
