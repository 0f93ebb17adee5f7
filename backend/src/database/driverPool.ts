// The driver's own pool, which tells at once that the database is away. By itself it lets every query wait for ten seconds.
import { connect } from "node:net";
import { createPool, type Pool, type PoolConfig, type PoolConnection } from "mariadb";

/** A database that only starts again is back by then, and nobody has noticed. */
const patienceMilliseconds = 2000;

export function createDriverPool(config: PoolConfig): Pool {
  const waiting = new Set<(reason: Error) => void>();
  let refusedSince: number | null = null;

  const pool = createPool({
    ...config,
    // It goes on trying every half second. With an end to that come ever longer breaks, which outlast the trouble.
    initializationTimeout: Number.POSITIVE_INFINITY,
    stream(use) {
      const socket = connect(config.port ?? 3306, config.host).setNoDelay(true);
      const refuse = (reason: Error) => {
        refusedSince ??= Date.now();
        if (Date.now() - refusedSince < patienceMilliseconds) return;
        for (const giveUp of waiting) giveUp(reason);
        waiting.clear();
      };
      socket.once("error", refuse).once("connect", () => {
        socket.off("error", refuse);
        refusedSince = null;
      });
      use(undefined, socket);
    },
  });

  const lend = pool.getConnection.bind(pool);
  return Object.assign(pool, {
    getConnection: () =>
      new Promise<PoolConnection>((resolve, reject) => {
        waiting.add(reject);
        lend().then((connection) => {
          if (waiting.delete(reject)) resolve(connection);
          else void connection.release();
        }, reject);
      }),
  });
}
