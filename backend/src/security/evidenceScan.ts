// Has a virus scanner (clamd) look at evidence before it is released. Without a clean answer nothing is, whatever went wrong.
import { once } from "node:events";
import { connect as connectTcp, type Socket } from "node:net";
import { createHttpError, type HttpError, serviceUnavailable, unprocessable } from "../errors.js";
import { sha256Hex } from "./digest.js";
import { MAX_EVIDENCE_UPLOAD_BYTES } from "./uploadPayload.js";

export type EvidenceScan = { status: "clean"; sha256: string; scannedAt: string };

type Scanner = (bytes: Buffer, environment?: NodeJS.ProcessEnv) => Promise<EvidenceScan>;
type ScannerOptions = { connect?: typeof connectTcp; timeoutMs?: number; maxConcurrent?: number };

const chunkBytes = 65_536;
const longestReplyBytes = 4096;

export const scanEvidence: Scanner = createEvidenceScanner();

export function createEvidenceScanner({
  connect = connectTcp,
  timeoutMs = 30_000,
  maxConcurrent = 2,
}: ScannerOptions = {}): Scanner {
  let inProgress = 0;

  return async (bytes, environment = process.env) => {
    if (!Buffer.isBuffer(bytes) || bytes.length === 0 || bytes.length > MAX_EVIDENCE_UPLOAD_BYTES) {
      const message = "Evidence exceeds the supported scan size.";
      throw createHttpError(message, { status: 413, code: "EVIDENCE_SCAN_SIZE" });
    }
    const host = environment.KELO_CLAMD_HOST?.trim() ?? "";
    const port = Number(environment.KELO_CLAMD_PORT || 3310);
    if (!host || !Number.isInteger(port) || port < 1 || port > 65_535) throw unavailable();
    if (inProgress >= maxConcurrent) throw unavailable("EVIDENCE_SCAN_BUSY");

    const sha256 = sha256Hex(bytes);
    inProgress += 1;
    const socket = connect({ host, port });
    try {
      const reply = await withinTime(socket, timeoutMs, () => exchange(socket, bytes));
      if (reply !== "stream: OK") throw /^stream: .+ FOUND$/.test(reply) ? infected() : unavailable();
      return { status: "clean", sha256, scannedAt: new Date().toISOString() };
    } catch (error) {
      // Whoever records the refusal names the file by its content.
      throw Object.assign(isRefusal(error) ? error : unavailable(undefined, error), { evidenceSha256: sha256 });
    } finally {
      inProgress -= 1;
      socket.destroy();
    }
  };
}

/** Sends the content, never its name, and gives the scanner's one line. */
async function exchange(socket: Socket, bytes: Buffer): Promise<string> {
  let submitted = false;
  const reply = readReply(socket, () => submitted);
  const send = async () => {
    await once(socket, "connect");
    socket.write("zINSTREAM\0");
    for (let start = 0; start < bytes.length; start += chunkBytes) {
      const chunk = bytes.subarray(start, start + chunkBytes);
      socket.write(lengthPrefix(chunk.length));
      if (!socket.write(chunk)) await once(socket, "drain");
    }
    socket.write(lengthPrefix(0));
    submitted = true;
  };
  const [text] = await Promise.all([reply, send()]);
  return text;
}

/** An answer before everything was sent, or with something behind it, is not about this file. */
function readReply(socket: Socket, isSubmitted: () => boolean): Promise<string> {
  return new Promise((resolve, reject) => {
    let received = Buffer.alloc(0);
    socket.on("data", (data: Buffer) => {
      received = Buffer.concat([received, data]);
      const end = received.indexOf(0);
      if (received.length > longestReplyBytes) reject(new Error("The scanner's reply is too long."));
      else if (end === -1) return;
      else if (end !== received.length - 1 || !isSubmitted()) reject(new Error("The scanner's reply is out of place."));
      else resolve(received.toString("utf8", 0, end));
    });
    socket.on("error", reject);
    socket.on("close", () => reject(new Error("The scanner closed the connection.")));
  });
}

async function withinTime<Result>(socket: Socket, timeoutMs: number, work: () => Promise<Result>): Promise<Result> {
  let timedOut = false;
  const timer = setTimeout(() => {
    timedOut = true;
    socket.destroy();
  }, timeoutMs);
  try {
    return await work();
  } catch (error) {
    throw timedOut ? unavailable("EVIDENCE_SCAN_TIMEOUT") : error;
  } finally {
    clearTimeout(timer);
  }
}

function lengthPrefix(length: number): Buffer {
  const prefix = Buffer.alloc(4);
  prefix.writeUInt32BE(length);
  return prefix;
}

function infected(): HttpError {
  return unprocessable("This evidence was blocked by the malware scanner and cannot be released.", {
    code: "EVIDENCE_MALWARE_DETECTED",
  });
}

function unavailable(code = "EVIDENCE_SCAN_UNAVAILABLE", cause?: unknown): HttpError {
  const message = "Evidence scanning is temporarily unavailable. The file has not been released; try again later.";
  return serviceUnavailable(message, { code, cause });
}

function isRefusal(error: unknown): error is HttpError {
  return error instanceof Error && "code" in error && String(error.code).startsWith("EVIDENCE_");
}
