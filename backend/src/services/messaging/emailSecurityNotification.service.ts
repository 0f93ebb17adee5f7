// Tells people when somebody signs in to their account from a browser that it has not seen before.
import { database } from "../../database.js";
import { sha256Hex } from "../../security/digest.js";
import { describeUserAgent } from "../identity/deviceLabel.js";
import { queueSecurityLetter } from "../identity/securityMail.js";
import type { QueuedEmail } from "./email.service.js";

export type NewDeviceLogin = {
  user: { id: number; organizationId: number; name: string };
  userAgent: string;
  ipAddress?: string | null;
  language?: string;
};

/** One letter for each browser, however often it is used. Nobody can switch it off, a thief least of all. */
export async function queueNewDeviceLogin(login: NewDeviceLogin): Promise<QueuedEmail | { skipped: string }> {
  const { user, userAgent, ipAddress, language } = login;
  if (!userAgent.trim()) return { skipped: "insufficient_context" };
  const recipient = await preferredSecurityAddress(user);
  if (!recipient) return { skipped: "no_verified_security_email" };
  return queueSecurityLetter(user, {
    recipient,
    template: "newDeviceLogin",
    payload: {
      ...{ name: user.name, language },
      device: describeUserAgent(userAgent),
      ipAddress: ipAddress?.slice(0, 64) ?? null,
    },
    idempotencyKey: `new-device:${user.id}:${sha256Hex(userAgent).slice(0, 32)}`,
  });
}

async function preferredSecurityAddress(user: { id: number; organizationId: number }): Promise<string | null> {
  const proven = await database.userEmailAddress.findMany({
    where: {
      userId: user.id,
      organizationId: user.organizationId,
      kind: { in: ["primary", "recovery"] },
      verifiedAt: { not: null },
    },
    // "primary" goes before "recovery".
    orderBy: { kind: "asc" },
  });
  return proven[0]?.email ?? null;
}
