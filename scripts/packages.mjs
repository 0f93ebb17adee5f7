// @ts-check
// Makes sure that the packages of the lock file are installed, and touches nothing when they are.
import { existsSync, lstatSync, readdirSync, readFileSync } from "node:fs";
import { inCheckout } from "./checkout.mjs";
import { lastLines, run } from "./commands.mjs";
import { withLock } from "./locks.mjs";
import { Problem } from "./problem.mjs";
import { step } from "./progress.mjs";

/** @typedef {Record<string, { version?: string, optional?: boolean, link?: boolean }>} LockedPackages */

const folder = inCheckout("node_modules");

export async function installPackages() {
  if (missingPackage() === undefined) return;
  await withLock(inCheckout(".cache", "packages.lock"), async () => {
    const missing = missingPackage();
    if (missing === undefined) return;
    if (existsSync(folder) && lstatSync(folder).isSymbolicLink()) {
      throw new Problem(
        `node_modules is a link to another folder, which lacks ${missing} as package-lock.json names it. Install it there, or remove the link and start again.`,
      );
    }
    await step("Installing the packages", install);
  });
}

/** npm writes its own list as its last act, so that a half-finished installation counts as none. */
function missingPackage() {
  const wanted = readPackages(inCheckout("package-lock.json"));
  const installed = readPackages(inCheckout("node_modules", ".package-lock.json"));
  return Object.entries(wanted)
    .filter(([path, { optional, link }]) => path !== "" && !optional && !link)
    .find(([path, { version }]) => installed[path]?.version !== version)?.[0]
    .replace(/^.*node_modules\//, "");
}

/** @returns {LockedPackages} */
function readPackages(/** @type {string} */ path) {
  return existsSync(path) ? JSON.parse(readFileSync(path, "utf8")).packages : {};
}

async function install(/** @type {(howFar: string) => void} */ report) {
  const total = Object.keys(readPackages(inCheckout("package-lock.json"))).filter((path) =>
    /^node_modules\/(@[^/]+\/)?[^/]+$/.test(path),
  ).length;
  const timer = setInterval(() => report(`${countInstalled()} of ${total}`), 500);
  // Started by npm, we use that very npm; otherwise the one on the PATH.
  const npm = process.env.npm_execpath?.endsWith(".js") ? [process.execPath, process.env.npm_execpath] : ["npm"];
  const [command = "npm", ...first] = npm;
  // The packages that build the program count as development ones, which a production environment leaves out.
  const words = [...first, "ci", "--include=dev", "--no-audit", "--no-fund"];
  const { ok, output } = await run(command, words).finally(() => clearInterval(timer));
  if (!ok) {
    throw new Problem(
      `The packages could not be installed. Check that this machine reaches the npm registry, and start again.\n\n${lastLines(output)}`,
    );
  }
}

function countInstalled() {
  if (!existsSync(folder)) return 0;
  return readdirSync(folder).reduce(
    (sum, name) =>
      sum +
      (name.startsWith("@") ? readdirSync(inCheckout("node_modules", name)).length : name.startsWith(".") ? 0 : 1),
    0,
  );
}
