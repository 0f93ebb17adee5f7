// @ts-check
// Makes sure that the packages of the lock file are installed, and touches nothing when they are.
import { existsSync, lstatSync, readFileSync } from "node:fs";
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

/**
 * SQLite, where the audit witness keeps its receipts. The witness runs apart from the books, so a start does without:
 * where no ready-made program can be fetched, compiling it takes two minutes and a compiler.
 */
export async function buildSqlite() {
  // Optimised to the full, its one huge file takes a compiler four times as long, for a gain that receipts do not need.
  const quickly = { ...process.env, CFLAGS: "-O1" };
  const isBuilt = () =>
    existsSync(inCheckout("node_modules", "better-sqlite3", "build", "Release", "better_sqlite3.node"));
  if (isBuilt()) return;
  await withLock(inCheckout(".cache", "packages.lock"), async () => {
    if (isBuilt()) return;
    const { ok, output } = await step("Building SQLite", () => npm(["rebuild", "better-sqlite3"], quickly));
    if (!ok)
      throw new Problem(`SQLite could not be built. It needs a C++ compiler, make and Python.\n\n${lastLines(output)}`);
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
  const packages = Object.entries(readPackages(inCheckout("package-lock.json")));
  const places = packages.filter(([path, { optional }]) => path !== "" && !optional).map(([path]) => path);
  const countInstalled = () => places.filter((path) => existsSync(inCheckout(path, "package.json"))).length;
  const timer = setInterval(() => report(`${countInstalled()} of ${places.length}`), 500);
  // Development packages too, which a production environment would leave out: they build the program. No package runs
  // a script of its own: what ours would do, compile and fetch further programs, no start needs.
  const words = ["ci", "--include=dev", "--ignore-scripts", "--no-audit", "--no-fund"];
  const { ok, output } = await npm(words).finally(() => clearInterval(timer));
  if (!ok) {
    throw new Problem(
      `The packages could not be installed. Check that this machine reaches the npm registry, and start again.\n\n${lastLines(output)}`,
    );
  }
}

/** Started by npm, we use that very npm; otherwise the one on the PATH. */
function npm(/** @type {string[]} */ words, env = process.env) {
  const { npm_execpath: path } = process.env;
  return path?.endsWith(".js") ? run(process.execPath, [path, ...words], { env }) : run("npm", words, { env });
}
