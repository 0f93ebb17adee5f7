// @ts-check
// What a person at the terminal reads when something cannot go on: what is wrong, and the way out.
import { existsSync, statfsSync } from "node:fs";
import { tmpdir } from "node:os";
import { root } from "./checkout.mjs";

/** Shown by its text alone. Every other error is a fault of ours and is shown with its stack. */
export class Problem extends Error {}

/** With less than this, databases and builds stop with a different message each time. */
const nearlyFullBytes = 100 * 1024 * 1024;

/**
 * @param {unknown} error
 * @param {string[]} folders where the work needed room
 */
export function explain(error, folders = [root, tmpdir()]) {
  const full = folders.find((folder) => existsSync(folder) && freeBytes(folder) < nearlyFullBytes);
  if (full) {
    return `The disk that holds ${full} is full. Free some space (a first start needs about 3 GB) and start again: nothing is lost, and it goes on from here.`;
  }
  if (error instanceof Problem) return error.message;
  return error instanceof Error ? (error.stack ?? error.message) : String(error);
}

function freeBytes(/** @type {string} */ folder) {
  const { bavail, bsize } = statfsSync(folder);
  return bavail * bsize;
}
