// @ts-check
// People who sign in all at once, and what it costs each request to know who asks.
import { randomUUID } from "node:crypto";
import { setTimeout as wait } from "node:timers/promises";
import bcrypt from "bcrypt";
import { withConnection } from "../databaseConnection.mjs";
import { requestsPerSecond } from "../load.mjs";
import { Problem } from "../problem.mjs";

const password = randomUUID();

/** @param {import("../bench.mjs").BenchedProgram} program @param {import("../bench.mjs").Row} row */
export async function measure({ address, databaseUrl }, row) {
  const email = await makeOwner(address, databaseUrl);
  const signIn = () => ask(address, "/auth/login", { email, password });

  const seconds = 5;
  const until = performance.now() + seconds * 1000;
  let signedIn = 0;
  let longestPause = 0;
  const people = Array.from({ length: 8 }, async () => {
    for (; performance.now() < until; signedIn += 1) await signIn();
  });
  // Asks for nothing that needs work: what it waits for is the server's one thread.
  while (performance.now() < until) {
    const askedAt = performance.now();
    await (await fetch(`${address}/healthz`)).text();
    longestPause = Math.max(longestPause, performance.now() - askedAt);
    await wait(2);
  }
  await Promise.all(people);
  row("Sign-ins with a password", signedIn / seconds, "a second");
  row("Longest pause for others meanwhile", longestPause, "ms");

  const { token } = await signIn();
  // Both are refused, one for want of a token and one right after the person is known: between them lies just that.
  const milliseconds = async (/** @type {number} */ status, /** @type {Record<string, string>} */ headers = {}) =>
    1000 / (await requestsPerSecond(address, "/reports/any/export", { connections: 1, seconds: 3, headers, status }));
  const known = await milliseconds(403, { Authorization: `Bearer ${token}` });
  row("Added to a request by knowing who asks", known - (await milliseconds(401)), "ms");
}

/** With every right there is, since each of them is read with each request. */
async function makeOwner(/** @type {string} */ address, /** @type {string} */ databaseUrl) {
  // The first attempt to sign in makes the organisation and its roles.
  await fetch(`${address}/auth/login`, jsonBody({ email: "nobody", password }));
  const email = `${randomUUID()}@bench.example`;
  await withConnection(databaseUrl, async (connection) => {
    const { insertId } = await connection.query(
      `INSERT INTO User (organizationId, email, name, passwordHash, updatedAt)
       SELECT id, ?, 'Owner', ?, NOW(3) FROM Organization LIMIT 1`,
      [email, bcrypt.hashSync(password, 12)],
    );
    const role = "SELECT ?, id FROM Role WHERE name = 'owner'";
    await connection.query(`INSERT INTO UserRole (userId, roleId) ${role}`, [insertId]);
  });
  return email;
}

/** @returns {Promise<{ token?: string }>} */
async function ask(/** @type {string} */ address, /** @type {string} */ path, /** @type {object} */ body) {
  const answer = await fetch(`${address}${path}`, jsonBody(body));
  if (!answer.ok) throw new Problem(`${path} answered ${answer.status}: ${await answer.text()}`);
  return JSON.parse(await answer.text());
}

function jsonBody(/** @type {object} */ body) {
  // A browser would get a cookie, and this looks like one otherwise.
  const headers = { "Content-Type": "application/json", "X-Kelo-Client-Platform": "desktop" };
  return { method: "POST", headers, body: JSON.stringify(body) };
}
