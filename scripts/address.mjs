// @ts-check
// The program's address: whether it answers yet, and showing it to the person at this machine.
import { spawn } from "node:child_process";
import { onPath } from "./commands.mjs";

/** Answers true once the API does, and false when it has ended before. */
export async function answersHealthy(/** @type {string} */ address, /** @type {() => boolean} */ hasExited) {
  while (!hasExited()) {
    const response = await fetch(`${address}/healthz`).catch(() => undefined);
    if (response?.ok) return true;
    await new Promise((resolve) => setTimeout(resolve, 25));
  }
  return false;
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
