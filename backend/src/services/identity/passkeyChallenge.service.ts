// The questions that authenticators sign. Each is asked once and answered once, whichever of our processes gets the answer.
import { isRecord } from "../../../../lib/isRecord.js";
import { database } from "../../database.js";
import { ensureSideTable } from "../frame/sideTables.js";

export type ChallengeType = "registration" | "authentication";

const table = "webauthn_challenge";

/** The text exactly as the browser got it, since that is what comes back. It is good for two minutes. */
export async function recordChallenge(challenge: string, type: ChallengeType, userId: number | null): Promise<void> {
  await ensureSideTable(table);
  await database.$executeRaw`
    INSERT INTO webauthn_challenge (challenge, type, user_id, expires_at)
    VALUES (${challenge}, ${type}, ${userId}, UTC_TIMESTAMP(3) + INTERVAL 2 MINUTE)`;
  // Anybody may ask for a challenge, so those of yesterday must not pile up. A failure here concerns nobody.
  await database.$executeRaw`
    DELETE FROM webauthn_challenge WHERE expires_at < UTC_TIMESTAMP(3) - INTERVAL 1 DAY LIMIT 100`.catch(() => 0);
}

/** Null when it was never asked, is answered already or came too late. A sign-in's challenge belongs to no user yet. */
export async function consumeChallenge(
  challenge: string,
  type: ChallengeType,
): Promise<{ userId: number | null } | null> {
  await ensureSideTable(table);
  const claimed = await database.$executeRaw`
    UPDATE webauthn_challenge SET consumed_at = UTC_TIMESTAMP(3)
    WHERE challenge = ${challenge} AND type = ${type}
      AND consumed_at IS NULL AND expires_at > UTC_TIMESTAMP(3)`;
  if (claimed !== 1) return null;
  const [row] = await database.$queryRaw<{ userId: number | null }[]>`
    SELECT user_id AS userId FROM webauthn_challenge WHERE challenge = ${challenge}`;
  return row ?? null;
}

/** The challenge that a browser's answer refers to, as the answer itself tells. */
export function challengeOf(response: unknown): string | null {
  const clientDataJson = isRecord(response) && isRecord(response.response) && response.response.clientDataJSON;
  if (typeof clientDataJson !== "string") return null;
  try {
    const clientData: unknown = JSON.parse(Buffer.from(clientDataJson, "base64url").toString("utf8"));
    return isRecord(clientData) && typeof clientData.challenge === "string" ? clientData.challenge : null;
  } catch {
    return null;
  }
}
