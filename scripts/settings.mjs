// @ts-check
// What a person can set, from the environment or the file .env; README.md explains each.
import { existsSync, readFileSync } from "node:fs";
import { resolve } from "node:path";
import util from "node:util";
import { inCheckout } from "./checkout.mjs";
import { Problem } from "./problem.mjs";

/**
 * The environment of the program: what is set for this very start goes before the file.
 * @returns {NodeJS.ProcessEnv}
 */
function readEnvironment() {
  const path = inCheckout(".env");
  return { ...(existsSync(path) ? util.parseEnv(readFileSync(path, "utf8")) : {}), ...process.env };
}

export function readSettings(environment = readEnvironment()) {
  const port = Number(environment.PORT || 5001);
  if (!Number.isInteger(port) || port < 1 || port > 65_535) {
    throw new Problem(`PORT is "${environment.PORT}", but a port is a whole number from 1 to 65535.`);
  }
  return {
    environment,
    port,
    // Not HOST: some shells set that to the machine's name, which would open the books to the network.
    host: environment.KELO_BACKEND_HOST?.trim() || "127.0.0.1",
    dataRoot: resolve(inCheckout(), environment.KELO_DATA_DIR?.trim() || ".data"),
    databaseUrl: environment.DATABASE_URL?.trim() || undefined,
    opensAddress: environment.KELO_NO_OPEN !== "1",
  };
}
