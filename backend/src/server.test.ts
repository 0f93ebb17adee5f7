// How the server process starts, and how it ends without cutting anybody off.
import { once } from "node:events";
import { chmodSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { request } from "node:https";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { afterAll, expect, test } from "vitest";
import { freePort } from "../../scripts/freePort.mjs";
import { beginRequest } from "./testing/connections.js";
import { endServerProcesses, startServerProcess } from "./testing/serverProcess.js";
import { createTlsCertificate } from "./testing/tlsCertificate.js";

const folder = mkdtempSync(join(tmpdir(), "kelo-server-"));
// The processes are ended before the folder that holds their settings and certificate is removed.
afterAll(() => {
  endServerProcesses();
  rmSync(folder, { recursive: true });
});

test("a request that has begun is answered before the server ends, however often it is told to", async () => {
  const server = await startServerProcess();
  const readiness = async () => (await fetch(`${server.address}/readyz`)).json();
  // Asks again until the answer matches, so the test goes on only once the database is reported as
  // reachable.
  await expect.poll(readiness).toEqual({
    ...{ ok: true, service: "kelo-ledger-api", draining: false },
    database: { ok: true },
  });
  // The request stays unfinished until its body is written below, which keeps the server busy
  // while it is told to end.
  const sender = await beginRequest(server.port, "/x");

  const toldAt = Date.now();
  server.signal("SIGTERM");
  // Waiting for this line makes sure that the next two signals arrive during the shutdown and not
  // before it.
  await server.seen("Backend shutdown requested");
  server.signal("SIGTERM");
  server.signal("SIGINT");
  // Whichever settles first wins: if the repeated signals had ended the process, its exit code
  // would stand here instead of the text.
  expect(await Promise.race([server.exited, wait(500, "still there")])).toBe("still there");
  sender.write("{}");
  const [answer] = await once(sender, "data");
  // Nobody is signed in, so 401 is the expected answer; what counts is that a whole answer comes
  // instead of a broken connection.
  expect(String(answer)).toMatch(/^HTTP\/1.1 401 /);

  expect(await server.exited).toBe(0);
  // Not only when the time for ending is up, which is 15 seconds.
  expect(Date.now() - toldAt).toBeLessThan(12_000);
  expect(server.log()).toContain('"drained":true');
});

test("a request that never ends is cut off when its time is up", async () => {
  const server = await startServerProcess({ KELO_SHUTDOWN_DRAIN_MS: "200" });
  // The body is never sent, so only the 200 ms limit can end the wait.
  await beginRequest(server.port, "/x");
  server.signal("SIGINT");
  // Cutting off a request still counts as an orderly end; the log alone tells the difference.
  expect(await server.exited).toBe(0);
  expect(server.log()).toMatch(/Drain window elapsed.*"drainMs":200/);
  expect(server.log()).toContain('"drained":false');
});

test("a lost failure is only noted, one that nobody caught ends the server in order", async () => {
  // This code is loaded into the server's own process ahead of the server, so that a signal from
  // here can cause a failure in there. Its handler for SIGHUP also replaces the default, which
  // would end the process.
  const faults = `process.on("SIGHUP", () => { Promise.reject(new Error("lost")); });
    process.on("SIGUSR2", () => { throw new Error("uncaught"); });`;
  const server = await startServerProcess({}, ["--import", `data:text/javascript,${encodeURIComponent(faults)}`]);
  server.signal("SIGHUP");
  await server.seen("Unhandled promise rejection");
  // An answer after the lost rejection shows that the server carried on.
  expect((await fetch(`${server.address}/healthz`)).status).toBe(200);
  server.signal("SIGUSR2");
  // The exit code reports the failure, although open connections were still allowed to finish.
  expect(await server.exited).toBe(1);
  expect(server.log()).toMatch(/Uncaught exception.*"message":"uncaught"/);
  expect(server.log()).toContain("HTTP server drained");
});

test("a desktop's settings file holds, stays private, and opens the books to the office over HTTPS alone", async () => {
  const [port, lanPort] = [await freePort(), await freePort()];
  const { certificatePath, keyPath } = createTlsCertificate(folder);
  const path = join(folder, "backend.env");
  // The values are written in double quotes, in single quotes and bare. The secret consists of #
  // signs, so it is lost if the reader takes a # inside quotes for the start of a comment.
  writeFileSync(
    path,
    `PORT="${port}"\nHOST=0.0.0.0\nAUTH_SECRET='${"#".repeat(32)}'\nKELO_LAN_TLS_ENABLED=1\nKELO_LAN_TLS_HOST=127.0.0.2
KELO_LAN_TLS_PORT=${lanPort}\nKELO_LAN_TLS_CERT_FILE=${certificatePath}\nKELO_LAN_TLS_KEY_FILE=${keyPath}\n`,
  );
  // Everybody may read the file at first, so the mode 600 found below must have been set by the
  // server.
  chmodSync(path, 0o644);
  // The port and the secret given here are unusable on purpose: the server can start as expected
  // only if the file's values win over the environment.
  const server = await startServerProcess({ DESKTOP_ENV_PATH: path, PORT: "1", AUTH_SECRET: "short" });

  expect(statSync(path).mode & 0o777).toBe(0o600);
  expect((await fetch(`http://127.0.0.1:${port}/healthz`)).status).toBe(200);
  await expect(fetch(`http://127.0.0.2:${port}/healthz`)).rejects.toThrow();
  const ca = readFileSync(certificatePath);
  // The test's certificate is its own authority here, and servername has it checked against
  // "localhost" instead of the address.
  const lan = request({ host: "127.0.0.2", port: lanPort, path: "/healthz", ca, servername: "localhost" }).end();
  const [answer] = await once(lan, "response");
  expect(answer.statusCode).toBe(200);
  // The unread body is thrown away so that the response can finish and does not hold up the
  // shutdown.
  answer.resume();

  server.signal("SIGTERM");
  expect(await server.exited).toBe(0);
});

test.each<{ wrong: string; settings: () => NodeJS.ProcessEnv | Promise<NodeJS.ProcessEnv>; says: string }>([
  { wrong: "a secret too short", settings: () => ({ AUTH_SECRET: "short" }), says: "failed with 1 issue(s)." },
  {
    wrong: "a database that must prove itself and no certificate to tell it by",
    settings: () => ({ KELO_DB_TLS_REQUIRED: "1" }),
    says: "Verified database TLS requires a CA certificate",
  },
  { wrong: "proxies it must not trust", settings: () => ({ KELO_TRUST_PROXY: "1" }), says: "never hop counts" },
  {
    wrong: "a port that is taken",
    // Takes the port out of the test database's address, where something is already listening: an
    // address ending in localhost:5432/x gives 5432.
    settings: async () => ({ PORT: process.env.DATABASE_URL?.match(/:(\d+)\//)?.[1] }),
    says: "HTTP server bind/listen error",
  },
])("with $wrong it does not start, and says so", async ({ settings, says }) => {
  // The settings come from a function, so they are worked out when the case runs, and awaiting
  // covers both the plain and the promised ones.
  const server = await startServerProcess(await settings());
  expect(await server.exited).toBe(1);
  expect(server.log()).toContain(says);
});
