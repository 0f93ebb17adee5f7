// What the first page of the program can ask, and who may ask it.
import * as dashboard from "../../controllers/reporting/dashboard.controller.js";
import { routeTable } from "../routeTable.js";

export const dashboardRoutes = routeTable([
  {
    method: "get",
    path: "/dashboard/currency-rates",
    allPrivileges: ["dashboard.view", "reports.view"],
    handler: dashboard.currencyRates,
  },
]);
