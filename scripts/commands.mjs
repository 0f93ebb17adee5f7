// @ts-check
// Runs a program to its end and keeps what it printed, so that a failure can be explained.
import { spawn } from "node:child_process";
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";
import { root } from "./checkout.mjs";

/** @type {Set<import("node:child_process").ChildProcess>} */
const running = new Set();
// A program left behind would go on writing into folders that the next start cleans up.
process.on("exit", () => {
  for (const child of running) child.kill("SIGKILL");
});

/**
 * @param {string} command
 * @param {string[]} commandArguments
 * @param {{ cwd?: string, env?: NodeJS.ProcessEnv, onText?: (text: string) => void }} [options]
 * @returns {Promise<{ ok: boolean, output: string }>}
 */
export function run(command, commandArguments, { cwd = root, env = process.env, onText } = {}) {
  return new Promise((resolve, reject) => {
    const child = spawn(command, commandArguments, { cwd, env, stdio: ["ignore", "pipe", "pipe"] });
    running.add(child);
    let output = "";
    for (const stream of [child.stdout, child.stderr]) {
      stream.setEncoding("utf8").on("data", (text) => {
        output += text;
        onText?.(text);
      });
    }
    child.on("error", (error) => {
      running.delete(child);
      reject(error);
    });
    child.on("close", (code) => {
      running.delete(child);
      resolve({ ok: code === 0, output });
    });
  });
}

/** The last lines of a program's output: where the reason of a failure usually stands. */
export function lastLines(/** @type {string} */ output, count = 15) {
  return output.trimEnd().split("\n").slice(-count).join("\n");
}

/** The first of the programs that the PATH has, with its folder. */
export function onPath(/** @type {string[]} */ ...names) {
  const folders = (process.env.PATH ?? "").split(delimiter).filter(Boolean);
  // Servers stand in the administrator's folders, which a person's PATH often lacks.
  if (process.platform !== "win32") folders.push("/usr/sbin", "/usr/local/sbin", "/usr/local/mysql/bin");
  for (const name of names) {
    for (const folder of folders) {
      const path = join(folder, process.platform === "win32" ? `${name}.exe` : name);
      try {
        accessSync(path, constants.X_OK);
        return path;
      } catch {
        // Not here: the next folder may have it.
      }
    }
  }
  return undefined;
}
