// Data files that several processes change: one of them at a time, and readers never see half a file.
import { randomUUID } from "node:crypto";
import { readFileSync } from "node:fs";
import { link, mkdir, open, readFile, rename, rm, stat, utimes, writeFile } from "node:fs/promises";
import { dirname } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { field, serviceUnavailable } from "../errors.js";

const retryMilliseconds = 25;
const refreshMilliseconds = 10_000;
/** A holder that was silent for so long has died. */
const staleMilliseconds = 60_000;

const busy = () => serviceUnavailable("Stored data is busy. Try again shortly.", { code: "STORE_BUSY" });

/**
 * Does the work while no other process holds the file's lock. The work calls `assertOwned` before it changes the file:
 * a process that slept for a minute has lost the lock without noticing.
 */
export async function withFileLock<Result>(
  filePath: string,
  work: (assertOwned: () => void) => Promise<Result> | Result,
  { timeoutMs = 10_000 }: { timeoutMs?: number } = {},
): Promise<Result> {
  await mkdir(dirname(filePath), { recursive: true, mode: 0o700 });
  const lockPath = `${filePath}.lock`;
  const token = await takeLock(lockPath, Math.ceil(timeoutMs / retryMilliseconds));

  let lost = false;
  const assertOwned = () => {
    lost ||= !holds(lockPath, token);
    if (lost) throw busy();
  };
  const refresh = setInterval(() => {
    lost ||= !holds(lockPath, token);
    const now = new Date();
    if (!lost)
      utimes(lockPath, now, now).catch(() => {
        lost = true;
      });
  }, refreshMilliseconds).unref();

  try {
    const result = await work(assertOwned);
    assertOwned();
    return result;
  } finally {
    clearInterval(refresh);
    if (!lost && holds(lockPath, token)) await rm(lockPath, { force: true });
  }
}

export async function readJson<Value>(filePath: string, fallback: () => Value): Promise<Value> {
  let text: string;
  try {
    text = await readFile(filePath, "utf8");
  } catch (error) {
    if (field(error, "code") === "ENOENT") return fallback();
    throw error;
  }
  return JSON.parse(text);
}

export function writeJsonAtomic(filePath: string, value: unknown, assertOwned?: () => void): Promise<void> {
  return replaceFile(filePath, JSON.stringify(value), assertOwned);
}

/** Readers see the old file or the new one, also after a loss of power. */
export async function replaceFile(filePath: string, text: string, assertOwned: () => void = () => {}): Promise<void> {
  const temporaryPath = `${filePath}.${randomUUID()}.tmp`;
  try {
    await writeThrough(temporaryPath, text);
    assertOwned();
    await rename(temporaryPath, filePath);
    if (process.platform !== "win32") await flushFolder(dirname(filePath));
  } finally {
    await rm(temporaryPath, { force: true });
  }
}

/** Writes its own token into the lock file, by which it later knows the lock for its own. */
async function takeLock(lockPath: string, retries: number): Promise<string> {
  const token = randomUUID();
  for (let tries = 0; ; tries += 1) {
    try {
      await writeFile(lockPath, token, { flag: "wx", mode: 0o600 });
      return token;
    } catch (error) {
      if (field(error, "code") !== "EEXIST") throw error;
    }
    await removeStaleLock(lockPath);
    if (tries >= retries) throw busy();
    await wait(retryMilliseconds);
  }
}

async function removeStaleLock(lockPath: string): Promise<void> {
  if (!(await isStale(lockPath))) return;
  const aside = `${lockPath}.${randomUUID()}`;
  try {
    await rename(lockPath, aside);
    // Another process was quicker, and this is its new lock: it goes back to its place.
    if (!(await isStale(aside))) await link(aside, lockPath);
  } catch (error) {
    if (!["ENOENT", "EEXIST"].includes(String(field(error, "code")))) throw error;
  } finally {
    await rm(aside, { force: true });
  }
}

async function isStale(lockPath: string): Promise<boolean> {
  const lock = await stat(lockPath).catch(() => null);
  return lock !== null && Date.now() - lock.mtimeMs > staleMilliseconds;
}

function holds(lockPath: string, token: string): boolean {
  try {
    return readFileSync(lockPath, "utf8") === token;
  } catch {
    return false;
  }
}

async function writeThrough(path: string, text: string): Promise<void> {
  const file = await open(path, "wx", 0o600);
  try {
    await file.writeFile(text);
    await file.sync();
  } finally {
    await file.close();
  }
}

/** A renamed file survives a loss of power only once its folder lies on the disk. */
async function flushFolder(path: string): Promise<void> {
  const folder = await open(path, "r");
  try {
    await folder.sync();
  } finally {
    await folder.close();
  }
}
