// Binds an approval to exactly what was approved, so that nobody can carry out something else with it.
import { createHmac, timingSafeEqual } from "node:crypto";
import { stableStringify } from "../../../lib/canonicalJson.js";
import { approvalPayloadLabel } from "../constants/permanentLabels.js";
import { badRequest, internal } from "../errors.js";
import { keyFromSecret } from "../services/identity/sealedText.js";
import { sha256Hex } from "./digest.js";

/** Version 1 stands on older approvals: whoever can write to the table could compute it. */
export function payloadHash(
  payload: unknown,
  { version = 1, id, organizationId }: { version?: number; id?: string; organizationId?: number } = {},
): string {
  const plain = JSON.parse(JSON.stringify(payload ?? {}));
  if (version === 1) return sha256Hex(stableStringify(plain));
  if (version !== 2 || !id || !organizationId) throw badRequest("Invalid approval hash context");
  const secret = process.env.AUTH_SECRET ?? "";
  if (secret.length < 32) throw internal("AUTH_SECRET is required for approval authentication");
  return createHmac("sha256", keyFromSecret(secret, approvalPayloadLabel))
    .update(stableStringify({ id: String(id), organizationId: Number(organizationId), payload: plain }))
    .digest("hex");
}

export function matches(left: unknown, right: unknown): boolean {
  const isHash = (value: unknown): value is string => typeof value === "string" && /^[0-9a-f]{64}$/.test(value);
  return isHash(left) && isHash(right) && timingSafeEqual(Buffer.from(left), Buffer.from(right));
}
