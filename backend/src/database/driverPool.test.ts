// A database that goes away and comes back: people are told soon, and are let in again as soon as it is there.
import { once } from "node:events";
import { connect, createServer, type Server, type Socket } from "node:net";
import { expect, onTestFinished, test } from "vitest";
import { freePort } from "../../../scripts/freePort.mjs";
import { toPublicError } from "../middleware/error.middleware.js";
import { createBaseClient } from "./baseClient.js";

test("while the database is away, requests are refused soon, and afterwards they are answered again", async () => {
  const door = await doorToDatabase();
  const client = createBaseClient(door.url);
  onTestFinished(() => client.$disconnect());
  // Turns a query into the code that people would be shown and the time it took, so that a refusal
  // can be compared like an answer instead of failing the test.
  const outcome = async (query: () => Promise<unknown> = () => client.$queryRaw`SELECT 1`) => {
    const askedAt = Date.now();
    const answer = await query().then(
      () => "answered",
      (error) => toPublicError(error).body.code,
    );
    return { answer, milliseconds: Date.now() - askedAt };
  };
  expect(await outcome()).toMatchObject({ answer: "answered" });

  // Not awaited yet: the query has to be under way when the door closes.
  const cutOff = outcome(() => client.$queryRaw`SELECT SLEEP(60)`);
  const running = () => client.$queryRaw`
    SELECT ID FROM information_schema.PROCESSLIST WHERE INFO LIKE '%SLEEP(60)' AND ID <> CONNECTION_ID()`;
  // Waits until the server lists the sleeping statement, so that the door cuts a running query and
  // not one that still waits for a connection.
  await expect.poll(running).toHaveLength(1);
  await door.close();
  expect(await cutOff).toMatchObject({ answer: "DB_CONNECTION_CLOSED" });
  const refusals = await Promise.all([outcome(), outcome(() => client.$transaction(async () => 1))]);
  expect(refusals).toMatchObject([{ answer: "DB_UNREACHABLE" }, { answer: "DB_UNREACHABLE" }]);
  // Five seconds leave room for the pool's patience of two, and stay well below the driver's own
  // wait of ten. The query added here comes when refusals have already begun.
  for (const { milliseconds } of [...refusals, await outcome()]) expect(milliseconds).toBeLessThan(5000);

  await door.open();
  await expect.poll(outcome, { timeout: 5000 }).toMatchObject({ answer: "answered" });

  // One that only starts again is waited for.
  await door.close();
  await outcome();
  const patient = outcome();
  // The door opens while the query is still waiting, so a later attempt of the pool to connect has
  // to serve it.
  await door.open();
  expect(await patient).toMatchObject({ answer: "answered" });
});

/** A port that leads to the test's database while it is open. */
async function doorToDatabase() {
  const url = new URL(process.env.DATABASE_URL ?? "");
  const databasePort = Number(url.port);
  const port = await freePort();
  url.port = String(port);
  const sockets = new Set<Socket>();
  let server: Server;
  const door = {
    url: url.toString(),
    async open() {
      server = createServer((caller) => {
        const database = connect(databasePort, url.hostname);
        // Both ends are kept so that close can cut them. Without a listener, an error on a socket
        // would be thrown and end the test run.
        for (const socket of [caller, database]) sockets.add(socket.on("error", () => undefined));
        caller.pipe(database).pipe(caller);
      }).listen(port, url.hostname);
      await once(server, "listening");
    },
    async close() {
      server.close();
      // A closed server takes no new callers but lets the present ones go on, and reports its
      // close when they are gone. Cutting them ends the queries under way and lets the wait below
      // finish.
      for (const socket of sockets) socket.resetAndDestroy();
      sockets.clear();
      await once(server, "close");
    },
  };
  await door.open();
  onTestFinished(() => door.close());
  return door;
}
