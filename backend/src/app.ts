// The one HTTP application: every request runs through the same steps in the same order, each relying on those before it.
import compression from "compression";
import cors from "cors";
import express, { type Express } from "express";
import type { Logger } from "../../lib/kelo-structured-log.js";
import { alive, ready, root } from "./controllers/frame/probes.controller.js";
import { logger } from "./logging.js";
import {
  hydrateAuthUser,
  requireAuthUnlessPublic,
  requireMfaEnrollmentIfPolicyRequires,
} from "./middleware/auth.middleware.js";
import { selectAccountingBook } from "./middleware/bookSelection.middleware.js";
import { createCorsOptions } from "./middleware/corsOptions.js";
import { appErrorHandler, notFoundHandler } from "./middleware/error.middleware.js";
import { requireExportStepUp } from "./middleware/exportStepUp.middleware.js";
import { parseJsonBody } from "./middleware/jsonBody.middleware.js";
import { limitRequestCapacity } from "./middleware/requestCapacity.middleware.js";
import { assignRequestIdAndHeaders } from "./middleware/requestIdentity.middleware.js";
import { webClient } from "./middleware/webClient.middleware.js";
import { router } from "./routes/router.js";
import { isDesktopRuntime } from "./runtimeKind.js";
import { trustedProxyAddresses } from "./security/trustedProxies.js";

export function createApp({ log = logger }: { log?: Logger } = {}): Express {
  const app = express();
  app.disable("x-powered-by");
  // Answers are never stored, so a browser has nothing to compare a mark with.
  app.disable("etag");
  // Steps that judge a path compare it letter by letter, and so must the routes: else `/Admin/…` would pass them by.
  app.enable("case sensitive routing");
  const proxies = trustedProxyAddresses(process.env.KELO_TRUST_PROXY);
  if (proxies.length > 0) app.set("trust proxy", proxies);

  // Cheap refusals come first, before a body is read or the database is asked.
  app.use(compression());
  app.use(limitRequestCapacity);
  app.use(cors(createCorsOptions()));
  app.use(assignRequestIdAndHeaders(log));
  app.get("/readyz", ready());
  app.get("/healthz", alive);
  if (!isDesktopRuntime()) for (const step of webClient()) app.use(step);
  app.use(parseJsonBody);

  // Who asks: first the company's workspace, then the person.
  app.use(requireAuthUnlessPublic, hydrateAuthUser, requireMfaEnrollmentIfPolicyRequires, requireExportStepUp);

  // In which book: from here on, only its records can be reached.
  app.use(selectAccountingBook);

  app.use(router);
  app.get("/", root);
  app.use(notFoundHandler);
  app.use(appErrorHandler);
  return app;
}
