// @ts-check
// The API server as such: the memory it holds at rest, and how many requests it answers. Its name puts it first, before work.
import { execFileSync } from "node:child_process";
import { requestsPerSecond } from "../load.mjs";

/** @param {import("../bench.mjs").BenchedProgram} program @param {import("../bench.mjs").Row} row */
export async function measure(program, row) {
  await new Promise((resolve) => setTimeout(resolve, 3000));
  const kilobytes = Number(
    execFileSync("ps", ["-o", "rss=", "-p", String(program.apiProcessId)], { encoding: "utf8" }),
  );
  row("Memory of the API server at rest", kilobytes / 1024, "MB");
  row("Requests to /healthz", await requestsPerSecond(program.address, "/healthz"), "a second");
}
