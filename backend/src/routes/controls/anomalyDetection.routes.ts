// Unusual journals: who sees them, and who says what they were.
import * as anomalies from "../../controllers/controls/anomalyDetection.controller.js";
import { routeTable } from "../routeTable.js";

/**
 * The list and the single exception hang on the same path, the latter with its id appended.
 */
const exceptions = "/compliance/transaction-exceptions";

/**
 * Looking takes `audit.read` and changing takes `settings.manage`, for exceptions and policy
 * alike. Whoever only audits can follow both without altering either.
 */
export const anomalyDetectionRoutes = routeTable([
  { method: "get", path: exceptions, privilege: "audit.read", handler: anomalies.listExceptions },
  { method: "get", path: `${exceptions}/:id`, privilege: "audit.read", handler: anomalies.getException },
  { method: "put", path: `${exceptions}/:id`, privilege: "settings.manage", handler: anomalies.updateDisposition },
  { method: "get", path: "/compliance/anomaly-policy", privilege: "audit.read", handler: anomalies.getPolicy },
  { method: "put", path: "/compliance/anomaly-policy", privilege: "settings.manage", handler: anomalies.updatePolicy },
]);
