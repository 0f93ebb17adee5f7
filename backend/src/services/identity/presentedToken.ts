// The session token that a request brings, and how it came.
import type { Request } from "express";
import { longestToken } from "./authToken.service.js";
import { readSessionCookie } from "./sessionCookie.service.js";

/**
 * A bearer token counts before a cookie; another scheme of authorisation says nothing. Null when the request brings none,
 * empty when what it brings cannot be one.
 */
export function presentedToken(request: Request): { token: string | null; transport: "bearer" | "cookie" } {
  const bearer = /^bearer\s+(.+)$/is.exec(request.get("authorization") ?? "")?.[1]?.trim();
  if (bearer === undefined) return { token: readSessionCookie(request), transport: "cookie" };
  return { token: bearer.length <= longestToken ? bearer : "", transport: "bearer" };
}
