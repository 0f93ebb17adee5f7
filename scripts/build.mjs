// @ts-check
// Builds the server and the web client into dist/, each only as far as its sources have changed.
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { dirname, join, relative } from "node:path";
import { inCheckout, root } from "./checkout.mjs";
import { lastLines, run } from "./commands.mjs";
import { withLock } from "./locks.mjs";
import { generatePrismaClient } from "./prismaClient.mjs";
import { Problem } from "./problem.mjs";
import { step } from "./progress.mjs";

export const serverEntry = inCheckout("dist", "backend", "src", "server.js");
export const clientFolder = inCheckout("dist", "client");

const serverSources = ["backend/src", "lib", "src/lib", "src/i18n/languages.ts", "src/i18n/formatTemplate.ts"];
const clientSources = ["src", "lib", "public", "index.html", "vite.config.ts", "package-lock.json"];
const howToBuild = "scripts/build.mjs";
const databaseClient = "generated/prisma/client.ts";
const serverState = inCheckout("dist", "server-built.json");
const clientState = inCheckout("dist", "client-built.json");

export async function build() {
  await generatePrismaClient();
  await withLock(inCheckout(".cache", "build.lock"), async () => {
    await buildServer();
    await buildClient();
  });
}

/** File by file, so that the tree stays as it is written, and a change costs as little as it is. */
async function buildServer() {
  const sources = stampsOf([...serverSources, databaseClient]);
  const earlier = readStamps(serverState);
  const built = earlier[howToBuild] === sources[howToBuild] ? earlier : {};
  const changed = Object.keys(sources).filter((path) => path !== howToBuild && sources[path] !== built[path]);
  const removed = Object.keys(built).filter((path) => !(path in sources));
  if (changed.length === 0 && removed.length === 0) return;

  // Without its list a build counts as not done, should this one be cut off.
  rmSync(serverState, { force: true });
  for (const path of removed) rmSync(inCheckout("dist", path.replace(/\.tsx?$/, ".js")), { force: true });
  // A native calculation program is only run if it was built from these very texts, so they come along.
  for (const path of changed.filter((name) => /^backend\/src\/kelo\/[^/]+\.ts$/.test(name))) {
    mkdirSync(inCheckout("dist", dirname(path)), { recursive: true });
    copyFileSync(inCheckout(path), inCheckout("dist", path.replace(/\.ts$/, ".kelo")));
  }
  const modules = changed.filter((path) => /\.tsx?$/.test(path) && path !== databaseClient);
  for (const path of changed.filter((name) => !/\.tsx?$/.test(name))) {
    mkdirSync(dirname(inCheckout("dist", path)), { recursive: true });
    copyFileSync(inCheckout(path), inCheckout("dist", path));
  }
  await step("Building the server", async () => {
    const esbuild = await import("esbuild");
    /** @type {import("esbuild").BuildOptions} */
    const common = {
      absWorkingDir: root,
      outbase: ".",
      outdir: "dist",
      format: "esm",
      target: "node20.19",
      logLevel: "silent",
    };
    await Promise.all([
      esbuild.build({ ...common, entryPoints: modules, sourcemap: true }),
      // In one piece: most of its many files hold types alone.
      ...(changed.includes(databaseClient)
        ? [
            esbuild.build({
              ...common,
              entryPoints: [databaseClient],
              bundle: true,
              platform: "node",
              packages: "external",
            }),
          ]
        : []),
    ])
      .catch((error) => {
        throw new Problem(`The server could not be built.\n\n${error.message}`);
      })
      .finally(() => esbuild.stop());
  });
  writeFileSync(serverState, JSON.stringify(sources));
}

async function buildClient() {
  const sources = stampsOf(clientSources);
  if (JSON.stringify(sources) === JSON.stringify(readStamps(clientState))) return;
  rmSync(clientState, { force: true });
  // Our own lock has let us in; Vite's would also keep out the successor of a build that was cut off a moment ago.
  const buildWords = ["build", "--bypass-lock"];
  await step("Building the web client", async (report) => {
    const { ok, output } = await run(
      process.execPath,
      [inCheckout("node_modules", "vite", "bin", "vite.js"), ...buildWords],
      {
        env: { ...process.env, NODE_ENV: "production" },
        onText: (text) => {
          const modules = text
            .match(/transforming \((\d+)\)/g)
            ?.at(-1)
            ?.match(/\d+/)?.[0];
          if (modules) report(`${modules} modules`);
        },
      },
    );
    if (!ok) throw new Problem(`The web client could not be built.\n\n${lastLines(output, 30)}`);
  });
  writeFileSync(clientState, JSON.stringify(sources));
}

/**
 * Each source file with the time and size that tell whether it has changed.
 * @returns {Record<string, string>}
 */
function stampsOf(/** @type {string[]} */ places) {
  // The way of building counts as a source too.
  /** @type {Record<string, string>} */
  const stamps = { [howToBuild]: String(statSync(inCheckout(howToBuild)).mtimeMs) };
  for (const place of places.filter((name) => existsSync(inCheckout(name)))) {
    const files = statSync(inCheckout(place)).isDirectory() ? filesIn(inCheckout(place)) : [inCheckout(place)];
    for (const file of files) {
      const { mtimeMs, size } = statSync(file);
      stamps[relative(root, file).replaceAll("\\", "/")] = `${mtimeMs} ${size}`;
    }
  }
  return stamps;
}

/** @returns {string[]} */
function filesIn(/** @type {string} */ folder) {
  return readdirSync(folder, { withFileTypes: true }).flatMap((entry) => {
    if (entry.isDirectory()) return entry.name === "testing" ? [] : filesIn(join(folder, entry.name));
    return /\.test\.tsx?$/.test(entry.name) ? [] : [join(folder, entry.name)];
  });
}

/** @returns {Record<string, string>} */
function readStamps(/** @type {string} */ path) {
  return existsSync(path) ? JSON.parse(readFileSync(path, "utf8")) : {};
}
