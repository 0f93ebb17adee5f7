// A Redis server of the test's own: it ends with the test worker at the latest.
import { connect } from "node:net";
import { freePort } from "../../../scripts/freePort.mjs";
import { redisProgram } from "../../../scripts/redisProgram.mjs";
import { startTethered } from "../../../scripts/tether.mjs";

const redisPassword = "only-for-tests";

/**
 * A test that needs the same address again after stopping the server passes the earlier port.
 */
export async function startRedis(port?: number) {
  const listensAt = port ?? (await freePort());
  const settings = { port: listensAt, bind: "127.0.0.1", requirepass: redisPassword, save: "", appendonly: "no" };
  // Each setting becomes two arguments, such as "--port" and "7000".
  const words = Object.entries(settings).flatMap(([name, value]) => [`--${name}`, String(value)]);
  const server = startTethered(await redisProgram(), words, { signal: "KILL" });
  // The address is handed out only once the port accepts connections, which is tried again after
  // 20 milliseconds.
  while (!(await answers(listensAt))) await new Promise((resolve) => setTimeout(resolve, 20));
  return { port: listensAt, url: `redis://:${redisPassword}@127.0.0.1:${listensAt}`, stop: server.stop };
}

/**
 * An accepted connection is enough, without password or command; a refused one gives false instead
 * of throwing.
 */
function answers(port: number): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(port, "127.0.0.1", () => {
      socket.destroy();
      resolve(true);
    }).on("error", () => resolve(false));
  });
}
