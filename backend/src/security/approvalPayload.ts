// Binds an approval to exactly what was approved, so that nobody can carry out something else with it.
import { createHmac } from "node:crypto";
import { stableStringify } from "../../../lib/canonicalJson.js";
import { approvalPayloadLabel } from "../constants/permanentLabels.js";
import { badRequest } from "../errors.js";
import { authSecret } from "./authSecret.js";
import { equalInConstantTime, sha256Hex } from "./digest.js";
import { keyFromSecret } from "./sealedText.js";

/** Version 1 stands on older approvals: whoever can write to the table could compute it. */
export function payloadHash(
  payload: unknown,
  { version = 1, id, organizationId }: { version?: number; id?: string; organizationId?: number } = {},
): string {
  const plain = JSON.parse(JSON.stringify(payload ?? {}));
  if (version === 1) return sha256Hex(stableStringify(plain));
  if (version !== 2 || !id || !organizationId) throw badRequest("Invalid approval hash context");
  return createHmac("sha256", keyFromSecret(authSecret("to authenticate approvals"), approvalPayloadLabel))
    .update(stableStringify({ id: String(id), organizationId: Number(organizationId), payload: plain }))
    .digest("hex");
}

export function matches(left: unknown, right: unknown): boolean {
  const isHash = (value: unknown): value is string => typeof value === "string" && /^[0-9a-f]{64}$/.test(value);
  return isHash(left) && isHash(right) && equalInConstantTime(left, right);
}
