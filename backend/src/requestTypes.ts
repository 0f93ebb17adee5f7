// What the request chain adds to each request, in the order in which its steps set it.
import type { Logger } from "../../lib/kelo-structured-log.js";
import type { DatabaseClient } from "./database.js";

/** The signed-in user as every gate and handler sees it: loaded once for each request. */
export type AuthUser = {
  id: number;
  organizationId: number | null;
  email: string;
  name: string | null;
  privileges: string[];
};

/** The company workspace that a request of the hosted service was sent to. */
export type RequestTenant = { id: number; slug: string; databaseName: string };

declare global {
  namespace Express {
    interface Request {
      requestId: string;
      /** Adds the request id, and the tenant once it is known, to every line. */
      log: Logger;
      tenant?: RequestTenant;
      tenantClient?: DatabaseClient;
      /** Present on every route that is not public. */
      authUserId?: number;
      authUser?: AuthUser;
    }
  }
}
