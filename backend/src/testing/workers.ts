// Compiles the worker scripts for the tests: a thread reads JavaScript only, and `workerScript` finds it in .cache/workers.
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { build } from "esbuild";
import { installationRoot } from "../../../lib/installationRoot.js";

export async function compileWorkers(): Promise<void> {
  const folder = join(installationRoot, ".cache/workers");
  const { outputFiles } = await build({
    absWorkingDir: installationRoot,
    entryPoints: ["backend/src/workers/*.worker.ts", "backend/src/testing/*.worker.ts"],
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
