// @ts-check
// Runs every check and test: npm test. Or the tests of some files or folders alone, within seconds: npm test -- PATH …
import "./nodeVersion.mjs";
import { inCheckout } from "./checkout.mjs";
import { run } from "./commands.mjs";
import { mysqlProgram } from "./mysqlProgram.mjs";
import { buildSqlite, installPackages } from "./packages.mjs";
import { generatePrismaClient } from "./prismaClient.mjs";
import { explain } from "./problem.mjs";
import { step } from "./progress.mjs";
import { prepareTestDatabase, removeAbandonedTestDatabases } from "./testDatabase.mjs";

const tool = (/** @type {string[]} */ ...parts) => inCheckout("node_modules", ...parts);

/**
 * Each entry counts once, however many runs it has: if both projects fail under Types, that adds 1
 * to the failures.
 */
const checks = [
  { title: "Format and lint", runs: [[tool("@biomejs", "biome", "bin", "biome"), "check", "--error-on-warnings"]] },
  {
    title: "Types",
    runs: ["tsconfig.json", "tsconfig.client.json"].map((project) => [tool("typescript", "bin", "tsc"), "-p", project]),
  },
];

try {
  const given = process.argv.slice(2);
  // Packages come first, since the next line compiles one of them and runs another to write the
  // database client.
  await Promise.all([installPackages(), mysqlProgram()]);
  // When paths are given, the last entry is just false, which Promise.all passes through, and no
  // test database is prepared here.
  await Promise.all([buildSqlite(), generatePrismaClient(), given.length === 0 && prepareTestDatabase()]);
  const counts = { passed: 0, failed: 0 };
  if (given.length === 0) await runChecks(counts);
  await runTests(given, counts);
  await removeAbandonedTestDatabases();
  console.log(`\n${counts.passed} passed, ${counts.failed} failed`);
  process.exit(counts.failed === 0 ? 0 : 1);
} catch (error) {
  // Keeps the closing line of counts even when the run broke off before anything was counted.
  console.error(`\n${explain(error)}\n\n0 passed, 1 failed`);
  process.exit(1);
}

/** @typedef {{ passed: number, failed: number }} Counts */

async function runChecks(/** @type {Counts} */ counts) {
  const results = await step("Checking format, lint and types", () =>
    Promise.all(
      checks.map(async ({ title, runs }) => {
        const outcomes = await Promise.all(runs.map((words) => run(process.execPath, words)));
        return {
          title,
          ok: outcomes.every(({ ok }) => ok),
          output: outcomes.map(({ output }) => output.trim()).join("\n"),
        };
      }),
    ),
  );
  for (const { title, ok, output } of results) {
    counts[ok ? "passed" : "failed"] += 1;
    console.log(ok ? `${title}: good` : `${title}: failed\n${output}\n`);
  }
}

async function runTests(/** @type {string[]} */ given, /** @type {Counts} */ counts) {
  // Loaded only here, because an import at the top would be resolved before installPackages had
  // run.
  const { parseCLI, startVitest } = await import("vitest/node");
  const { filter, options } = parseCLI(["vitest", "run", ...given]);
  const vitest = await startVitest("test", filter, { ...options, watch: false });
  const modules = vitest.state.getTestModules();
  for (const module of modules) {
    // Skipped tests count as neither. A file with 3 failed tests adds 3; one that is not ok though
    // none of its tests failed adds 1.
    const states = [...module.children.allTests()].map((test) => test.result().state);
    counts.passed += states.filter((state) => state === "passed").length;
    // A file that could not be loaded has no tests to show, and is a failure all the same.
    counts.failed += states.filter((state) => state === "failed").length || (module.ok() ? 0 : 1);
  }
  counts.failed += vitest.state.getUnhandledErrors().length;
  // Paths that match no test file make the run fail, rather than end with 0 failed.
  if (modules.length === 0) counts.failed += 1;
  await vitest.close();
}
