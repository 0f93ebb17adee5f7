// The server's own files: private to its account, and never half written or written by two at once.
import {
  chmodSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { afterEach, beforeEach, expect, test } from "vitest";
import { readJson, withFileLock, writeJsonAtomic } from "./atomicJsonStore.js";
import { hardenPrivateTree, privateDirectory, privateFile } from "./privateFiles.js";

/**
 * Made anew for every test, so a listing of the folder can be compared with the exact names a test
 * should leave behind.
 */
let folder: string;
let file: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "kelo-files-"));
  file = join(folder, "store.json");
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * The mode from stat also holds the kind of file, so the mask keeps just the permission bits, and
 * 0o700 reads as "700".
 */
const modeOf = (path: string) => (statSync(path).mode & 0o777).toString(8);

test("a tree becomes private, down to its last file", async () => {
  const inner = join(folder, "inner");
  mkdirSync(inner);
  writeFileSync(join(inner, "a"), "");
  // Set by chmod, since a mode given at creation would be narrowed by the umask of whoever runs
  // the tests.
  for (const path of [folder, inner, join(inner, "a")]) chmodSync(path, 0o755);

  await hardenPrivateTree(folder);
  // Must neither fail nor create the folder; the listing at the end would show it.
  await hardenPrivateTree(join(folder, "missing"));

  expect([folder, inner, join(inner, "a")].map(modeOf)).toEqual(["700", "700", "600"]);
  expect(readdirSync(folder)).toEqual(["inner"]);
});

test("a link is refused wherever private data is expected", async () => {
  // The link leads to a real folder, so code that followed it would find nothing amiss.
  const link = join(folder, "link");
  symlinkSync(tmpdir(), link);

  await expect(privateDirectory(link)).rejects.toMatchObject({ status: 500 });
  // Here opening the link already fails in the operating system, so no message of our own is
  // expected.
  await expect(privateFile(link)).rejects.toThrow();
  await expect(hardenPrivateTree(folder)).rejects.toThrow("contains a symbolic link");
});

test("two at once change a file one after the other", async () => {
  await writeJsonAtomic(file, { sum: 0 });
  // Reading, waiting and writing all happen under the lock. Without it several callers would read
  // the same sum during the wait, and their additions would overwrite each other.
  const addOne = () =>
    withFileLock(file, async (assertOwned) => {
      const { sum } = await readJson(file, () => ({ sum: 0 }));
      await wait(2);
      await writeJsonAtomic(file, { sum: sum + 1 }, assertOwned);
    });

  await Promise.all(Array.from({ length: 20 }, addOne));

  expect(await readJson(file, () => null)).toEqual({ sum: 20 });
  // Neither a lock nor a half-written file may remain after the last of the twenty.
  expect(readdirSync(folder)).toEqual(["store.json"]);
});

test("a busy file is given up after the time-out, and one whose holder died is taken over", async () => {
  // The lock is a file beside the store, named after it with ".lock", so writing one by hand plays
  // a holder that never lets go.
  writeFileSync(`${file}.lock`, "another process");
  const take = () => withFileLock(file, () => "done", { timeoutMs: 50 });

  await expect(take()).rejects.toMatchObject({ status: 503, code: "STORE_BUSY", expose: true });
  // utimes counts in seconds, not milliseconds. A lock last touched 61 seconds ago must count as
  // abandoned, though the one just written made the same call time out.
  const aMinuteAgo = Date.now() / 1000 - 61;
  utimesSync(`${file}.lock`, aMinuteAgo, aMinuteAgo);
  expect(await take()).toBe("done");
});

test("who lost the lock meanwhile changes nothing and is told so", async () => {
  await writeJsonAtomic(file, "old");
  const overtaken = withFileLock(file, async (assertOwned) => {
    // Other content in the lock file stands for a takeover while this holder is still at work.
    writeFileSync(`${file}.lock`, "another process");
    // Passing assertOwned is what lets the write notice the loss before it replaces "old".
    await writeJsonAtomic(file, "new", assertOwned);
  });

  await expect(overtaken).rejects.toMatchObject({ code: "STORE_BUSY" });
  expect(await readJson(file, () => null)).toBe("old");
  // The lock now belongs to somebody else, so the loser must leave it in place, and clear away
  // anything it wrote on the side.
  expect(readdirSync(folder).sort()).toEqual(["store.json", "store.json.lock"]);
});

test("a missing file reads as the fallback, a damaged one as a failure", async () => {
  expect(await readJson(file, () => "none")).toBe("none");
  // Cut-off JSON must not read as the fallback, or the next write would replace the damaged data
  // with a fresh start.
  writeFileSync(file, "{");
  await expect(readJson(file, () => "none")).rejects.toThrow();
});
