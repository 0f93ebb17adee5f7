// The one HTTP application: every request runs through the same steps in the same order.
import { randomUUID } from "node:crypto";
import compression from "compression";
import express, { type Express } from "express";
import { withContext } from "../../lib/kelo-structured-log.js";
import { logger } from "./logging.js";
import { appErrorHandler, notFoundHandler } from "./middleware/error.middleware.js";
import { router } from "./routes/router.js";

export function createApp(): Express {
  const app = express();
  app.disable("x-powered-by");
  app.use(compression());
  app.use((request, response, next) => {
    request.requestId = randomUUID();
    request.log = withContext(logger, { requestId: request.requestId });
    response.setHeader("X-Request-Id", request.requestId);
    next();
  });
  // Asks neither the database nor the shut-down: a short outage must not become a loop of restarts.
  app.get("/healthz", (_request, response) => {
    response.json({ status: "ok" });
  });
  app.use(express.json({ limit: "1mb" }));
  app.use(router);
  app.use(notFoundHandler);
  app.use(appErrorHandler);
  return app;
}
