// Who asks, as the services of people and approvals know it.
import type { Request } from "express";
import { type CrmContext, context } from "../services/contacts/crmCore.service.js";

export function askerOf({ authUserId, authUser }: Request): Promise<CrmContext> {
  return context({ actorUserId: authUserId, privileges: authUser?.privileges });
}
