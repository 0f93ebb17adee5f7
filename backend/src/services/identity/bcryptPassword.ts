// bcrypt as this system has always used it. It takes a quarter of a second on purpose, so requests leave it to the workers.
import bcrypt from "bcrypt";
import { internal } from "../../errors.js";

/** The only cost ever written. */
export const PASSWORD_COST = 12;
/** A damaged or imported hash must not start a computation that takes days. */
export const MAX_VERIFICATION_COST = 16;
/** bcrypt sees no more than this of any password. */
export const PASSWORD_MAX_BYTES = 72;

const encodedForm = /^\$2([aby])\$(\d{2})\$[./A-Za-z0-9]{53}$/;

export function hashSync(password: string, rounds: number = PASSWORD_COST): string {
  if (rounds !== PASSWORD_COST) throw internal("Password work factor must remain 12");
  if (isTooLongForBcrypt(password)) throw internal("Password must use at most 72 UTF-8 bytes");
  return bcrypt.hashSync(bytesThatCount(password), bcrypt.genSaltSync(PASSWORD_COST, "b"));
}

/** False for whatever is not a bcrypt hash of a bearable cost. */
export function compareSync(password: string, encodedHash: string): boolean {
  const [, version, cost = 0] = encodedForm.exec(encodedHash) ?? [];
  if (!version || Number(cost) < 4 || Number(cost) > MAX_VERIFICATION_COST) return false;
  // "2y" is another program's name for the same computation.
  return bcrypt.compareSync(bytesThatCount(password), encodedHash.replace(/^\$2y/, "$2b"));
}

export function needsRehash(encodedHash: string): boolean {
  const cost = encodedForm.exec(encodedHash)?.[2];
  return cost !== undefined && Number(cost) < PASSWORD_COST;
}

export function isTooLongForBcrypt(password: string): boolean {
  return Buffer.byteLength(password) > PASSWORD_MAX_BYTES;
}

/**
 * The first 72 bytes, cut inside a character if need be. Half a surrogate pair keeps its own three bytes where the usual
 * encoding would put a replacement: earlier hashes were made so, and must go on opening their accounts.
 */
function bytesThatCount(password: string): Buffer {
  const bytes: number[] = [];
  for (const character of password) {
    const codePoint = character.codePointAt(0) ?? 0;
    if (codePoint >= 0xd800 && codePoint <= 0xdfff) {
      bytes.push(0xe0 | (codePoint >> 12), 0x80 | ((codePoint >> 6) & 0x3f), 0x80 | (codePoint & 0x3f));
    } else bytes.push(...Buffer.from(character));
    if (bytes.length >= PASSWORD_MAX_BYTES) break;
  }
  return Buffer.from(bytes.slice(0, PASSWORD_MAX_BYTES));
}
