// @ts-check
// Makes complete data folders: with every migration applied, or not there at all.
import { closeSync, constants, existsSync, fsyncSync, openSync, readdirSync, renameSync, rmSync } from "node:fs";
import { cp } from "node:fs/promises";
import { join } from "node:path";
import { withConnection } from "./databaseConnection.mjs";
import { carelessAndSmall, createDataFolder, endAbandonedServer, startDatabaseServer } from "./databaseServer.mjs";
import { applyMigrations, pendingMigrations } from "./migrations.mjs";

/**
 * Works on a copy and puts it in place when it is whole. An interruption, at whatever moment, leaves the earlier folder
 * or none, never half a change, which MySQL could not take back.
 * @param {{ program: string, dataFolder: string, password: string, migrations: import("./migrations.mjs").Migration[], afterwards?: (connection: import("mariadb").Connection) => Promise<void> }} given
 * @param {(howFar: string) => void} [report]
 */
export async function completeDataFolder({ program, dataFolder, password, migrations, afterwards }, report) {
  const work = `${dataFolder}.new`;
  await endAbandonedServer(work);
  rmSync(work, { recursive: true, force: true });
  if (existsSync(dataFolder)) await copyDataFolder(dataFolder, work);
  else await createDataFolder({ program, dataFolder: work, password });

  const server = await startDatabaseServer({
    program,
    dataFolder: work,
    password,
    logPath: `${work}.log`,
    options: carelessAndSmall,
  });
  try {
    await withConnection(server.url, async (connection) => {
      await applyMigrations(connection, await pendingMigrations(connection, migrations), report);
      await afterwards?.(connection);
    });
  } finally {
    await server.stop();
  }
  writeThrough(work);
  const earlier = `${dataFolder}.old`;
  rmSync(earlier, { recursive: true, force: true });
  if (existsSync(dataFolder)) renameSync(dataFolder, earlier);
  renameSync(work, dataFolder);
  rmSync(earlier, { recursive: true, force: true });
  rmSync(`${work}.log`, { force: true });
}

/** Ends an exchange of folders that was cut off between its two renames. */
export function recoverDataFolder(/** @type {string} */ dataFolder) {
  if (!existsSync(dataFolder) && existsSync(`${dataFolder}.old`)) renameSync(`${dataFolder}.old`, dataFolder);
}

/** File systems that can share the blocks of a copy do so: then it costs neither time nor room. */
export function copyDataFolder(/** @type {string} */ from, /** @type {string} */ to) {
  return cp(from, to, { recursive: true, mode: constants.COPYFILE_FICLONE, filter: (path) => !path.endsWith(".sock") });
}

/** The server was told not to wait for the disk: what it wrote must lie there before the folder counts as whole. */
function writeThrough(/** @type {string} */ folder) {
  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    const file = openSync(join(entry.parentPath ?? entry.path, entry.name), "r+");
    fsyncSync(file);
    closeSync(file);
  }
}
