// The one HTTP application: every request runs through the same steps in the same order, each relying on those before it.
import compression from "compression";
import cors from "cors";
import express, { type Express } from "express";
import type { Logger } from "../../lib/kelo-structured-log.js";
import { metricsFor, receiveWebVitals } from "./controllers/frame/metrics.controller.js";
import { alive, ready, root } from "./controllers/frame/probes.controller.js";
import { logger } from "./logging.js";
import { requireAuditWitnessForWrites } from "./middleware/auditWitness.middleware.js";
import {
  hydrateAuthUser,
  requireAuthUnlessPublic,
  requireMfaEnrollmentIfPolicyRequires,
} from "./middleware/auth.middleware.js";
import { selectAccountingBook } from "./middleware/bookSelection.middleware.js";
import { createCorsOptions } from "./middleware/corsOptions.js";
import { appErrorHandler, notFoundHandler } from "./middleware/error.middleware.js";
import { requireExportStepUp } from "./middleware/exportStepUp.middleware.js";
import { checkLargeBody, parseJsonBody, requireSafeJson } from "./middleware/jsonBody.middleware.js";
import { createProtectedBodyParser } from "./middleware/protectedBody.middleware.js";
import { limitAddresses, limitTenants } from "./middleware/rateLimit.middleware.js";
import { limitRequestCapacity } from "./middleware/requestCapacity.middleware.js";
import { assignRequestIdAndHeaders } from "./middleware/requestIdentity.middleware.js";
import { logRequest, measureRequest } from "./middleware/requestLog.middleware.js";
import { bindTenantClient } from "./middleware/tenantClient.middleware.js";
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

  const limitsRates = process.env.KELO_RATE_LIMIT_DISABLED?.trim() !== "1";

  // Cheap refusals come first, before a body is read or the database is asked.
  app.use(compression());
  app.use(limitRequestCapacity);
  app.use(cors(createCorsOptions()));
  app.use(assignRequestIdAndHeaders(log));
  app.use(measureRequest);
  const metricsToken = process.env.KELO_METRICS_TOKEN?.trim();
  if (metricsToken) app.get("/metrics", metricsFor(metricsToken));
  if (limitsRates) app.use(limitAddresses());
  app.post("/rum", express.json({ limit: "8kb" }), receiveWebVitals);
  app.get("/readyz", ready());
  app.get("/healthz", alive);
  if (!isDesktopRuntime()) for (const step of webClient()) app.use(step);
  app.use(parseJsonBody, requireSafeJson);
  app.use(requireAuditWitnessForWrites);
  if (process.env.KELO_HTTP_LOG?.trim() === "1") app.use(logRequest);

  // Who asks: first the company's workspace, then the person.
  app.use(bindTenantClient);
  if (limitsRates) app.use(limitTenants());
  app.use(requireAuthUnlessPublic, hydrateAuthUser, requireMfaEnrollmentIfPolicyRequires, requireExportStepUp);
  app.use(createProtectedBodyParser({ checkGraph: checkLargeBody }));

  // In which book: from here on, only its records can be reached.
  app.use(selectAccountingBook);

  app.get("/status", alive);
  app.use(router);
  app.get("/", root);
  app.use(notFoundHandler);
  app.use(appErrorHandler);
  return app;
}
