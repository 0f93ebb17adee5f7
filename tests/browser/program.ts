// Starts the built program for a test worker, on the worker's own database and a free port.
import { mkdirSync, mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startApi } from "../../scripts/apiServer.mjs";
import { firstOwnerInvitation } from "../../scripts/firstOwner.mjs";
import { freePort } from "../../scripts/freePort.mjs";

// Runs before each test file, while the worker, and so its program, serves many of them.
if (!process.env.KELO_TEST_ADDRESS) {
  const { DATABASE_URL: databaseUrl = "", AUTH_SECRET: authSecret = "" } = process.env;
  const dataRoot = mkdtempSync(join(tmpdir(), "kelo-test-files-"));
  mkdirSync(join(dataRoot, "logs"));
  const invitation = await firstOwnerInvitation(databaseUrl, { KELO_OWNER_SETUP_EMAIL: "owner@test.local" });
  const { mailServer } = await import("./mailbox.js");
  const environment = {
    ...process.env,
    ...invitation?.environment,
    ...mailServer.settings,
    EMAIL_DELIVERY_POLL_MS: "5000",
    NODE_ENV: "test",
  };
  const api = await startApi({
    databaseUrl,
    authSecret,
    port: await freePort(),
    dataRoot,
    environment,
    removeAfter: dataRoot,
  });
  process.env.KELO_TEST_ADDRESS = api.address;
  process.env.KELO_TEST_FIRST_OWNER_PATH = invitation?.path;
}
