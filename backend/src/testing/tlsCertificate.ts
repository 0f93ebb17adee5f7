// A certificate for this machine, which only those trust who are handed it: for tests of what speaks TLS.
import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

export type TlsCertificate = { certificatePath: string; keyPath: string };

export const loopbackAddresses = Array.from({ length: 100 }, (_, index) => `127.0.0.${index + 1}`);

/**
 * Makes one that every test worker trusts, for the program as it is has nobody to hand it another. Node.js reads whom to trust
 * when it starts, so this comes before the workers do.
 */
export function trustTestCertificate(): void {
  if (process.env.KELO_TEST_CERTIFICATE) return;
  const folder = mkdtempSync(join(tmpdir(), "kelo-test-certificate-"));
  process.once("exit", () => rmSync(folder, { recursive: true, force: true }));
  process.env.KELO_TEST_CERTIFICATE = folder;
  process.env.NODE_EXTRA_CA_CERTS = createTlsCertificate(folder, loopbackAddresses).certificatePath;
}

export function trustedTestCertificate(): TlsCertificate {
  return certificateIn(process.env.KELO_TEST_CERTIFICATE ?? "");
}

export function createTlsCertificate(folder: string, addresses: readonly string[] = ["127.0.0.1"]): TlsCertificate {
  const { certificatePath, keyPath } = certificateIn(folder);
  const words = `req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 2 -subj /CN=localhost
    -addext subjectAltName=${addresses.map((address) => `IP:${address},`).join("")}DNS:localhost`.split(/\s+/);
  execFileSync("openssl", [...words, "-keyout", keyPath, "-out", certificatePath], { stdio: "ignore" });
  return { certificatePath, keyPath };
}

function certificateIn(folder: string): TlsCertificate {
  return { certificatePath: join(folder, "tls-certificate.pem"), keyPath: join(folder, "tls-key.pem") };
}
