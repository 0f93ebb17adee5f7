// The API server as a process of its own, for tests of how it starts and how it ends.
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { rmSync } from "node:fs";
import { join } from "node:path";
import { build } from "esbuild";
import { installationRoot } from "../../../lib/installationRoot.js";
import { freePort } from "../../../scripts/freePort.mjs";

const folder = join(installationRoot, ".cache/test-server", String(process.pid));
const started = new Set<ChildProcess>();
let compiled: Promise<string> | undefined;

/** Gives the process once it listens, or has ended. Its settings come on top of the test's own. */
export async function startServerProcess(settings: NodeJS.ProcessEnv = {}, nodeArguments: string[] = []) {
  compiled ??= compile();
  const port = Number(settings.PORT ?? (await freePort()));
  const child = spawn(process.execPath, [...nodeArguments, await compiled], {
    env: { ...process.env, LOG_LEVEL: "", PORT: String(port), ...settings },
    stdio: ["ignore", "pipe", "pipe"],
  });
  started.add(child);
  let log = "";
  for (const stream of [child.stdout, child.stderr]) stream.on("data", (text) => (log += text));
  const exited = once(child, "close").then(([code]) => Number(code));
  const seen = async (text: string) => {
    while (!log.includes(text) && child.exitCode === null) await new Promise((resolve) => setTimeout(resolve, 10));
  };
  await seen("HTTP server listening");
  return {
    port,
    address: `http://127.0.0.1:${port}`,
    signal: (name: NodeJS.Signals) => child.kill(name),
    /** The status with which it ends. */
    exited,
    seen,
    log: () => log,
  };
}

/** For the end of the tests: a failed one leaves its server running. */
export function endServerProcesses(): void {
  for (const child of started) child.kill("SIGKILL");
  rmSync(folder, { recursive: true, force: true });
  compiled = undefined;
}

async function compile(): Promise<string> {
  await build({
    absWorkingDir: installationRoot,
    entryPoints: ["backend/src/server.ts"],
    outdir: folder,
    bundle: true,
    splitting: true,
    packages: "external",
    format: "esm",
    platform: "node",
    target: "node20",
  });
  return join(folder, "server.js");
}
