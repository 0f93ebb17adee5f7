// @ts-check
// Checks how a database holds identity and account numbers, encrypts what is still in clear, or decrypts it ahead of a new
// secret: DATABASE_URL=… AUTH_SECRET=… node scripts/protectPersonalData.mjs [check | encrypt | decrypt]
//
// Stop the API first: nobody else may write meanwhile. An interrupted run is simply started again.
import { build } from "./build.mjs";
import { inCheckout } from "./checkout.mjs";
import { explain } from "./problem.mjs";

try {
  await build();
  const { createBaseClient } = await import(inCheckout("dist", "backend", "src", "database.js"));
  const { backfillPii } = await import(
    inCheckout("dist", "backend", "src", "services", "frame", "piiBackfill.service.js")
  );
  const base = createBaseClient(process.env.DATABASE_URL ?? "");
  const result = await backfillPii(base, { mode: process.argv[2] ?? "check" });
  await base.$disconnect();
  console.log(`${result.scanned} rows read, ${result.rowsNeedingChange} to change, ${result.changed} changed.`);
} catch (error) {
  console.error(`\n${explain(error)}\n`);
  process.exit(1);
}
