// @ts-check
// Lets one process at a time do what two would spoil for each other. A lock whose holder has ended counts as free.
import { execFileSync } from "node:child_process";
import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";

/** @typedef {{ pid: number, startedAt: string, note?: string }} Holder */

/**
 * Takes the lock, or tells who holds it. `note` is for those who come later.
 * @returns {{ release: () => void, holder?: undefined } | { holder: Holder, release?: undefined }}
 */
export function takeLock(/** @type {string} */ path, note = "") {
  mkdirSync(dirname(path), { recursive: true });
  const self = { pid: process.pid, startedAt: startOf(process.pid), note };
  for (;;) {
    try {
      writeFileSync(path, JSON.stringify(self), { flag: "wx", mode: 0o600 });
      return { release: () => rmSync(path, { force: true }) };
    } catch (error) {
      if (!(error instanceof Error && "code" in error && error.code === "EEXIST")) throw error;
    }
    const holder = readHolder(path);
    if (holder && isAlive(holder)) return { holder };
    rmSync(path, { force: true });
  }
}

/**
 * Does the work as soon as nobody else holds the lock.
 * @template T
 * @param {string} path
 * @param {() => Promise<T>} work
 */
export async function withLock(path, work) {
  let told = false;
  for (;;) {
    const { release, holder } = takeLock(path);
    if (release) {
      try {
        return await work();
      } finally {
        release();
      }
    }
    if (!told)
      console.log(`Waiting for another start or test run that prepares this checkout (process ${holder.pid}) …`);
    told = true;
    await new Promise((resolve) => setTimeout(resolve, 300));
  }
}

/** @returns {Holder | undefined} */
export function readHolder(/** @type {string} */ path) {
  try {
    return JSON.parse(readFileSync(path, "utf8"));
  } catch {
    return undefined;
  }
}

/** Process numbers are used again, so the time of the start has to fit too. */
export function isAlive(/** @type {Holder} */ { pid, startedAt }) {
  try {
    process.kill(pid, 0);
  } catch (error) {
    if (!(error instanceof Error && "code" in error && error.code === "EPERM")) return false;
  }
  return startOf(pid) === startedAt;
}

function startOf(/** @type {number} */ pid) {
  try {
    if (process.platform === "linux")
      return (
        readFileSync(`/proc/${pid}/stat`, "utf8")
          .replace(/^.*\) /s, "")
          .split(" ")[19] ?? ""
      );
    if (process.platform === "win32") return "";
    return execFileSync("ps", ["-o", "lstart=", "-p", String(pid)], { encoding: "utf8" }).trim();
  } catch {
    return "gone";
  }
}
