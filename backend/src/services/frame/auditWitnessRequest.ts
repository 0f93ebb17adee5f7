// One question to the outside witness. Its address, certificate and key are those that the settings pin, read anew each time.
import { createPublicKey, type KeyObject } from "node:crypto";
import { readFileSync } from "node:fs";
import { type Agent, type RequestOptions, request as sendRequest } from "node:https";
import { serviceUnavailable } from "../../errors.js";

/**
 * Counts the time in which the socket carries nothing, not the whole length of a request, so an
 * answer that keeps arriving may take longer.
 */
const silenceMilliseconds = 5000;
/**
 * An answer of exactly 16,384 bytes still passes; one byte more ends the request.
 */
const largestAnswerBytes = 16_384;

export type WitnessAnswer = { answer: unknown; publicKey: KeyObject };

/** With a body it is a POST, without one a GET. */
export async function askWitness(path: string, body?: unknown, agent?: Agent): Promise<WitnessAnswer> {
  // Read before anything is sent, so a missing setting rejects the promise without a connection
  // being opened.
  const { origin, token, publicKey, certificateAuthority } = readConfiguration();
  // The empty text doubles as the sign that there is no body: the method and the content headers
  // below depend on it.
  const text = body === undefined ? "" : JSON.stringify(body);
  // A caller with many checkpoints passes its own agent to reuse one connection. Without one,
  // `false` gives this request a connection of its own.
  const answer = await send(
    new URL(path, origin),
    {
      method: text ? "POST" : "GET",
      headers: {
        authorization: `Bearer ${token}`,
        ...(text ? { "content-type": "application/json", "content-length": Buffer.byteLength(text) } : {}),
      },
      ca: certificateAuthority,
      rejectUnauthorized: true,
      minVersion: "TLSv1.2",
      agent: agent ?? false,
    },
    text,
  );
  // Parsing throws on anything but JSON, which the caller sees as a failed request. The key goes
  // back with the answer so that a receipt is checked against the key read for this very request.
  return { answer: JSON.parse(answer), publicKey };
}

function readConfiguration() {
  const { KELO_AUDIT_WITNESS_URL, KELO_AUDIT_WITNESS_TOKEN, KELO_AUDIT_WITNESS_PUBLIC_KEY_FILE, KELO_DB_TLS_CA_FILE } =
    process.env;
  // An unset or malformed address becomes null, and so ends in the same error below as a wrong
  // protocol.
  const origin = URL.canParse(KELO_AUDIT_WITNESS_URL ?? "") ? new URL(KELO_AUDIT_WITNESS_URL ?? "") : null;
  // Whatever stands beside the origin makes the address differ from it.
  if (origin?.protocol !== "https:" || origin.href !== `${origin.origin}/`) {
    throw new Error("Audit witness requires a verified HTTPS origin");
  }
  const token = KELO_AUDIT_WITNESS_TOKEN ?? "";
  if (token.length < 32) throw new Error("Audit witness token is required");
  const publicKey = createPublicKey(readFileSync(KELO_AUDIT_WITNESS_PUBLIC_KEY_FILE ?? ""));
  if (publicKey.asymmetricKeyType !== "ed25519") throw new Error("Audit witness public key must be Ed25519");
  return { origin, token, publicKey, certificateAuthority: readFileSync(KELO_DB_TLS_CA_FILE ?? "") };
}

function send(url: URL, options: RequestOptions, body: string): Promise<string> {
  return new Promise((resolve, reject) => {
    const request = sendRequest(url, options, (response) => {
      const chunks: Buffer[] = [];
      let size = 0;
      response.on("data", (chunk: Buffer) => {
        size += chunk.length;
        chunks.push(chunk);
        // Checked on each chunk, so an endless answer is cut off instead of filling the memory.
        // The error handlers then reject the promise.
        if (size > largestAnswerBytes) request.destroy(new Error("Witness response is too large"));
      });
      response.on("error", reject);
      response.on("end", () => {
        // The text of any other status is dropped, and the caller learns only the code.
        if (response.statusCode === 200) return resolve(Buffer.concat(chunks).toString());
        reject(serviceUnavailable("Audit witness is unavailable", { code: "AUDIT_WITNESS_UNAVAILABLE" }));
      });
    });
    request.setTimeout(silenceMilliseconds, () => request.destroy(new Error("Audit witness timed out")));
    request.on("error", reject);
    request.end(body);
  });
}
