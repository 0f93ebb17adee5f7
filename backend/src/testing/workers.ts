// Compiles the worker scripts for the tests: a thread reads JavaScript only, and `workerScript` finds it in .cache/workers.
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { build } from "esbuild";
import { installationRoot } from "../../../lib/installationRoot.js";

const folders = ["backend/src/workers", "backend/src/testing"];

export async function compileWorkers(): Promise<void> {
  const folder = join(installationRoot, ".cache/workers");
  const { outputFiles } = await build({
    absWorkingDir: installationRoot,
    entryPoints: [
      ...folders.filter((name) => existsSync(join(installationRoot, name))).map((name) => `${name}/*.worker.ts`),
      "backend/src/kelo/native-worker.ts",
    ],
    entryNames: "[name]",
    outdir: folder,
    bundle: true,
    packages: "external",
    format: "esm",
    platform: "node",
    target: "node20",
    write: false,
    // There need not be a worker in every folder.
    logOverride: { "empty-glob": "silent" },
  });
  mkdirSync(folder, { recursive: true });
  for (const { path, contents } of outputFiles) {
    if (existsSync(path) && readFileSync(path).equals(contents)) continue;
    // Another run of tests may be starting workers from it at this moment.
    const unfinished = `${path}.${process.pid}`;
    writeFileSync(unfinished, contents);
    renameSync(unfinished, path);
  }
}
