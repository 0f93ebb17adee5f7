// Seals, opens, checksums and writes out backups and large files on a thread of its own.
import { parentPort } from "node:worker_threads";
import { createHttpError, field } from "../errors.js";
import { decryptBackupPayload, encryptBackupPayload } from "../services/backup/backupCrypto.service.js";
import { verifySnapshotChecksum, withEmbeddedChecksum } from "../services/backup/backupIntegrity.service.js";
import { toCsv } from "../services/frame/csvIo.service.js";
import { answerRequests } from "../services/frame/workerThread.js";

type Protected = { json: string; password: string };
type Portable =
  { format: "json"; json: string } | { format: "csv"; rows: Parameters<typeof toCsv>[0]; columns?: readonly string[] };

answerRequests(parentPort, {
  export: discreetly(({ json, password }: Protected) => {
    const snapshot = withEmbeddedChecksum(JSON.parse(json));
    const envelope = encryptBackupPayload(JSON.stringify(snapshot), password);
    return { body: JSON.stringify(envelope), checksum: snapshot.checksum };
  }),
  encrypt: discreetly(({ json, password }: Protected) => encryptBackupPayload(json, password)),
  // What does not open is a wrong password or a damaged file, and no fault of the server.
  decrypt: discreetly(
    ({ envelope, password }: { envelope: unknown; password: string }) => decryptBackupPayload(envelope, password),
    400,
  ),
  checksum: discreetly(({ json }: { json: string }) => withEmbeddedChecksum(JSON.parse(json))),
  verify: discreetly(({ json }: { json: string }) => verifySnapshotChecksum(JSON.parse(json))),
  portable: discreetly((file: Portable) =>
    file.format === "json"
      ? JSON.stringify(JSON.parse(file.json), null, 2)
      : toCsv(file.rows, { columns: file.columns }),
  ),
});

/** Whatever goes wrong, no text of a library leaves the thread: it could carry the password or the company's data. */
function discreetly<Payload, Result>(work: (payload: Payload) => Result, failureStatus = 500) {
  return (payload: Payload): Result => {
    try {
      return work(payload);
    } catch (error) {
      const [code, status] = [field(error, "code"), field(error, "status")];
      throw createHttpError("Backup processing failed.", {
        code: code ? String(code) : "BACKUP_WORK_FAILED",
        status: typeof status === "number" ? status : failureStatus,
      });
    }
  };
}
