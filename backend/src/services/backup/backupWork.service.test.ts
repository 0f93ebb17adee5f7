// Backups on their own threads: what was sealed opens again unchanged, and nobody learns from a refusal.
import { afterEach, expect, test } from "vitest";
import { toCsv } from "../frame/csvIo.service.js";
import {
  decryptBackupPayload,
  decryptBackupPayloadAsync,
  type EncryptedBackupEnvelope,
  encryptBackupPayload,
  encryptBackupPayloadAsync,
} from "./backupCrypto.service.js";
import {
  closeBackupWorkers,
  prepareExport,
  reserveSnapshot,
  serialize,
  verify,
  withChecksum,
} from "./backupWork.service.js";

/**
 * Runs exports, checksums and serializing on the real worker threads, and compares what comes back
 * with the direct functions or with plain JSON. Refusals are checked on both paths, since the
 * direct call names its reason and the worker does not. The pool and the count of reserved
 * snapshots belong to the service module, so they outlive a single test.
 */
const password = "ج".repeat(512);
const busy = { status: 503, code: "BACKUP_CRYPTO_BUSY", message: "Backup processing is busy. Try again shortly." };
/**
 * The inner `checksum` is content: only the one at the top level is left out of the hash. The date
 * becomes text and `none` disappears when the snapshot is serialized.
 */
const snapshot = { data: { checksum: "of the bank", "10": "ten", "2": new Date("2026-03-21"), none: undefined } };

// Drops the pool, so that the next test's first job starts a new one.
afterEach(closeBackupWorkers);

test("a backup opens again with its own checksum, which notices any change but the order of keys", async () => {
  const { body, checksum } = await prepareExport(snapshot, password);
  const opened = JSON.parse(await decryptBackupPayloadAsync(JSON.parse(body), password));
  expect(opened).toEqual({ ...JSON.parse(JSON.stringify(snapshot)), checksum, checksumAlgo: "sha256" });
  // An old checksum at the top level is not hashed, so the result equals that of the export.
  expect(await withChecksum({ ...snapshot, checksum: "old" })).toMatchObject({ checksum });

  const reordered = { checksum, data: Object.fromEntries(Object.entries(opened.data).reverse()) };
  expect(await verify(reordered)).toMatchObject({ ok: true, matchesEmbedded: true, reason: null });
  opened.data.checksum = "of another bank";
  expect(await verify(opened)).toMatchObject({ ok: false, embeddedChecksum: checksum });
  // A checksum that is not text counts as none, so even the content altered above passes, with
  // `matchesEmbedded` null.
  expect(await verify({ ...opened, checksum: 5 })).toMatchObject({ ok: true, matchesEmbedded: null });
});

/**
 * The first base64 character carries six whole bits, so the text stays canonical and of the same
 * length; only the authentication tag can notice the change.
 */
const flipped = (text: string) => (text.startsWith("A") ? "B" : "A") + text.slice(1);
/**
 * Each function returns the members to lay over a good envelope; the pattern is what the direct
 * call must say.
 */
const changes: [string, (envelope: EncryptedBackupEnvelope) => object, RegExp][] = [
  ["another cost of the key", () => ({ scryptN: 2 ** 20 }), /Unsupported/],
  ["a number as text", () => ({ scryptN: "16384" }), /Unsupported/],
  ["a line break", ({ salt }) => ({ salt: `${salt}\n` }), /backup salt/],
  ["an IV of 16 bytes", ({ salt }) => ({ iv: salt }), /backup IV/],
  ["no content", () => ({ ciphertext: "" }), /backup ciphertext/],
  ["a changed byte", ({ ciphertext }) => ({ ciphertext: flipped(ciphertext) }), /authenticate/],
];

test.each(changes)("a file with %s is refused, and the answer does not say why", async (_name, change, reason) => {
  const envelope = await encryptBackupPayloadAsync('"secret"', password);
  expect(decryptBackupPayload(envelope, password)).toBe('"secret"');
  const changed = { ...envelope, ...change(envelope) };
  expect(() => decryptBackupPayload(changed, password)).toThrow(reason);
  await expect(decryptBackupPayloadAsync(changed, password)).rejects.toMatchObject({
    ...{ status: 400, code: "BACKUP_WORK_FAILED", message: "Backup processing failed." },
  });
});

test("passwords and contents out of bounds seal nothing", () => {
  for (const refused of ["", `${password}x`]) expect(() => encryptBackupPayload("{}", refused)).toThrow(/1024 UTF-8/);
  // One byte above the limit of 18,874,368.
  for (const refused of ["", "x".repeat(18 * 2 ** 20 + 1)]) {
    expect(() => encryptBackupPayload(refused, password)).toThrow(/size limit/);
  }
});

test("two work at a time, and whoever comes third, or when the server stops, is told to come again", async () => {
  // All three are handed to the pool before anything is awaited. It has two threads and no queue,
  // so the third is refused at once.
  const jobs = [1, 2, 3].map(() => prepareExport(snapshot, password));
  await expect(jobs[2]).rejects.toMatchObject(busy);
  await Promise.all(jobs.slice(0, 2));
  // The expectation is attached before the pool closes, so the rejection already has a handler
  // when it comes.
  const running = expect(prepareExport(snapshot, password)).rejects.toMatchObject(busy);
  await closeBackupWorkers();
  await running;

  // Only the first of two places is given back, and twice. The count goes from 2 to 1 and stays
  // there; `again` makes it 2, so the next call throws.
  const [release] = [reserveSnapshot(), reserveSnapshot()];
  release?.();
  release?.();
  const again = reserveSnapshot();
  expect(reserveSnapshot).toThrow(busy.message);
  again();
});

test("a large file is written as a small one is, and a whole company fits into a thread", async () => {
  const rows = [{ name: "=SUM(A1)", day: new Date("2026-03-21"), amount: -5, none: null }];
  const columns = ["amount", "name", "none"];
  expect(await serialize(rows, "csv", columns)).toBe(toCsv(rows, { columns }));
  expect(await serialize(rows, "json")).toBe(JSON.stringify(rows, null, 2));

  const line = { id: 1_234_567, accountId: 1234, debit: "1234.56", credit: "0.00", memo: "Rent", currencyId: null };
  // A line takes 97 bytes as JSON and a comma, so 400,000 make about 39.2 million, just under the
  // input limit of 41,943,040.
  const largest = { data: { lines: Array.from({ length: 400_000 }, () => line) } };
  expect(await verify(largest)).toMatchObject({ ok: true });
});
