// Sealing, opening, checksumming and writing out large files, on two threads of their own. Nobody waits in line: whoever finds
// both busy is told so at once.
import { field, serviceUnavailable } from "../../errors.js";
import { BoundedWorkerPool } from "../frame/boundedWorkerPool.js";
import { workerScript } from "../frame/workerThread.js";
import type { SnapshotVerification } from "./backupIntegrity.service.js";

export type WorkOptions = { signal?: AbortSignal };
export type BackupTask = (typeof tasks)[number];
type Row = readonly unknown[] | Readonly<Record<string, unknown>>;

const tasks = ["export", "encrypt", "decrypt", "verify", "checksum", "portable"] as const;
const maxInputBytes = 40 * 1024 * 1024;
/** An export holds a whole company in memory, from reading it to the last byte sent. */
const mostSnapshots = 2;
const busyCodes = new Set([
  "BACKGROUND_BUSY",
  "BACKGROUND_POOL_CLOSED",
  "BACKGROUND_WORKER_FAILED",
  "BACKGROUND_WORKER_EXITED",
]);

let pool: BoundedWorkerPool | null = null;
let snapshots = 0;

export async function run<Result>(task: BackupTask, payload: unknown, options: WorkOptions = {}): Promise<Result> {
  try {
    return await workers().run<Result>(task, payload, options);
  } catch (error) {
    throw busyCodes.has(String(field(error, "code"))) ? busy() : error;
  }
}

/** The sealed file, and the checksum of what is in it. */
export async function prepareExport(
  snapshot: object,
  password: string,
  options?: WorkOptions,
): Promise<{ body: string; checksum: string }> {
  return run("export", { json: jsonText(snapshot), password }, options);
}

export async function withChecksum(
  snapshot: object,
  options?: WorkOptions,
): Promise<Record<string, unknown> & { checksum: string; checksumAlgo: "sha256" }> {
  return run("checksum", { json: jsonText(snapshot) }, options);
}

export async function verify(snapshot: unknown, options?: WorkOptions): Promise<SnapshotVerification> {
  return run("verify", { json: jsonText(snapshot) }, options);
}

/** The text of a large file, letter for letter as the server's own thread would write it. */
export async function serialize(
  rows: readonly Row[],
  format: "json" | "csv",
  columns?: readonly string[],
  options?: WorkOptions,
): Promise<string> {
  if (format === "json") return run("portable", { json: jsonText(rows), format }, options);
  return run("portable", { rows: rows.map(plainRow), format, columns }, options);
}

/** Takes a place before the company is read. Give it back, once or more, when the request has ended in whatever way. */
export function reserveSnapshot(): () => void {
  if (snapshots >= mostSnapshots) throw busy();
  snapshots += 1;
  let isHeld = true;
  return () => {
    if (isHeld) snapshots -= 1;
    isHeld = false;
  };
}

export async function closeBackupWorkers(): Promise<void> {
  const closing = pool;
  pool = null;
  await closing?.close();
}

function workers(): BoundedWorkerPool {
  pool ??= new BoundedWorkerPool({
    filename: workerScript("backup.worker"),
    tasks,
    size: 2,
    maxQueue: 0,
    maxInputBytes,
    maxQueuedBytes: maxInputBytes,
    timeoutMs: 60_000,
    memoryMb: 256,
  });
  return pool;
}

/** As it will stand in the file: dates and amounts become text once, before any checksum is taken. */
function jsonText(value: unknown): string {
  const text: string | undefined = JSON.stringify(value);
  if (text === undefined) throw new Error("Cannot serialize backup data");
  return text;
}

function plainRow(row: Row): Row {
  if (isCells(row)) return row.map(plainCell);
  return Object.fromEntries(Object.entries(row).map(([name, cell]) => [name, plainCell(cell)]));
}

const isCells = (row: Row): row is readonly unknown[] => Array.isArray(row);

const plainCell = (cell: unknown) =>
  cell === null || cell === undefined || typeof cell === "number" ? cell : String(cell);

const busy = () => serviceUnavailable("Backup processing is busy. Try again shortly.", { code: "BACKUP_CRYPTO_BUSY" });
