// The gates in front of the routes: what a signed-in user may do follows from the privileges of the user's roles alone.
import type { Request, RequestHandler, Response } from "express";

export function requirePrivilege(privilege: string): RequestHandler {
  return gate((held) =>
    !privilege || held.has(privilege)
      ? null
      : {
          message: `This action requires the "${privilege}" privilege.`,
          code: "AUTH_MISSING_PRIVILEGE",
          missingPrivilege: privilege,
        },
  );
}

export function requireAllPrivileges(privileges: readonly string[]): RequestHandler {
  const required = privileges.filter(Boolean);
  return gate((held) => {
    const missingPrivileges = required.filter((privilege) => !held.has(privilege));
    if (missingPrivileges.length === 0) return null;
    return {
      message: "This action requires additional privileges.",
      code: "AUTH_MISSING_PRIVILEGES",
      missingPrivileges,
    };
  });
}

export function requireAnyPrivilege(privileges: readonly string[]): RequestHandler {
  const requiredAnyOf = privileges.filter(Boolean);
  return gate((held) => {
    if (requiredAnyOf.length === 0 || requiredAnyOf.some((privilege) => held.has(privilege))) return null;
    return {
      message: "This action requires one of several privileges.",
      code: "AUTH_MISSING_ANY_PRIVILEGE",
      requiredAnyOf,
    };
  });
}

export type AuthRefusal = { message: string; code: string } & Record<string, unknown>;

/** The answer of every refusal at the door: what is missing, so that the client can say it. */
export function sendAuthError(request: Request, response: Response, status: number, refusal: AuthRefusal): void {
  const { message, ...rest } = refusal;
  response.status(status).json({
    error: status === 403 ? "Forbidden" : "Unauthorized",
    message,
    ...(request.requestId ? { requestId: request.requestId } : {}),
    ...rest,
  });
}

function gate(refusalFor: (held: ReadonlySet<string>) => AuthRefusal | null): RequestHandler {
  return (request, response, next) => {
    const refusal = refusalFor(new Set(request.authUser?.privileges));
    if (refusal) sendAuthError(request, response, 403, refusal);
    else next();
  };
}
