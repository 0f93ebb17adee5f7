// Who may register the first owner: the desktop program on this machine, or an operator here who holds a short-lived token.
// Never anybody from elsewhere, and in the hosted service nobody at all.
import type { Request, RequestHandler, Response } from "express";
import { isRecord } from "../../../lib/isRecord.js";
import { isDesktopRuntime } from "../runtimeKind.js";
import { equalInConstantTime, sha256Hex } from "./digest.js";

const longestValidityMilliseconds = 15 * 60 * 1000;

/** By the connection itself: what a header says of the client's address, the client may have written. */
export function loopback(request: Request): boolean {
  return ["127.0.0.1", "::1", "::ffff:127.0.0.1"].includes(request.socket.remoteAddress ?? "");
}

export function authorizedSetup(request: Request): boolean {
  if (!loopback(request) || process.env.BASE_TENANT_DOMAIN || request.tenant) return false;
  const token = request.get("x-kelo-setup-token") ?? "";
  if (!token || token.length > 512) return false;
  const { KELO_DESKTOP_SETUP_TOKEN: desktopToken } = process.env;
  if (isDesktopRuntime()) return Boolean(desktopToken) && equalInConstantTime(token, String(desktopToken));

  const {
    KELO_OWNER_SETUP_TOKEN_HASH: tokenHash = "",
    KELO_OWNER_SETUP_EXPIRES_AT: expiresAt = "",
    KELO_OWNER_SETUP_EMAIL: email,
  } = process.env;
  const validFor = Date.parse(expiresAt) - Date.now();
  const isInForce = validFor > 0 && validFor <= longestValidityMilliseconds && /^[0-9a-f]{64}$/.test(tokenHash);
  return isInForce && Boolean(email) && equalInConstantTime(sha256Hex(token), tokenHash);
}

export const requireOwnerSetup: RequestHandler = (request, response, next) => {
  if (!authorizedSetup(request)) {
    return refuse(response, "Owner setup requires a local provisioning authorization.");
  }
  const email = isRecord(request.body) ? request.body.email : undefined;
  if (!isDesktopRuntime() && addressOf(email) !== addressOf(process.env.KELO_OWNER_SETUP_EMAIL)) {
    return refuse(response, "Owner identity does not match the provisioning authorization.");
  }
  next();
};

function refuse(response: Response, message: string): void {
  response.status(403).json({ code: "OWNER_SETUP_FORBIDDEN", message });
}

function addressOf(value: unknown): string {
  return String(value ?? "")
    .trim()
    .toLowerCase();
}
