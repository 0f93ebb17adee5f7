// @ts-check
// Keeps the servers of a start up: one that ends by itself is started again, and all stop together in order.
import { Problem } from "./problem.mjs";

const mostRestartsInAMinute = 5;

/** @type {{ current: Promise<import("./tether.mjs").Tethered> }[]} */
const kept = [];
let stopping = false;

/**
 * @template {import("./tether.mjs").Tethered} Server
 * @param {string} name
 * @param {() => Promise<Server>} start
 * @param {(error: unknown) => void} onGivenUp
 * @returns {Promise<Server>}
 */
export async function keepRunning(name, start, onGivenUp) {
  const first = await start();
  /** @type {{ current: Promise<import("./tether.mjs").Tethered> }} */
  const place = { current: Promise.resolve(first) };
  kept.push(place);
  watch().catch(onGivenUp);
  return first;

  async function watch() {
    /** @type {number[]} */
    let restarts = [];
    for (;;) {
      const server = await place.current;
      server.keepOwner();
      await server.exited;
      if (stopping) return;
      restarts = [...restarts.filter((time) => Date.now() - time < 60_000), Date.now()];
      if (restarts.length > mostRestartsInAMinute) throw new Problem(`The ${name} keeps ending.`);
      console.log(`The ${name} has ended unexpectedly and is started again.`);
      place.current = start();
    }
  }
}

/** Last come, first stopped: the database must outlast the API that writes to it. */
export async function stopAll() {
  stopping = true;
  for (const { current } of kept.toReversed()) {
    // One that is just being started again is waited for: it would go on by itself for a while.
    const server = await current.catch(() => undefined);
    await server?.stop();
  }
}
