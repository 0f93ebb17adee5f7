// Remarks on bills, invoices and journals. Which right is needed depends on the document, so the service asks for it.
import * as annotations from "../../controllers/ledger/annotations.controller.js";
import { routeTable } from "../routeTable.js";

export const annotationsRoutes = routeTable([
  { method: "get", path: "/annotations/:documentType/:documentId", handler: annotations.list },
  { method: "post", path: "/annotations/:documentType/:documentId", handler: annotations.add },
  { method: "delete", path: "/annotations/:id", handler: annotations.remove },
]);
