// @ts-check
// The program's address: whether it answers yet, and showing it to the person at this machine.
import { spawn } from "node:child_process";
import { get } from "node:http";
import { onPath } from "./commands.mjs";

/** Answers true once the API does, and false when it has ended before. */
export async function answersHealthy(/** @type {string} */ address, /** @type {() => boolean} */ hasExited) {
  while (!hasExited()) {
    if (await isHealthy(address)) return true;
    await new Promise((resolve) => setTimeout(resolve, 25));
  }
  return false;
}

/** Each question has a connection and a time limit of its own: one that gets lost must not keep the start waiting. */
function isHealthy(/** @type {string} */ address) {
  return new Promise((/** @type {(healthy: boolean) => void} */ resolve) => {
    const request = get(`${address}/healthz`, { agent: false, timeout: 2000 }, (response) => {
      response.resume();
      resolve(response.statusCode === 200);
    });
    request.on("timeout", () => request.destroy());
    request.on("error", () => resolve(false));
  });
}

/** Opens the address in the person's browser where there is a display to show it on. */
export function openAddress(/** @type {string} */ url) {
  const [command, ...words] = opener(url) ?? [];
  if (!command) return;
  // That no browser opens is no reason to stop: the address stands in the terminal too.
  spawn(command, words, { stdio: "ignore", detached: true })
    .on("error", () => {})
    .unref();
}

function opener(/** @type {string} */ url) {
  if (process.platform === "darwin") return ["open", url];
  if (process.platform === "win32") return ["rundll32", "url.dll,FileProtocolHandler", url];
  const display = process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
  const program = display ? onPath("xdg-open") : undefined;
  return program ? [program, url] : undefined;
}
