// Everybody the company knows, and the groups they are sorted into. What each person sees of them, the services decide.
import * as directory from "../../controllers/contacts/contactDirectory.controller.js";
import { routeTable } from "../routeTable.js";

const readers = ["crm.read", "customers.manage", "vendors.manage", "contacts.register"];

export const contactDirectoryRoutes = routeTable([
  { method: "get", path: "/contacts/register", anyPrivilege: readers, handler: directory.register },
]);
