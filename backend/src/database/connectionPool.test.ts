// The connections to a real server: as few as the work needs, each fit for whoever gets it next.
import { expect, onTestFinished, test } from "vitest";
import { mysqlConnectionOptions } from "../security/databaseTransport.js";
import { createConnectionPool } from "./connectionPool.js";

/**
 * CONNECTION_ID() is the server's own number for the connection that asks, so two equal answers
 * mean that both queries went over the same connection.
 */
const thread = "SELECT CONNECTION_ID() AS id";

function newPool() {
  const pool = createConnectionPool({ ...mysqlConnectionOptions(process.env.DATABASE_URL ?? ""), connectionLimit: 3 });
  onTestFinished(() => pool.end());
  return {
    pool,
    // The Set folds equal ids into one, so its size is the number of different connections that
    // answered. Number turns the driver's bigint into a plain value.
    async threadsOf(askers: Promise<{ id: bigint }[]>[]) {
      return new Set((await Promise.all(askers)).map(([row]) => Number(row?.id)));
    },
  };
}

test("queries that follow each other share one connection, and many at once all have their turn", async () => {
  const { pool, threadsOf } = newPool();
  const [first] = await threadsOf([pool.query(thread)]);
  for (let query = 0; query < 5; query += 1) expect(await threadsOf([pool.query(thread)])).toEqual(new Set([first]));

  // Each query sleeps ten milliseconds so that they overlap: 20 askers meet a limit of 3, and the
  // others have to queue for a connection that comes back.
  const atOnce = await threadsOf(Array.from({ length: 20 }, () => pool.query(`${thread}, SLEEP(0.01)`)));

  expect(atOnce.size).toBeGreaterThan(1);
  expect(atOnce.size).toBeLessThanOrEqual(3);
});

test("a connection that the server has ended is not lent again", async () => {
  const { pool, threadsOf } = newPool();
  const [ended] = await threadsOf([pool.query(thread)]);
  // The pool lends what came back last, so this statement may well run on the connection that it
  // ends, and its own failure is no concern here.
  await pool.query(`KILL ${ended}`).catch(() => undefined);

  expect(await threadsOf([pool.query(thread)])).not.toContain(ended);
});

test("what somebody left open and unconfirmed is undone before the next one comes", async () => {
  const { pool } = newPool();
  const careless = await pool.getConnection();
  await careless.query("CREATE TEMPORARY TABLE left_open (id INT)");
  await careless.query("START TRANSACTION");
  await careless.query("INSERT INTO left_open VALUES (1)");
  await careless.release();

  const next = await pool.getConnection();
  // A temporary table belongs to one connection, so the same thread must come back for the query
  // below to find the table and show that its row was rolled back.
  expect(next.threadId).toBe(careless.threadId);
  expect(await next.query("SELECT * FROM left_open")).toEqual([]);
  await next.release();
});
