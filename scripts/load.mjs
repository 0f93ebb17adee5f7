// @ts-check
// Asks a server on this machine one thing over and over, for a few seconds, to see how often it can answer.
import { connect } from "node:net";
import { Problem } from "./problem.mjs";

/**
 * Each connection asks again as soon as it has its answer. Plain sockets, since a client that costs as much as the server
 * would measure itself.
 * @param {string} address
 * @param {string} path
 * @param {{ connections?: number, seconds?: number, headers?: Record<string, string>, status?: number }} [options]
 */
export async function requestsPerSecond(
  address,
  path,
  { connections = 16, seconds = 4, headers = {}, status = 200 } = {},
) {
  const { hostname, port, host } = new URL(address);
  const lines = Object.entries({ Host: host, ...headers }).map(([name, value]) => `${name}: ${value}\r\n`);
  const request = `GET ${path} HTTP/1.1\r\n${lines.join("")}\r\n`;
  const until = performance.now() + seconds * 1000;
  const startedAt = performance.now();
  const counts = await Promise.all(
    Array.from({ length: connections }, () => askUntil(until, hostname, Number(port), request, status)),
  );
  return counts.reduce((sum, count) => sum + count, 0) / ((performance.now() - startedAt) / 1000);
}

/**
 * @param {number} until
 * @param {string} hostname
 * @param {number} port
 * @param {string} request
 * @param {number} status
 * @returns {Promise<number>}
 */
function askUntil(until, hostname, port, request, status) {
  return new Promise((resolve, reject) => {
    let answered = 0;
    let received = "";
    const socket = connect(port, hostname, () => socket.write(request));
    socket.setEncoding("latin1").on("error", reject);
    socket.on("data", (text) => {
      received += text;
      const headEnd = received.indexOf("\r\n\r\n");
      if (headEnd < 0) return;
      const length = Number(/\r\ncontent-length: (\d+)/i.exec(received)?.[1]);
      if (!received.startsWith(`HTTP/1.1 ${status}`) || Number.isNaN(length)) {
        socket.destroy();
        reject(new Problem(`The server answered:\n${received.slice(0, 500)}`));
        return;
      }
      if (received.length < headEnd + 4 + length) return;
      answered += 1;
      received = "";
      if (performance.now() < until) socket.write(request);
      else socket.end(() => resolve(answered));
    });
  });
}
