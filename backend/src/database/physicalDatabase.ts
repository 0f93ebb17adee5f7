// Which physical database a client speaks to: two clients of one database are told to be the same, whoever they sign in as.
import { randomUUID } from "node:crypto";
import { field } from "../errors.js";
import type { AnyClient } from "./clientTypes.js";

const physicalDatabase = Symbol("physicalDatabase");
const loopbackHosts = new Set(["localhost", "127.0.0.1", "[::1]"]);

/** Whatever is made of the client, its transactions included, tells the same. */
export function withPhysicalDatabase<Client extends object>(client: Client, databaseUrl: string): Client {
  return Object.assign(client, { [physicalDatabase]: physicalDatabaseAt(databaseUrl) });
}

export function physicalDatabaseOf(client: AnyClient): string {
  return String(field(client, physicalDatabase));
}

function physicalDatabaseAt(databaseUrl: string): string {
  try {
    const { protocol, hostname, port, pathname } = new URL(databaseUrl);
    const host = loopbackHosts.has(hostname.toLowerCase()) ? "loopback" : hostname.toLowerCase();
    return JSON.stringify([protocol, host, port || "3306", decodeURIComponent(pathname)]);
  } catch {
    // Nothing can be said of it but that it is no other.
    return randomUUID();
  }
}
