// @ts-check
// One plain connection to a database, for the work around the API: migrations and the look whether there is an owner.
import { readFileSync } from "node:fs";
import { Problem } from "./problem.mjs";

/**
 * Closed in any case: a connection that is open when its server stops would end the whole process.
 * @template Result
 * @param {string} databaseUrl
 * @param {(connection: import("mariadb").Connection) => Promise<Result>} work
 */
export async function withConnection(databaseUrl, work) {
  const connection = await connect(databaseUrl);
  try {
    return await work(connection);
  } finally {
    await connection.end();
  }
}

/**
 * @param {string} databaseUrl
 * @returns {Promise<import("mariadb").Connection>}
 */
export async function connect(databaseUrl) {
  // Loaded when it is needed: the packages may have been installed a moment ago.
  const { createConnection } = await import("mariadb");
  const url = new URL(databaseUrl);
  const certificate = process.env.KELO_DB_TLS_CA_FILE?.trim() || url.searchParams.get("sslcert");
  const connecting = createConnection({
    host: url.hostname.replace(/^\[|\]$/g, ""),
    port: Number(url.port || 3306),
    user: decodeURIComponent(url.username),
    password: decodeURIComponent(url.password),
    database: decodeURIComponent(url.pathname.slice(1)),
    connectTimeout: 10_000,
    timezone: "Z",
    ...(certificate ? { ssl: { ca: readFileSync(certificate, "utf8"), rejectUnauthorized: true } } : {}),
    // On this machine nobody sits between us and the server, who could hand out a key of their own.
    allowPublicKeyRetrieval: ["127.0.0.1", "localhost", "[::1]"].includes(url.hostname),
  });
  return connecting.catch((error) => {
    throw new Problem(`The database at ${url.host} cannot be used: ${error.sqlMessage ?? error.message}`);
  });
}
