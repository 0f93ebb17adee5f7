// @ts-check
// The program's own MySQL server with all its data, in a folder that needs nothing else on the machine.
import { randomBytes } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { withConnection } from "./databaseConnection.mjs";
import { endAbandonedServer, startDatabaseServer } from "./databaseServer.mjs";
import { completeDataFolder, recoverDataFolder } from "./dataFolder.mjs";
import { pendingMigrations, readMigrations } from "./migrations.mjs";
import { mysqlProgram } from "./mysqlProgram.mjs";
import { Problem } from "./problem.mjs";
import { step } from "./progress.mjs";

/** @typedef {{ databasePassword: string, authSecret: string }} Secrets */

const memory = ["--innodb-buffer-pool-size=256M", "--performance-schema=OFF"];

/**
 * Starts the server, its data brought to the present model; `port` is taken when a server is started again.
 * @param {{ dataRoot: string, port?: number }} given
 */
export async function startPrivateDatabase({ dataRoot, port }) {
  const program = await mysqlProgram();
  const dataFolder = join(dataRoot, "mysql");
  recoverDataFolder(dataFolder);
  await endAbandonedServer(dataFolder);
  const { databasePassword: password } = readSecrets(dataRoot);
  const migrations = readMigrations();
  const complete = (/** @type {string} */ title) =>
    step(title, (report) => completeDataFolder({ program, dataFolder, password, migrations }, report));
  const start = () =>
    startDatabaseServer({
      program,
      dataFolder,
      password,
      port,
      logPath: join(dataRoot, "logs", "database.log"),
      options: memory,
    });

  if (!existsSync(dataFolder)) await complete("Setting up the database");
  const server = await start();
  if (!(await lacksMigrations(server, migrations, dataFolder))) return server;
  await server.stop();
  await complete("Bringing the database up to date");
  return start();
}

/**
 * @param {import("./databaseServer.mjs").DatabaseServer} server
 * @param {import("./migrations.mjs").Migration[]} migrations
 * @param {string} dataFolder
 */
async function lacksMigrations(server, migrations, dataFolder) {
  try {
    return (await withConnection(server.url, (connection) => pendingMigrations(connection, migrations))).length > 0;
  } catch (error) {
    if (!(error instanceof Problem)) throw error;
    throw new Problem(
      `${error.message}\nTo begin with an empty database, move this folder away and start again: ${dataFolder}`,
    );
  }
}

/**
 * Drawn once. They open the database and everything encrypted in it, so they are as precious as the data.
 * @returns {Secrets}
 */
export function readSecrets(/** @type {string} */ dataRoot) {
  const path = join(dataRoot, "secrets.json");
  if (existsSync(path)) return JSON.parse(readFileSync(path, "utf8"));
  if (existsSync(join(dataRoot, "mysql"))) {
    throw new Problem(
      `${path} is missing, which holds the keys to the data beside it. Put it back from your backup of that folder.`,
    );
  }
  const draw = () => randomBytes(32).toString("base64url");
  const secrets = { databasePassword: draw(), authSecret: draw() };
  writeFileSync(path, JSON.stringify(secrets, null, 2), { mode: 0o600, flag: "wx" });
  return secrets;
}
