// @ts-check
// Runs a MySQL server on a data folder of its own, reachable from this machine alone, and makes such folders.
import { spawnSync } from "node:child_process";
import { closeSync, existsSync, mkdirSync, mkdtempSync, openSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { lastLines, run } from "./commands.mjs";
import { freePort } from "./freePort.mjs";
import { Problem } from "./problem.mjs";
import { startTethered } from "./tether.mjs";

/** The one database of a server, and the account that may do everything in it and nothing elsewhere. */
export const databaseName = "kelo";
const accountName = "kelo";

/**
 * For data that can be made again: nothing waits for the disk, and little memory is used.
 */
export const carelessAndSmall = [
  "--innodb-flush-log-at-trx-commit=0",
  "--innodb-flush-method=nosync",
  "--innodb-doublewrite=OFF",
  "--innodb-buffer-pool-size=64M",
  "--innodb-redo-log-capacity=32M",
  "--performance-schema=OFF",
];

/**
 * @typedef {{ url: string, socketPath: string, port: number } & import("./tether.mjs").Tethered} DatabaseServer
 */

/**
 * Starts the server and answers once it takes connections.
 * @param {{ program: string, dataFolder: string, password: string, port?: number, options?: string[], logPath: string, signal?: "TERM" | "KILL", removeAfter?: string }} given
 * @returns {Promise<DatabaseServer>}
 */
export async function startDatabaseServer(given) {
  const { program, dataFolder, password, options = [], logPath, signal, removeAfter } = given;
  const port = given.port ?? (await freePort());
  const { socketPath, socketFolder } = socketPlace(dataFolder);
  const log = openSync(logPath, "w", 0o600);
  const server = startTethered(
    program,
    [
      "--no-defaults",
      `--datadir=${dataFolder}`,
      `--socket=${socketPath}`,
      `--pid-file=${join(dataFolder, "mysqld.pid")}`,
      `--port=${port}`,
      "--bind-address=127.0.0.1",
      // Root is known as coming from "localhost", the socket, only: with names resolved, the network would be that too.
      "--skip-name-resolve",
      // The API counts in UTC, and so must what SQL itself calls now.
      "--default-time-zone=+00:00",
      "--mysqlx=OFF",
      "--secure-file-priv=NULL",
      // Deleting a company reaches its nested accounts only this way; older servers know no other.
      "--loose-innodb-native-foreign-keys=ON",
      "--skip-log-bin",
      ...asRoot(),
      ...options,
    ],
    { output: log, signal, removeAfter: removeAfter ?? socketFolder },
  );
  closeSync(log);

  const deadline = Date.now() + 120_000;
  // Its log says so first: a connection tried earlier would wait in the queue of a port not yet served.
  while (!readFileSync(logPath, "utf8").includes("ready for connections")) {
    if (server.hasExited() || Date.now() > deadline) {
      await server.stop(1000);
      const reasons = readFileSync(logPath, "utf8")
        .split("\n")
        .filter((line) => line.includes("[ERROR]"));
      throw new Problem(
        `The database server did not start.\n\n${lastLines(reasons.join("\n"), 6)}\n\nIts log: ${logPath}`,
      );
    }
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  const url = `mysql://${accountName}:${password}@127.0.0.1:${port}/${databaseName}`;
  return { ...server, url, socketPath, port };
}

/**
 * Makes a new data folder that holds the empty database and its account.
 * @param {{ program: string, dataFolder: string, password: string }} given
 */
export async function createDataFolder({ program, dataFolder, password }) {
  mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
  const statements = `${dataFolder}.sql`;
  writeFileSync(
    statements,
    [
      `CREATE DATABASE ${databaseName} CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci;`,
      `CREATE USER '${accountName}'@'127.0.0.1' IDENTIFIED BY '${password}';`,
      `GRANT ALL ON ${databaseName}.* TO '${accountName}'@'127.0.0.1';`,
      `REVOKE EVENT ON ${databaseName}.* FROM '${accountName}'@'127.0.0.1';`,
      "",
    ].join("\n"),
    { mode: 0o600 },
  );
  // Root gets no password: it comes in by the socket alone, which lies in a folder that only its owner can enter.
  const { ok, output } = await run(program, [
    "--no-defaults",
    "--initialize-insecure",
    `--datadir=${dataFolder}`,
    `--init-file=${statements}`,
    "--innodb-redo-log-capacity=32M",
    ...asRoot(),
  ]);
  rmSync(statements);
  if (!ok) throw new Problem(`The database folder ${dataFolder} could not be made.\n\n${lastLines(output, 6)}`);
}

/**
 * Ends a server that still holds the data folder though its owner is gone. Known by its process file, and only when
 * that process really works on this folder.
 * @param {string} dataFolder
 */
export async function endAbandonedServer(dataFolder) {
  const pidFile = join(dataFolder, "mysqld.pid");
  if (!existsSync(pidFile) || process.platform === "win32") return;
  const pid = Number(readFileSync(pidFile, "utf8"));
  const worksHere = () => commandLineOf(pid).includes(`--datadir=${dataFolder}`);
  for (let tries = 0; pid > 0 && worksHere(); tries += 1) {
    process.kill(pid, tries < 300 ? "SIGTERM" : "SIGKILL");
    await new Promise((resolve) => setTimeout(resolve, 200));
  }
}

function commandLineOf(/** @type {number} */ pid) {
  if (process.platform !== "linux")
    return spawnSync("ps", ["-ww", "-o", "args=", "-p", `${pid}`], { encoding: "utf8" }).stdout;
  try {
    return readFileSync(`/proc/${pid}/cmdline`, "utf8");
  } catch {
    return "";
  }
}

/** The server refuses to run as the administrator unless that is said. */
function asRoot() {
  return process.getuid?.() === 0 ? ["--user=root"] : [];
}

/** Operating systems cut the path of a socket at about 100 bytes: for a deep checkout it lies in a folder of its own. */
function socketPlace(/** @type {string} */ dataFolder) {
  const inside = join(dataFolder, "mysql.sock");
  if (Buffer.byteLength(inside) <= 100) return { socketPath: inside };
  const folder = mkdtempSync(join(tmpdir(), "kelo-socket-"));
  return { socketPath: join(folder, "mysql.sock"), socketFolder: folder };
}
