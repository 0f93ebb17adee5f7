// @ts-check
// Databases for tests: one data folder with every migration applied is made once, and each test worker runs a server
// of its own on a copy of it, in memory where there is room.
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, statfsSync } from "node:fs";
import { tmpdir } from "node:os";
import { basename, join } from "node:path";
import { inCheckout } from "./checkout.mjs";
import { carelessAndSmall, endAbandonedServer, startDatabaseServer } from "./databaseServer.mjs";
import { completeDataFolder, copyDataFolder } from "./dataFolder.mjs";
import { isAlive, readHolder, takeLock, withLock } from "./locks.mjs";
import { migrationsHash, readMigrations } from "./migrations.mjs";
import { mysqlProgram } from "./mysqlProgram.mjs";
import { step } from "./progress.mjs";

const preparedFolders = inCheckout(".cache", "test-databases");
const workFolderPrefix = "kelo-test-";
/** These databases hold nothing but what tests wrote, and take connections from this machine alone. */
export const testPassword = "test";
const roomForOneWorker = 600 * 1024 * 1024;

/** The path of the prepared folder for the present migrations, made if need be. */
export async function prepareTestDatabase() {
  const migrations = readMigrations();
  const prepared = join(preparedFolders, migrationsHash(migrations).slice(0, 16));
  if (existsSync(prepared)) return prepared;
  const program = await mysqlProgram();
  return withLock(`${preparedFolders}.lock`, async () => {
    if (existsSync(prepared)) return prepared;
    mkdirSync(preparedFolders, { recursive: true });
    await step("Preparing the test database", (report) =>
      completeDataFolder(
        { program, dataFolder: prepared, password: testPassword, migrations, afterwards: spreadIds },
        report,
      ),
    );
    for (const name of readdirSync(preparedFolders)) {
      if (name !== basename(prepared)) rmSync(join(preparedFolders, name), { recursive: true, force: true });
    }
    return prepared;
  });
}

/**
 * A server on a fresh copy, for the process that asks: it ends, and its folder with it, when that process does.
 * @param {string} prepared
 */
export async function startTestDatabase(prepared) {
  const folder = mkdtempSync(join(workPlace(), workFolderPrefix));
  takeLock(join(folder, "owner"));
  await copyDataFolder(prepared, join(folder, "data"));
  const server = await startDatabaseServer({
    program: await mysqlProgram(),
    dataFolder: join(folder, "data"),
    password: testPassword,
    logPath: join(folder, "log"),
    options: carelessAndSmall,
    signal: "KILL",
    removeAfter: folder,
  });
  return { ...server, folder };
}

/** What a machine that lost its power, or a kill of everything at once, has left behind. */
export async function removeAbandonedTestDatabases() {
  for (const place of new Set(["/dev/shm", tmpdir()])) {
    if (!existsSync(place)) continue;
    for (const name of readdirSync(place).filter((entry) => entry.startsWith(workFolderPrefix))) {
      const owner = readHolder(join(place, name, "owner"));
      if (!owner || isAlive(owner)) continue;
      await endAbandonedServer(join(place, name, "data"));
      rmSync(join(place, name), { recursive: true, force: true });
    }
  }
}

/** In each table ids begin elsewhere: an id written into the wrong field then finds nothing, instead of its like. */
async function spreadIds(/** @type {import("mariadb").Connection} */ connection) {
  const tables = await connection.query(
    "SELECT TABLE_NAME AS name FROM information_schema.COLUMNS WHERE TABLE_SCHEMA = DATABASE() AND EXTRA LIKE '%auto_increment%' ORDER BY name",
  );
  for (const [position, { name }] of tables.entries()) {
    await connection.query(`ALTER TABLE \`${name}\` AUTO_INCREMENT = ${(position + 1) * 10_000 + 1}`);
  }
}

function workPlace() {
  if (!existsSync("/dev/shm")) return tmpdir();
  const { bavail, bsize } = statfsSync("/dev/shm");
  return bavail * bsize > roomForOneWorker * 2 ? "/dev/shm" : tmpdir();
}
