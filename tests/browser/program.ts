// Starts the built program for a test file, on an empty database of its own and a free port: what one file leaves in the
// books must not decide how another ends.
import { mkdirSync, mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, inject } from "vitest";
import { startApi } from "../../scripts/apiServer.mjs";
import { firstOwnerInvitation } from "../../scripts/firstOwner.mjs";
import { freePort } from "../../scripts/freePort.mjs";
import { startTestDatabase } from "../../scripts/testDatabase.mjs";
import { mailServer } from "./mailbox.js";

const database = await startTestDatabase(inject("preparedDatabase"));
const dataRoot = mkdtempSync(join(tmpdir(), "kelo-test-files-"));
mkdirSync(join(dataRoot, "logs"));
const invitation = await firstOwnerInvitation(database.url, { KELO_OWNER_SETUP_EMAIL: "owner@test.local" });
const api = await startApi({
  databaseUrl: database.url,
  authSecret: process.env.AUTH_SECRET ?? "",
  port: await freePort(),
  dataRoot,
  environment: {
    ...process.env,
    ...invitation?.environment,
    ...mailServer.settings,
    EMAIL_DELIVERY_POLL_MS: "5000",
    NODE_ENV: "test",
  },
  removeAfter: dataRoot,
});
process.env.KELO_TEST_ADDRESS = api.address;
process.env.KELO_TEST_PROGRAM_DATABASE = database.url;
process.env.KELO_TEST_FIRST_OWNER_PATH = invitation?.path;

afterAll(async () => {
  await api.stop();
  await database.stop();
});
