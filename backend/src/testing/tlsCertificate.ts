// A certificate for this machine, which only those trust who are handed it: for tests of what speaks TLS.
import { execFileSync } from "node:child_process";
import { join } from "node:path";

export type TlsCertificate = { certificatePath: string; keyPath: string };

export function createTlsCertificate(folder: string): TlsCertificate {
  const certificatePath = join(folder, "tls-certificate.pem");
  const keyPath = join(folder, "tls-key.pem");
  const words = `req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 2 -subj /CN=localhost
    -addext subjectAltName=IP:127.0.0.1,DNS:localhost`.split(/\s+/);
  execFileSync("openssl", [...words, "-keyout", keyPath, "-out", certificatePath], { stdio: "ignore" });
  return { certificatePath, keyPath };
}
