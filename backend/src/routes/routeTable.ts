// Makes a router from a table that reads like a list of what can be asked, and who may ask it.
import { type RequestHandler, Router } from "express";
import { idempotent } from "../middleware/idempotency.middleware.js";
import { requireAllPrivileges, requireAnyPrivilege, requirePrivilege } from "../middleware/privileges.middleware.js";

export type Route = {
  method: "get" | "post" | "put" | "patch" | "delete";
  path: string;
  /** Who may ask: one privilege, all of several, or any one of them. A route without one is open to every signed-in user. */
  privilege?: string;
  allPrivileges?: readonly string[];
  anyPrivilege?: readonly string[];
  /** Sent again with the same key, the first answer is given back and nothing is done twice. */
  idempotent?: boolean;
  /** Steps of the route's own, after the gate and before the handler. */
  before?: readonly RequestHandler[];
  handler: RequestHandler;
};

export function routeTable(routes: readonly Route[]): Router {
  const router = Router({ caseSensitive: true });
  for (const route of routes) router[route.method](route.path, ...stepsOf(route));
  return router;
}

function stepsOf(route: Route): RequestHandler[] {
  const steps: RequestHandler[] = [];
  if (route.privilege) steps.push(requirePrivilege(route.privilege));
  if (route.allPrivileges) steps.push(requireAllPrivileges(route.allPrivileges));
  if (route.anyPrivilege) steps.push(requireAnyPrivilege(route.anyPrivilege));
  if (route.idempotent) steps.push(idempotent);
  return [...steps, ...(route.before ?? []), route.handler];
}
