// @ts-check
// Keeps the servers of a start up: one that ends by itself is started again, and all stop together in order.

const mostRestartsInAMinute = 5;

/** @type {{ name: string, server: import("./tether.mjs").Tethered }[]} */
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
  const place = { name, server: /** @type {import("./tether.mjs").Tethered} */ (first) };
  kept.push(place);
  void watch();
  return first;

  async function watch() {
    /** @type {number[]} */
    let restarts = [];
    for (;;) {
      place.server.keepOwner();
      await place.server.exited;
      if (stopping) return;
      restarts = [...restarts.filter((time) => Date.now() - time < 60_000), Date.now()];
      if (restarts.length > mostRestartsInAMinute) return onGivenUp(new Error(`The ${name} keeps ending.`));
      console.log(`The ${name} has ended unexpectedly and is started again.`);
      try {
        place.server = await start();
      } catch (error) {
        return onGivenUp(error);
      }
    }
  }
}

/** Last come, first stopped: the database must outlast the API that writes to it. */
export async function stopAll() {
  stopping = true;
  for (const { server } of kept.toReversed()) await server.stop();
}
