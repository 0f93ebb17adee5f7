// The session token: a short signed text that names the user, the session and the second at which it ends.
import { createHmac } from "node:crypto";
import { isRecord } from "../../../../lib/isRecord.js";
import { internal } from "../../errors.js";
import { equalInConstantTime } from "../../security/digest.js";

export type TokenPayload = { userId: number; exp: number; sessionId: string | null };

/** The longest token that is read from a header or a cookie. */
export const longestToken = 4096;

const sevenDaysInSeconds = 7 * 24 * 60 * 60;

export function createToken(
  userId: number,
  { sessionId, expiresInSeconds }: { sessionId: string; expiresInSeconds?: number },
): string {
  const secret = process.env.AUTH_SECRET;
  if (!secret) throw internal("AUTH_SECRET is required");
  if (secret.length < 32) throw internal("AUTH_SECRET must be at least 32 characters");
  const exp = Math.floor(Date.now() / 1000) + (expiresInSeconds || sevenDaysInSeconds);
  const payload = Buffer.from(JSON.stringify({ userId, exp, sessionId })).toString("base64url");
  return `${payload}.${sign(payload, secret)}`;
}

/** Null for anything but a genuine token that has not ended. Whether its session still lives, the database knows. */
export function verifyTokenPayload(token: unknown): TokenPayload | null {
  const secret = process.env.AUTH_SECRET;
  if (!secret || secret.length < 32 || typeof token !== "string") return null;
  const [payload, signature, ...rest] = token.split(".");
  if (!payload || !signature || rest.length > 0 || !equalInConstantTime(signature, sign(payload, secret))) return null;
  const content = parsePayload(payload);
  const userId = Number(content?.userId);
  if (!content || !userId || typeof content.exp !== "number" || content.exp * 1000 < Date.now()) return null;
  return { userId, exp: content.exp, sessionId: typeof content.sessionId === "string" ? content.sessionId : null };
}

export function verifyToken(token: unknown): number | null {
  return verifyTokenPayload(token)?.userId ?? null;
}

function sign(payload: string, secret: string): string {
  return createHmac("sha256", secret).update(payload).digest("base64url");
}

function parsePayload(payload: string): Record<string, unknown> | null {
  try {
    const content: unknown = JSON.parse(Buffer.from(payload, "base64url").toString("utf8"));
    return isRecord(content) ? content : null;
  } catch {
    return null;
  }
}
