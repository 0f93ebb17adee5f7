// The codes of authenticator apps: six digits that follow from a shared secret and the half minute in which they are shown.
import { createHmac, randomBytes } from "node:crypto";
import { equalInConstantTime } from "../../security/digest.js";

export const TOTP_STEP_SECONDS = 30;
export const TOTP_DIGITS = 6;

const base32Alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZ234567";

export type TotpOptions = { nowMs?: number; window?: number };

export function generateTotpSecret(): string {
  return toBase32(randomBytes(20));
}

export function verifyTotp(secret: string, code: unknown, options?: TotpOptions): boolean {
  return matchingTotpStep(secret, code, options) !== null;
}

/** The half minute to which the code belongs, give or take one, since clocks differ. */
export function matchingTotpStep(
  secret: string,
  code: unknown,
  { nowMs = Date.now(), window = 1 }: TotpOptions = {},
): number | null {
  const entry = normalizeCode(code);
  if (!/^\d{6}$/.test(entry) || !(nowMs >= 0) || !Number.isFinite(nowMs)) return null;
  if (!Number.isInteger(window) || window < 0 || window > 2) return null;
  const current = Math.floor(nowMs / (TOTP_STEP_SECONDS * 1000));
  // The latest first: should two steps share a code, the later one is spent, and with it the earlier.
  for (let step = current + window; step >= Math.max(current - window, 0); step -= 1) {
    if (equalInConstantTime(hotp(secret, step), entry)) return step;
  }
  return null;
}

/** People type codes with blanks, hyphens and in small letters. */
export function normalizeCode(code: unknown): string {
  return String(code ?? "")
    .replace(/[^A-Za-z0-9]/g, "")
    .toUpperCase();
}

export function buildOtpAuthUri({
  issuer,
  accountName,
  secret,
}: {
  issuer: string;
  accountName: string;
  secret: string;
}): string {
  const issuedBy = issuer.trim() || "Kelo Rorovi";
  const label = [issuedBy, accountName.trim() || "user"]
    .map((part) => encodeURIComponent(part.replaceAll(":", " ").trim()))
    .join(":");
  const parameters = [
    `secret=${encodeURIComponent(secret)}`,
    `issuer=${encodeURIComponent(issuedBy)}`,
    "algorithm=SHA1",
    `digits=${TOTP_DIGITS}`,
    `period=${TOTP_STEP_SECONDS}`,
  ];
  return `otpauth://totp/${label}?${parameters.join("&")}`;
}

export function toBase32(bytes: Uint8Array): string {
  const bits = [...bytes].map((byte) => byte.toString(2).padStart(8, "0")).join("");
  return (bits.match(/.{1,5}/g) ?? [])
    .map((group) => base32Alphabet[Number.parseInt(group.padEnd(5, "0"), 2)])
    .join("");
}

function fromBase32(text: string): Buffer {
  const bits = [...text.toUpperCase()]
    .map((letter) => base32Alphabet.indexOf(letter))
    .filter((value) => value >= 0)
    .map((value) => value.toString(2).padStart(5, "0"))
    .join("");
  return Buffer.from((bits.match(/.{8}/g) ?? []).map((byte) => Number.parseInt(byte, 2)));
}

function hotp(secret: string, counter: number): string {
  const message = Buffer.alloc(8);
  message.writeBigUInt64BE(BigInt(counter));
  const digest = createHmac("sha1", fromBase32(secret)).update(message).digest();
  const offset = (digest.at(-1) ?? 0) & 0x0f;
  const code = (digest.readUInt32BE(offset) & 0x7fffffff) % 10 ** TOTP_DIGITS;
  return String(code).padStart(TOTP_DIGITS, "0");
}
