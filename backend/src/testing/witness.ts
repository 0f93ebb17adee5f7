// An outside witness as its operator would run it: an HTTPS server around its store, which a test can make misbehave.
import { generateKeyPairSync } from "node:crypto";
import { readFileSync, writeFileSync } from "node:fs";
import { createServer } from "node:https";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { field } from "../errors.js";
import type { WitnessReceipt } from "../services/frame/auditCheckpoint.js";
import { openWitnessStore } from "../services/frame/auditWitnessStore.js";
import { listenOnFreePort } from "./connections.js";
import { createTlsCertificate } from "./tlsCertificate.js";

/**
 * Starting a witness makes a signing key pair and a TLS certificate in the given folder, opens the
 * store there and serves it on a free local port. A request with the expected bearer token either
 * asks for the status or has its JSON body appended, and the answer is the store's receipt unless
 * `misbehave` is set. The `settings` stay empty until the port is known, and `stop` closes both
 * the server and the store.
 */
const token = "only-for-tests-and-never-anywhere-else";

export async function startWitness(folder: string) {
  const { privateKey, publicKey } = generateKeyPairSync("ed25519", {
    privateKeyEncoding: { type: "pkcs8", format: "pem" },
    publicKeyEncoding: { type: "spki", format: "pem" },
  });
  const publicKeyPath = join(folder, "witness.pem");
  writeFileSync(publicKeyPath, publicKey);
  const { certificatePath, keyPath } = createTlsCertificate(folder);
  const store = await openWitnessStore({ directory: join(folder, "witness"), privateKey });
  const witness = {
    store,
    /** What it sends in place of a receipt. */
    misbehave: null as ((receipt: WitnessReceipt) => string) | null,
    settings: {} as Record<string, string>,
    // Connections kept alive would hold back the callback of `close`, so they are cut first. The
    // store closes last, after the server has ended.
    stop: async () => {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      store.close();
    },
  };

  const tls = { cert: readFileSync(certificatePath), key: readFileSync(keyPath) };
  const server = createServer(tls, async (request, response) => {
    try {
      if (request.headers.authorization !== `Bearer ${token}`) throw new Error("Unknown caller");
      if (request.url === "/v1/status") return response.end(JSON.stringify({ ok: true, keyId: store.keyId }));
      const receipt = store.append(JSON.parse(await text(request)));
      // The entry is appended before `misbehave` is asked, so a spoilt answer does not mean that
      // the store is unchanged.
      response.end(witness.misbehave ? witness.misbehave(receipt) : JSON.stringify(receipt));
    } catch (error) {
      // An error that carries a status answers with it; one without, such as a body that is not
      // JSON, answers 500.
      response.statusCode = Number(field(error, "status") ?? 500);
      response.end();
    }
  });
  const port = await listenOnFreePort(server);
  witness.settings = {
    KELO_AUDIT_WITNESS_URL: `https://127.0.0.1:${port}`,
    KELO_AUDIT_WITNESS_TOKEN: token,
    KELO_AUDIT_WITNESS_PUBLIC_KEY_FILE: publicKeyPath,
    KELO_DB_TLS_CA_FILE: certificatePath,
  };
  return witness;
}
