// @ts-check
// People who sign in all at once, and what it costs each request to know who asks.
import { setTimeout as wait } from "node:timers/promises";
import { jsonBody, makeOwner } from "../benchOwner.mjs";
import { requestsPerSecond } from "../load.mjs";
import { Problem } from "../problem.mjs";

/** @param {import("../bench.mjs").BenchedProgram} program @param {import("../bench.mjs").Row} row */
export async function measure({ address, databaseUrl }, row) {
  const owner = await makeOwner(address, databaseUrl);
  const signIn = () => ask(address, "/auth/login", owner);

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

/** @returns {Promise<{ token?: string }>} */
async function ask(/** @type {string} */ address, /** @type {string} */ path, /** @type {object} */ body) {
  const answer = await fetch(`${address}${path}`, jsonBody(body));
  if (!answer.ok) throw new Problem(`${path} answered ${answer.status}: ${await answer.text()}`);
  return JSON.parse(await answer.text());
}
