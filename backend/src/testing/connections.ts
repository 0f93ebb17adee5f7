// Real connections on this machine, for tests of what happens between the two ends.
import { once } from "node:events";
import { connect, type Server, type Socket } from "node:net";
import { field } from "../errors.js";

/** Lets the server listen on a free port, and gives that port. */
export async function listenOnFreePort(server: Server): Promise<number> {
  await once(server.listen(0, "127.0.0.1"), "listening");
  return Number(field(server.address(), "port"));
}

/** Sends everything but the body, of two characters, and comes back once the server has begun with the request. */
export async function beginRequest(port: number, path: string, headers: Record<string, string> = {}): Promise<Socket> {
  const socket = connect(port, "127.0.0.1").on("error", () => {});
  const lines = {
    ...{ Host: "x", "Content-Type": "application/json", "Content-Length": "2", Expect: "100-continue" },
    ...headers,
  };
  const head = Object.entries(lines).map(([name, value]) => `${name}: ${value}\r\n`);
  socket.write(`POST ${path} HTTP/1.1\r\n${head.join("")}\r\n`);
  await once(socket, "data");
  return socket;
}
