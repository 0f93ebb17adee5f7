// Starts the API server, and stops it in order on a signal.
import { createApp } from "./app.js";
import { disconnectDatabase } from "./database.js";
import { logger } from "./logging.js";

const port = Number(process.env.PORT ?? 5001);
const host = process.env.HOST ?? "127.0.0.1";

const server = createApp().listen(port, host, (error) => {
  if (error) throw error;
  logger.info("API server is listening", { host, port });
});

for (const signal of ["SIGINT", "SIGTERM"] as const) {
  process.once(signal, () => {
    server.close(async () => {
      await disconnectDatabase();
      process.exit(0);
    });
    server.closeIdleConnections();
  });
}
