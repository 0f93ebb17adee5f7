// @ts-check
// Runs Kelo Rorovi: npm start. Does what is still missing, starts the database and the API, and stops both on Ctrl-C.
import "./nodeVersion.mjs";
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { openAddress } from "./address.mjs";
import { portTaken, startApi } from "./apiServer.mjs";
import { build } from "./build.mjs";
import { root } from "./checkout.mjs";
import { withConnection } from "./databaseConnection.mjs";
import { firstOwnerInvitation } from "./firstOwner.mjs";
import { portIsFree } from "./freePort.mjs";
import { keepRunning, stopAll } from "./keepRunning.mjs";
import { takeLock } from "./locks.mjs";
import { applyMigrations, pendingMigrations, readMigrations } from "./migrations.mjs";
import { mysqlProgram } from "./mysqlProgram.mjs";
import { installPackages } from "./packages.mjs";
import { readSecrets, startPrivateDatabase } from "./privateDatabase.mjs";
import { explain } from "./problem.mjs";
import { step } from "./progress.mjs";
import { readSettings } from "./settings.mjs";

/**
 * Where explain looks for too little free space when something fails. The data folder joins once
 * the settings are read, as it may lie on another disk.
 */
const diskPlaces = [root];
let isSetUp = false;
let ending = false;
for (const signal of /** @type {const} */ (["SIGINT", "SIGTERM", "SIGHUP"])) process.on(signal, () => end(0));
await start().catch(fail);

async function start() {
  const { environment, host, port, dataRoot, databaseUrl: givenDatabase, opensAddress } = readSettings();
  // By its name, since browsers keep passkeys for names and never for bare numbers.
  const address = `http://${host === "127.0.0.1" ? "localhost" : host}:${port}`;
  mkdirSync(join(dataRoot, "logs"), { recursive: true, mode: 0o700 });
  diskPlaces.push(dataRoot);
  // Comes before the look at the port: a second start on the same data folder then finds the
  // holder and its address, instead of complaining that the port is taken.
  const { holder, release } = takeLock(join(dataRoot, "running"), address);
  if (holder) {
    console.log(`Kelo Rorovi is already running, or just starting, at ${holder.note}/ (process ${holder.pid}).`);
    if (opensAddress) openAddress(`${holder.note}/`);
    return;
  }
  process.on("exit", release);
  if (!(await portIsFree(port, host))) throw portTaken(port);

  // With a database given, its URL merely fills the second place in the list and no MySQL program
  // is sought.
  await Promise.all([installPackages(), givenDatabase || mysqlProgram()]);
  // Must come before the database is set up: readSecrets draws new secrets only while the data
  // folder has no mysql folder, and throws if that exists without them.
  const { authSecret } = readSecrets(dataRoot);
  const [databaseUrl] = await Promise.all([
    givenDatabase ? migrateGivenDatabase(givenDatabase) : keepDatabaseRunning(dataRoot),
    build(),
  ]);

  const invitation = await firstOwnerInvitation(databaseUrl, environment);
  const api = {
    databaseUrl,
    authSecret,
    host,
    port,
    dataRoot,
    environment: { ...environment, ...invitation?.environment },
  };
  await keepRunning("API server", () => startApi(api), fail);

  isSetUp = true;
  console.log(`\nKelo Rorovi is running: ${address}/`);
  if (invitation) console.log(`Register as its owner within 15 minutes: ${address}${invitation.path}`);
  console.log(`Its data lies in ${dataRoot}. Ctrl-C stops it.\n`);
  if (opensAddress) openAddress(`${address}${invitation?.path ?? "/"}`);
}

/**
 * The port is undefined at first, so the server's own choice is remembered. If that was 40123,
 * each later start asks for 40123 again, and the URL returned here stays valid for the API.
 */
async function keepDatabaseRunning(/** @type {string} */ dataRoot) {
  /** @type {number | undefined} */
  let port;
  const start = async () => {
    const server = await startPrivateDatabase({ dataRoot, port });
    // Started again, it must be found where the API looks for it.
    port = server.port;
    return server;
  };
  return (await keepRunning("database", start, fail)).url;
}

/**
 * Returns the URL it was given, so that both ways to a database yield the same kind of result.
 */
async function migrateGivenDatabase(/** @type {string} */ databaseUrl) {
  await withConnection(databaseUrl, async (connection) => {
    const pending = await pendingMigrations(connection, readMigrations());
    if (pending.length === 0) return;
    await step("Bringing the database up to date", (report) => applyMigrations(connection, pending, report));
  });
  return databaseUrl;
}

async function fail(/** @type {unknown} */ error) {
  // What Ctrl-C cut off fails too, which is no news.
  if (!ending) console.error(`\n${explain(error, diskPlaces)}\n`);
  await end(1);
}

/**
 * The first call decides the status: when Ctrl-C makes a running step fail, the later end(1)
 * returns at once and the process still exits with 0. The servers stop before the exit, whose
 * handler then releases the lock on the data folder.
 */
async function end(/** @type {number} */ status) {
  if (ending) return;
  ending = true;
  if (status === 0) console.log(isSetUp ? "\nStopping …" : "\nStopped. The next start goes on from here.");
  await stopAll();
  process.exit(status);
}
