// Reads the settings file into the environment, before anything else looks there.
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { parseEnv } from "node:util";
import { installationRoot } from "../../lib/installationRoot.js";
import { errorMessage } from "./errors.js";
import { logger } from "./logging.js";
import { privateFile } from "./security/privateFiles.js";

/** What stands in the file holds, whatever the process inherited. */
export async function loadSettingsFile(): Promise<void> {
  const desktopPath = process.env.DESKTOP_ENV_PATH?.trim();
  // The start script has read the file. What it gives goes before it: a test's server must not find the company's database.
  if (!desktopPath && process.env.KELO_SETTINGS_GIVEN === "1") return;
  const path = desktopPath || join(installationRoot, ".env");
  if (!existsSync(path)) {
    logger.warn(
      desktopPath
        ? "No backend.env yet (first run or not provisioned)"
        : "Missing repo .env; copy .env.example to .env at the repo root.",
      { path },
    );
    return;
  }
  // It holds passwords.
  await privateFile(path);
  // Whoever started the server looks for it at the port it gave.
  const givenPort = desktopPath ? undefined : process.env.PORT?.trim();
  try {
    Object.assign(process.env, parseEnv(readFileSync(path, "utf8")));
  } catch (error) {
    logger.warn("Settings file could not be read", { message: errorMessage(error), path });
  }
  if (givenPort) process.env.PORT = givenPort;
}
