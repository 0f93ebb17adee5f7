// The settings of a company: its profile, its policies, its print layouts, and the rates of its taxes.
import * as company from "../../controllers/settings/company.controller.js";
import * as policies from "../../controllers/settings/companyPolicySettings.controller.js";
import * as printLayouts from "../../controllers/settings/printLayouts.controller.js";
import { routeTable } from "../routeTable.js";

/**
 * Two privileges divide these routes. With read one gets the workspace's look, the tax codes and
 * their effective rates, and both lists and changes the print layouts; with manage one sees and
 * changes the company's profile and policies, and adds tax rates. The handlers come from three
 * controllers, one each for the company, its policies and its layouts.
 */
const read = "dashboard.view";
const manage = "settings.manage";

/**
 * A parameter such as :sectionId fills one part of a path, so the longer path ending in /reset
 * never lands on the route of the section itself.
 */
export const companyRoutes = routeTable([
  { method: "get", path: "/settings/print-layouts", privilege: read, handler: printLayouts.list },
  { method: "put", path: "/settings/print-layouts/:documentType", privilege: read, handler: printLayouts.change },
  { method: "get", path: "/settings/workspace-ui", privilege: read, handler: company.getWorkspaceUi },
  { method: "get", path: "/settings/company", privilege: manage, handler: company.getCompany },
  { method: "put", path: "/settings/company", privilege: manage, handler: company.updateCompany },
  { method: "get", path: "/settings/company-policies", privilege: manage, handler: policies.getAll },
  { method: "get", path: "/settings/company-policies/:sectionId", privilege: manage, handler: policies.getSection },
  {
    method: "patch",
    path: "/settings/company-policies/:sectionId",
    privilege: manage,
    handler: policies.updateSection,
  },
  {
    method: "post",
    path: "/settings/company-policies/:sectionId/reset",
    privilege: manage,
    handler: policies.resetSection,
  },
  { method: "get", path: "/tax/codes", privilege: read, handler: company.getTaxCodes },
  {
    method: "get",
    path: "/tax/codes/:taxCodeId/effective-rate",
    privilege: read,
    handler: company.getEffectiveTaxRate,
  },
  { method: "post", path: "/tax/codes/:taxCodeId/rates", privilege: manage, handler: company.addTaxRate },
]);
