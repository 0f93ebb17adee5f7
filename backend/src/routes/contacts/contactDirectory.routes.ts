// Everybody the company knows, and the groups they are sorted into. What each person sees of them, the services decide.
import * as classifications from "../../controllers/contacts/contactClassification.controller.js";
import * as directory from "../../controllers/contacts/contactDirectory.controller.js";
import { EDIT, READ } from "../../services/contacts/contactClassification.service.js";
import { routeTable } from "../routeTable.js";

/**
 * Ties each path to its handler and to the privileges of which one is enough to pass. Reading and
 * changing groups take their lists from the service, so that the gate and the service go by the
 * same names.
 */
const assignments = "/contacts/classification-assignments";
/**
 * Passing this gate does not open every record: someone who manages only customers gets in here as
 * well.
 */
const readers = ["crm.read", "customers.manage", "vendors.manage", "contacts.register"];

export const contactDirectoryRoutes = routeTable([
  { method: "get", path: "/contacts/register", anyPrivilege: readers, handler: directory.register },
  { method: "get", path: "/contacts/classifications", anyPrivilege: READ, handler: classifications.list },
  { method: "post", path: "/contacts/classifications", anyPrivilege: EDIT, handler: classifications.create },
  { method: "get", path: assignments, anyPrivilege: READ, handler: classifications.assignments },
  { method: "put", path: `${assignments}/:source/:id`, anyPrivilege: EDIT, handler: classifications.assign },
]);
