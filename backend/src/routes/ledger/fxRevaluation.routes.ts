// Restating open foreign invoices and bills at the end of a period.
import { postFxRevaluation, previewFxRevaluation } from "../../controllers/ledger/fxRevaluation.controller.js";
import { routeTable } from "../routeTable.js";

export const fxRevaluationRoutes = routeTable([
  { method: "get", path: "/gl/fx-revaluation/preview", privilege: "reports.view", handler: previewFxRevaluation },
  { method: "post", path: "/gl/fx-revaluation/post", privilege: "gl.manage", handler: postFxRevaluation },
]);
