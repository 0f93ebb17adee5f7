// @ts-check
// Starts the built API server with the web client behind it, and answers once it does.
import { hkdfSync } from "node:crypto";
import { closeSync, existsSync, openSync, readFileSync, renameSync } from "node:fs";
import { join } from "node:path";
import { answersHealthy } from "./address.mjs";
import { clientFolder, serverEntry } from "./build.mjs";
import { lastLines } from "./commands.mjs";
import { Problem } from "./problem.mjs";
import { startTethered } from "./tether.mjs";

/**
 * @param {{ databaseUrl: string, authSecret: string, host?: string, port: number, dataRoot: string, environment?: NodeJS.ProcessEnv, removeAfter?: string }} given
 * `dataRoot` is the folder for every file that the API keeps, with a folder `logs` in it.
 */
export async function startApi(given) {
  const { databaseUrl, authSecret, host = "127.0.0.1", port, dataRoot, environment = {}, removeAfter } = given;
  const address = `http://${host.includes(":") ? `[${host}]` : host}:${port}`;
  // By its name: browsers keep passkeys for names, never for bare numbers.
  const ownAddress = `http://localhost:${port}`;
  const publicAddress = environment.KELO_APP_BASE_URL?.trim() || ownAddress;
  if (!URL.canParse(publicAddress)) {
    throw new Problem(
      `KELO_APP_BASE_URL must be a whole address such as https://books.example.com, not "${publicAddress}".`,
    );
  }
  const logPath = join(dataRoot, "logs", "api.log");
  if (existsSync(logPath)) renameSync(logPath, `${logPath}.1`);
  const log = openSync(logPath, "w", 0o600);
  const server = startTethered(process.execPath, ["--enable-source-maps", serverEntry], {
    output: log,
    removeAfter,
    env: {
      AUTH_SECRET: authSecret,
      KELO_AUDIT_DATA_DIR: join(dataRoot, "audit"),
      KELO_AUDIT_ANCHOR_DIR: join(dataRoot, "audit-anchors"),
      KELO_RECONCILE_DATA_DIR: join(dataRoot, "reconciliation"),
      KELO_LOCAL_RESTORE_POINT_DIR: join(dataRoot, "restore-points"),
      KELO_BACKUP_STATUS_DIR: join(dataRoot, "backup-status"),
      // A passkey belongs to the name under which people open the program.
      WEBAUTHN_ORIGINS: new URL(publicAddress).origin,
      WEBAUTHN_RP_ID: new URL(publicAddress).hostname,
      KELO_APP_BASE_URL: ownAddress,
      // Whom Google has asked for consent comes back to where people open the program.
      SSO_CALLBACK_BASE_URL: publicAddress,
      SSO_FRONTEND_REDIRECT_BASE: publicAddress,
      EMAIL_CONTENT_ENCRYPTION_KEY: emailKey(authSecret),
      ...environment,
      KELO_SETTINGS_GIVEN: "1",
      DATABASE_URL: databaseUrl,
      HOST: host,
      PORT: String(port),
      KELO_WEB_DIST_DIR: clientFolder,
    },
  });
  closeSync(log);
  if (!(await answersHealthy(address, server.hasExited))) {
    const output = readFileSync(logPath, "utf8");
    if (output.includes("EADDRINUSE")) throw portTaken(port);
    throw new Problem(`The API server did not start.\n\n${lastLines(output)}\n\nIts log: ${logPath}`);
  }
  return { ...server, address, logPath };
}

/** Made from a secret that is kept already. With another label, letters that wait to be sent could no longer be opened. */
function emailKey(/** @type {string} */ authSecret) {
  return Buffer.from(hkdfSync("sha256", authSecret, "", "kelo:email-content:v1", 32)).toString("hex");
}

export function portTaken(/** @type {number} */ port) {
  return new Problem(
    `Port ${port} is taken by another program. End that program, or start on another port: PORT=${port + 1} npm start`,
  );
}
