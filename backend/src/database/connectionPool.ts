// Lends the connection that came back last. The driver's own pool lends them in turn, and so each query wakes another sleeping
// thread of the database server: that takes longer than most queries do.
import type { Pool, PoolConfig, PoolConnection } from "mariadb";
import { createDriverPool } from "./driverPool.js";

/** So often all that rest go back to the driver, which tries a connection that it has not lent for a while. */
const restMilliseconds = 500;

export function createConnectionPool(config: PoolConfig): Pool {
  const pool = createDriverPool(config);
  const lend = pool.getConnection.bind(pool);
  const end = pool.end.bind(pool);
  const resting: { connection: PoolConnection; giveBack: () => Promise<void> }[] = [];
  const giveAllBack = () => Promise.all(resting.splice(0).map(({ giveBack }) => giveBack()));
  const rounds = setInterval(giveAllBack, restMilliseconds).unref();

  async function getConnection(): Promise<PoolConnection> {
    const last = resting.pop();
    if (last?.connection.isValid()) return last.connection;
    await last?.giveBack();
    const connection = await lend();
    const giveBack = connection.release;
    connection.release = async () => {
      // Sends nothing unless a transaction was left open.
      await connection.rollback().catch(() => connection.destroy());
      const isWanted = pool.closed || pool.taskQueueSize() > 0 || !connection.isValid();
      if (isWanted) await giveBack();
      else resting.push({ connection, giveBack });
    };
    return connection;
  }

  return Object.assign(pool, {
    getConnection,
    async query(...statement: Parameters<Pool["query"]>) {
      const connection = await getConnection();
      try {
        return await connection.query(...statement);
      } finally {
        await connection.release();
      }
    },
    async end() {
      clearInterval(rounds);
      await giveAllBack();
      await end();
    },
  });
}
