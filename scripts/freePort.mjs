// @ts-check
// Ports on this machine's loopback address.
import { createServer } from "node:net";

/** A port that nothing listens on at this moment. */
export function freePort() {
  return new Promise((/** @type {(port: number) => void} */ resolve, reject) => {
    const probe = createServer().on("error", reject);
    probe.listen(0, "127.0.0.1", () => {
      const address = probe.address();
      probe.close(() => resolve(typeof address === "object" && address ? address.port : 0));
    });
  });
}

/** @param {number} port @param {string} host */
export function portIsFree(port, host) {
  return new Promise((/** @type {(free: boolean) => void} */ resolve) => {
    const probe = createServer().on("error", () => resolve(false));
    probe.listen(port, host, () => probe.close(() => resolve(true)));
  });
}
