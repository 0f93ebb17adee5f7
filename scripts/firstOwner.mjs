// @ts-check
// Lets the person at this machine, and nobody else, register the owner while the company has none.
import { createHash, randomBytes } from "node:crypto";
import { createInterface } from "node:readline/promises";
import { withConnection } from "./databaseConnection.mjs";

const validMilliseconds = 15 * 60 * 1000;

/**
 * The page to register on, and what tells the API to let its holder do so; nothing once there is a user.
 * @param {string} databaseUrl
 * @param {NodeJS.ProcessEnv} environment
 */
export async function firstOwnerInvitation(databaseUrl, environment) {
  const users = await withConnection(databaseUrl, (connection) => connection.query("SELECT id FROM `User` LIMIT 1"));
  if (users.length > 0) return undefined;

  const email = environment.KELO_OWNER_SETUP_EMAIL?.trim() || (await askForEmail()) || "owner@kelo.local";
  const token = randomBytes(32).toString("base64url");
  return {
    // Behind the "#", so that neither token nor address is ever sent with the page or written into a log.
    path: `/setup/first-run#${new URLSearchParams({ setup: token, email })}`,
    environment: {
      KELO_OWNER_SETUP_TOKEN_HASH: createHash("sha256").update(token).digest("hex"),
      KELO_OWNER_SETUP_EXPIRES_AT: new Date(Date.now() + validMilliseconds).toISOString(),
      KELO_OWNER_SETUP_EMAIL: email,
    },
  };
}

async function askForEmail() {
  if (!process.stdin.isTTY || !process.stdout.isTTY) return "";
  const terminal = createInterface({ input: process.stdin, output: process.stdout });
  // The terminal hands Ctrl-C to the question, not to the process.
  terminal.on("SIGINT", () => process.kill(process.pid, "SIGINT"));
  try {
    for (;;) {
      const answer = (await terminal.question("Your e-mail address, to sign in as the owner: ")).trim();
      if (answer === "" || /^\S+@\S+$/.test(answer)) return answer;
      console.log(`"${answer}" is no e-mail address.`);
    }
  } finally {
    terminal.close();
  }
}
