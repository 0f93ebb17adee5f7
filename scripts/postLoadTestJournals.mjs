// @ts-check
// Posts random journals, 10,000 unless told otherwise, to see how the program does with a large ledger. Only in a demo database:
// DATABASE_URL=… AUTH_SECRET=… KELO_DEMO_DATABASE_NAME=… node scripts/postLoadTestJournals.mjs [COUNT]
import { build } from "./build.mjs";
import { inCheckout } from "./checkout.mjs";
import { explain, Problem } from "./problem.mjs";
import { step } from "./progress.mjs";

try {
  const count = Number(process.argv[2] ?? 10_000);
  if (!Number.isSafeInteger(count) || count < 1) throw new Problem("Say how many journals: a whole number.");
  await build();
  const server = (/** @type {string[]} */ ...path) => import(inCheckout("dist", "backend", "src", ...path));
  const { demoDatabaseEnabled, postLoadTestJournals } = await server("services", "settings", "demoData.service.js");
  if (!(await demoDatabaseEnabled())) {
    throw new Problem("KELO_DEMO_DATABASE_NAME must be the name of this database, and begin with kelo_demo_.");
  }
  const { flushAuditEvents } = await server("services", "frame", "auditStorage.service.js");
  await step("Posting journals", (report) =>
    postLoadTestJournals(count, (/** @type {number} */ posted) => report(`${posted} of ${count}`)),
  );
  await flushAuditEvents();
  process.exit(0);
} catch (error) {
  console.error(`\n${explain(error)}\n`);
  process.exit(1);
}
