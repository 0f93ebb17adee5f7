// What the request chain adds to each request, in the order in which its steps set it.
import type { Logger } from "../../lib/kelo-structured-log.js";
import type { DatabaseClient } from "./database.js";
import type { ActiveSession } from "./services/identity/authSession.service.js";
import type { PasswordRequirements } from "./services/identity/passwordRules.js";
import type { RequestIdentity } from "./services/identity/requestIdentity.service.js";

/** The signed-in user as every gate and handler sees it: loaded once for each request. */
export type AuthUser = RequestIdentity & PasswordRequirements;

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
      /** The request comes from the desktop program that started this server. */
      desktopSetupTokenValidated?: boolean;
      /** These are present on every route that is not public. */
      authUserId?: number;
      authSession?: ActiveSession;
      authToken?: string;
      authTransport?: "bearer" | "cookie";
      /** The session's owner as just read; null when there is no such active user any more. */
      authIdentity?: RequestIdentity | null;
      authUser?: AuthUser;
    }
  }
}
