// The second door of a desktop that shares its books in the office: HTTPS on a private address, with the operator's certificate.
import { lstatSync, readFileSync } from "node:fs";
import { isIPv4 } from "node:net";
import { isAbsolute } from "node:path";
import { createSecureContext } from "node:tls";

export type LanTlsOptions = {
  host: string;
  port: number;
  options: { cert: Buffer; key: Buffer; minVersion: "TLSv1.2" };
};

/** Null while sharing is off. Settings that would not work, or would open the door to the internet, are refused. */
export function lanTlsOptions(environment: NodeJS.ProcessEnv = process.env): LanTlsOptions | null {
  if (environment.KELO_LAN_TLS_ENABLED !== "1") return null;
  const host = environment.KELO_LAN_TLS_HOST?.trim() ?? "";
  const port = Number(environment.KELO_LAN_TLS_PORT);
  if (!privateIpv4(host) || !Number.isInteger(port) || port < 1024 || port > 65_535) {
    throw new Error("LAN HTTPS needs a private bind address and a valid port");
  }
  const cert = readOperatorFile(environment.KELO_LAN_TLS_CERT_FILE);
  const key = readOperatorFile(environment.KELO_LAN_TLS_KEY_FILE);
  const options = { cert, key, minVersion: "TLSv1.2" } as const;
  // Fails here, while there is someone to tell, when the two do not belong together.
  createSecureContext(options);
  return { host, port, options };
}

export function privateIpv4(host: string): boolean {
  return isIPv4(host) && /^(10|127|192\.168|172\.(1[6-9]|2\d|3[01]))\./.test(host);
}

function readOperatorFile(path = ""): Buffer {
  if (!isAbsolute(path) || !lstatSync(path).isFile()) {
    throw new Error("LAN HTTPS needs operator-managed certificate and key files");
  }
  return readFileSync(path);
}
