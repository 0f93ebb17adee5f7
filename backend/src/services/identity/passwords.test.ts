// Stored passwords of every form that ever was: each goes on opening its account, and none that is damaged opens any.
import { createHash } from "node:crypto";
import bcrypt from "bcrypt";
import { afterAll, expect, test } from "vitest";
import { compareSync, hashSync } from "./bcryptPassword.js";
import { decryptOrgSecret, encryptOrgSecret } from "./orgSecretCiphertext.js";
import { getPasswordRequirements } from "./passwordRules.js";
import { hashPasswordAsync, verifyPasswordAsync } from "./passwords.js";
import { closePasswordWorkers } from "./passwordWork.js";

const password = "Correct-Horse-7";
/**
 * Cost 4 is the lowest that bcrypt takes, which keeps the test quick, and it lies below the 12 of
 * new hashes. The result begins with "$2b$04$", which the replacements in the table below rely on.
 */
const cheap = bcrypt.hashSync(password, 4);
/**
 * Written out instead of imported, so that changing the prefix in passwords.ts fails here: hashes
 * already stored with it would no longer be recognised.
 */
const upgrade = "kelo:password-upgrade:";

afterAll(closePasswordWorkers);

// Anything that starts with "$2" goes to the workers, even half a hash; the rest is compared as
// the oldest digest, where an empty text never matches. Cost 31 means 2^31 rounds and must be
// refused without computing them. The marked hash opens the account but asks for no rehash,
// because the person has to choose a new password anyway.
test.each([
  { form: "bcrypt of a lower cost", stored: cheap, ok: true, needsRehash: true },
  { form: "another program's bcrypt", stored: cheap.replace("$2b", "$2y"), ok: true, needsRehash: true },
  { form: "an unknown bcrypt", stored: cheap.replace("$2b", "$2x"), ok: false, needsRehash: false },
  { form: "a cost that takes days", stored: cheap.replace("$04$", "$31$"), ok: false, needsRehash: false },
  { form: "half a hash", stored: cheap.slice(0, 40), ok: false, needsRehash: false },
  {
    form: "the oldest digest",
    stored: createHash("sha256").update(password).digest("hex"),
    ok: true,
    needsRehash: true,
  },
  { form: "one to be replaced", stored: upgrade + cheap, ok: true, needsRehash: false, passwordUpgradeRequired: true },
  { form: "none", stored: null, ok: false, needsRehash: false },
])("$form", async ({ form: _form, stored, ...expected }) =>
  expect(await verifyPasswordAsync(password, stored)).toEqual(expected),
);

test("every byte of a password counts, up to the 72 that can", async () => {
  // Each "é" takes two bytes in UTF-8, so 36 of them fill the 72 bytes exactly.
  const longest = "é".repeat(36);
  const hash = await hashPasswordAsync(longest);
  expect(hash).toMatch(/^\$2b\$12\$/);
  // The second password differs only in its last character, 71 bytes instead of 72: were the end
  // cut off earlier, both would match.
  expect([compareSync(longest, hash), compareSync(`${longest.slice(0, -1)}e`, hash)]).toEqual([true, false]);
  // One byte more makes 73, which is refused before any worker is asked.
  await expect(hashPasswordAsync(`${longest}e`)).rejects.toMatchObject({ status: 422, code: "PASSWORD_TOO_LONG" });
  // Half of a character outside the basic plane, as some keyboards once sent it, is not the replacement character.
  expect(compareSync("Half-\ufffd-character", hashSync("Half-\ud83d-character"))).toBe(false);
});

const day = 24 * 60 * 60 * 1000;
// A user without a date of change counts as expired. The last two rows have no date either, yet a
// marked hash gives "upgrade" and a missing password gives no reason, so both go before the
// expiry.
test.each([
  { user: { passwordChangedAt: new Date(Date.now() - 91 * day) }, reason: "expired" },
  { user: { passwordChangedAt: new Date(Date.now() - 89 * day) }, reason: null },
  { user: {}, reason: "expired" },
  { user: { passwordHash: upgrade + cheap }, reason: "upgrade" },
  { user: { passwordHash: null }, reason: null },
])("with 90 days to live, $user must change for: $reason", ({ user, reason }) => {
  const settings = { passwordPolicy: { expiryDays: 90 } };
  expect(getPasswordRequirements({ passwordHash: cheap, ...user }, settings).passwordChangeReason).toBe(reason);
});

test("a sealed secret opens only as it was sealed", () => {
  const sealed = encryptOrgSecret("hush");
  expect(decryptOrgSecret(sealed)).toBe("hush");
  expect(encryptOrgSecret("hush")).not.toBe(sealed);
  expect(decryptOrgSecret(encryptOrgSecret(""))).toBe("");
  const [version, nonce, tag, text = ""] = sealed.split(".");
  // Picks a letter that differs from the present one, so the text is changed whatever it begins
  // with.
  const changed = `${text[0] === "A" ? "B" : "A"}${text.slice(1)}`;
  for (const other of [
    `v2.${nonce}.${tag}.${text}`,
    `${sealed}=`,
    `${sealed}.${text}`,
    [version, nonce, tag, changed].join("."),
    "x".repeat(200_000),
  ]) {
    // The label is cut to 90 characters, or a failure of the longest entry would print all
    // 200,000.
    expect(() => decryptOrgSecret(other), other.slice(0, 90)).toThrow();
  }
});
