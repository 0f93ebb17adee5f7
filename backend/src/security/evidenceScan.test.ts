// The malware scan against a scanner that speaks clamd's protocol: only a clean answer about the whole file counts.
import { createHash, randomBytes } from "node:crypto";
import { createServer, type Socket } from "node:net";
import { afterAll, beforeAll, expect, test } from "vitest";
import { listenOnFreePort } from "../testing/connections.js";
import { createEvidenceScanner } from "./evidenceScan.js";

/** What the scanner does once it has the whole file. */
type Reply = (socket: Socket, content: Buffer) => unknown;

let reply: Reply;
/** Said at once, without ever reading the file. */
let prelude = "";
const server = createServer((socket) => {
  const received: Buffer[] = [];
  socket.on("error", () => {});
  if (prelude) {
    socket.pause().write(prelude);
    return;
  }
  socket.on("data", (data) => {
    received.push(data);
    // The closing chunk is nothing but its length.
    if (data.subarray(-4).equals(Buffer.alloc(4))) reply(socket, contentOf(Buffer.concat(received)));
  });
});

let port: number;
beforeAll(async () => {
  port = await listenOnFreePort(server);
});
afterAll(() => server.close());

// More than the system's own buffers hold.
const file = randomBytes(10 * 1024 * 1024);
const sha256 = createHash("sha256").update(file).digest("hex");
const settings = () => ({ KELO_CLAMD_HOST: "127.0.0.1", KELO_CLAMD_PORT: String(port) });
const say =
  (text: string): Reply =>
  (socket) =>
    socket.end(text);

test.each<{ scanner: string; says: Reply; first?: string; timeoutMs?: number; outcome: string }>([
  {
    scanner: "finds nothing",
    says: (socket, content) => socket.end(`stream: ${content.equals(file) ? "OK" : "lost"}\0`),
    outcome: "clean",
  },
  { scanner: "finds a virus", says: say("stream: Win.Test.EICAR_HDB-1 FOUND\0"), outcome: "EVIDENCE_MALWARE_DETECTED" },
  {
    scanner: "has its own limit",
    says: say("INSTREAM size limit exceeded. ERROR\0"),
    outcome: "EVIDENCE_SCAN_UNAVAILABLE",
  },
  { scanner: "says more", says: say("stream: OK\0stream: x FOUND\0"), outcome: "EVIDENCE_SCAN_UNAVAILABLE" },
  { scanner: "hangs up", says: say("stream: OK"), outcome: "EVIDENCE_SCAN_UNAVAILABLE" },
  { scanner: "rambles", says: say("x".repeat(5000)), outcome: "EVIDENCE_SCAN_UNAVAILABLE" },
  {
    scanner: "answers before it has the file",
    first: "stream: OK\0",
    says: () => {},
    outcome: "EVIDENCE_SCAN_UNAVAILABLE",
  },
  { scanner: "falls silent", says: () => {}, timeoutMs: 300, outcome: "EVIDENCE_SCAN_TIMEOUT" },
])("a scanner that $scanner: $outcome", async ({ says, first = "", timeoutMs, outcome }) => {
  reply = says;
  prelude = first;
  const scan = createEvidenceScanner({ timeoutMs })(file, settings());
  const result = await scan.catch((error) => error);
  expect(result.code ?? result.status).toBe(outcome);
  expect(result.evidenceSha256 ?? result.sha256).toBe(sha256);
});

test("without a scanner, or with two scans running, nothing is released", async () => {
  const scan = createEvidenceScanner();
  await expect(scan(file, {})).rejects.toMatchObject({ status: 503, code: "EVIDENCE_SCAN_UNAVAILABLE" });
  const nobodyThere = { KELO_CLAMD_HOST: "127.0.0.1", KELO_CLAMD_PORT: "1" };
  await expect(scan(file, nobodyThere)).rejects.toMatchObject({ code: "EVIDENCE_SCAN_UNAVAILABLE" });
  await expect(scan(Buffer.alloc(0), settings())).rejects.toMatchObject({ status: 413 });

  const scanning: Socket[] = [];
  reply = (socket) => scanning.push(socket);
  prelude = "";
  const running = [scan(file, settings()), scan(file, settings())];
  await expect(scan(file, settings())).rejects.toMatchObject({ code: "EVIDENCE_SCAN_BUSY" });
  await expect.poll(() => scanning).toHaveLength(2);
  for (const socket of scanning) socket.destroy();
  expect((await Promise.allSettled(running)).map(({ status }) => status)).toEqual(["rejected", "rejected"]);
  reply = say("stream: OK\0");
  await expect(scan(file, settings())).resolves.toMatchObject({ status: "clean" });
});

/** What the chunks of an INSTREAM command hold. */
function contentOf(received: Buffer): Buffer {
  const command = "zINSTREAM\0";
  expect(received.toString("latin1", 0, command.length)).toBe(command);
  const chunks: Buffer[] = [];
  let offset = command.length;
  while (offset < received.length) {
    const length = received.readUInt32BE(offset);
    chunks.push(received.subarray(offset + 4, offset + 4 + length));
    offset += 4 + length;
  }
  return Buffer.concat(chunks);
}
