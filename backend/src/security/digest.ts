// What is kept of a text that others must not read, or that must not change: its digest. And how secrets are compared.
import { createHash, timingSafeEqual } from "node:crypto";

export function sha256Hex(content: string | Buffer): string {
  return createHash("sha256").update(content).digest("hex");
}

/** Compares secrets without telling by the time taken how much of them agrees. */
export function equalInConstantTime(a: string, b: string): boolean {
  const [left, right] = [Buffer.from(a), Buffer.from(b)];
  return left.length === right.length && timingSafeEqual(left, right);
}
