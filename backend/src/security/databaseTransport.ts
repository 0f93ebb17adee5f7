// Connections to a database that nobody can listen to or stand in for: where a certificate is known, the server must prove itself.
import { readFileSync } from "node:fs";
import { isAbsolute } from "node:path";
import { isDesktopRuntime, isProduction } from "../runtimeKind.js";

export type DatabaseConnectionOptions = {
  host?: string;
  port?: number;
  user?: string;
  password?: string;
  database?: string;
  socketPath?: string;
  connectTimeout?: number;
};

/** The desktop's own database is reached from its own machine alone, unless the operator wants more. */
export function tlsRequired(environment: NodeJS.ProcessEnv = process.env): boolean {
  return (
    environment.KELO_DB_TLS_REQUIRED?.trim() === "1" || (isProduction(environment) && !isDesktopRuntime(environment))
  );
}

/** The address with the certificate that its server must be signed by, where there is one. */
export function secureDatabaseUrl(address: string): string {
  const url = new URL(address);
  const certificate = trustedCertificate(url);
  if (!certificate) return address;
  url.searchParams.set("sslcert", certificate);
  url.searchParams.set("sslaccept", "strict");
  return url.toString();
}

/** What the MySQL driver needs for a database address, or for options that someone has put together. */
export function mysqlConnectionOptions(target: string | DatabaseConnectionOptions) {
  const certificate = trustedCertificate(typeof target === "string" ? new URL(target) : null);
  return {
    ...(typeof target === "string" ? addressOptions(new URL(target)) : target),
    ...(certificate
      ? { ssl: { ca: readFileSync(certificate, "utf8"), rejectUnauthorized: true, minVersion: "TLSv1.2" as const } }
      : // Without TLS the server's public key must be asked for, or no account can sign in.
        { allowPublicKeyRetrieval: true }),
    multipleStatements: false,
    permitLocalInfile: false,
    connectTimeout: 10_000,
  };
}

/** The outside world learns that the database is away, not why. */
export function publicDatabaseHealth(health?: { ok: boolean } | null) {
  if (health?.ok) return { code: null, message: null };
  return { code: "DATABASE_UNAVAILABLE", message: "Database temporarily unavailable" };
}

function addressOptions(url: URL): DatabaseConnectionOptions {
  const database = decodeURIComponent(url.pathname.slice(1));
  return {
    host: url.hostname.replace(/^\[|\]$/g, ""),
    port: Number(url.port || 3306),
    user: decodeURIComponent(url.username),
    password: decodeURIComponent(url.password),
    ...(database ? { database } : {}),
  };
}

function trustedCertificate(url: URL | null): string | null {
  const configured = process.env.KELO_DB_TLS_CA_FILE?.trim();
  if (configured && !isAbsolute(configured)) throw new Error("KELO_DB_TLS_CA_FILE must be an absolute path");
  const certificate = configured || url?.searchParams.get("sslcert") || null;
  if (certificate || !tlsRequired()) return certificate;
  throw Object.assign(new Error("Verified database TLS requires a CA certificate"), { code: "DATABASE_TLS_REQUIRED" });
}
