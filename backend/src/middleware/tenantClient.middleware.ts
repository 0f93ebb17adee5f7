// In the hosted service each company has a database of its own: the rest of the request works in the one it was sent to.
import type { RequestHandler } from "express";
import { runWithClient } from "../database.js";

export const bindTenantClient: RequestHandler = (request, _response, next) => {
  if (!request.tenantClient) return next();
  runWithClient(request.tenantClient, () => next(), { tenantSlug: request.tenant?.slug ?? null });
};
