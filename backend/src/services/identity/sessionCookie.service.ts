// How a session reaches a client. Browsers get a cookie that no script can read, and must show that a change comes from a
// page of this server's own; programs of ours and scripts get the token in the answer.
import type { Request, Response } from "express";
import { changesData } from "../../../../lib/httpMethods.js";
import { internal } from "../../errors.js";
import { isProduction } from "../../runtimeKind.js";
import { longestToken, verifyTokenPayload } from "./authToken.service.js";

export const COOKIE_SESSION_TRANSPORT = "cookie";
export const SECURE_SESSION_COOKIE = "__Host-kelo_session";
export const DEVELOPMENT_SESSION_COOKIE = "kelo_session";

const androidApplication = /(^|\s)KeloRoroviAndroid\/[A-Za-z0-9._-]+(\s|$)/;

export function requestUsesSecureCookies(request: Request): boolean {
  return isProduction() || request.secure;
}

export function sessionCookieName(request: Request): string {
  return requestUsesSecureCookies(request) ? SECURE_SESSION_COOKIE : DEVELOPMENT_SESSION_COOKIE;
}

export function readSessionCookie(request: Request): string | null {
  const token = readCookie(request, sessionCookieName(request))?.trim();
  return token && token.length <= longestToken ? token : null;
}

/** The first cookie of that name. */
function readCookie(request: Request, name: string): string | null {
  for (const piece of (request.get("cookie") ?? "").split(";")) {
    const equals = piece.indexOf("=");
    if (equals > 0 && piece.slice(0, equals).trim() === name) return decode(piece.slice(equals + 1).trim());
  }
  return null;
}

export function setSessionCookie(request: Request, response: Response, token: string): void {
  if (!token || token.length > longestToken) throw internal("session_cookie_token_invalid");
  const exp = verifyTokenPayload(token)?.exp;
  const life = exp
    ? [
        `Expires=${new Date(exp * 1000).toUTCString()}`,
        `Max-Age=${Math.max(Math.floor((exp * 1000 - Date.now()) / 1000), 0)}`,
      ]
    : [];
  const value = `${sessionCookieName(request)}=${encodeURIComponent(token)}`;
  response.append("Set-Cookie", [value, ...attributes(request), "Priority=High", ...life].join("; "));
}

/** Both names: a cookie from before the change to HTTPS must not outlive it, nor the other way round. */
export function clearSessionCookies(request: Request, response: Response): void {
  for (const name of [SECURE_SESSION_COOKIE, DEVELOPMENT_SESSION_COOKIE]) {
    const ended = ["Expires=Thu, 01 Jan 1970 00:00:00 GMT", "Max-Age=0"];
    response.append("Set-Cookie", [`${name}=`, ...attributes(request), ...ended].join("; "));
  }
}

/** The platform header proves nothing by itself: a page that claims to be the desktop still sends its origin. */
export function hasTrustedNativeBearerTransport(request: Request): boolean {
  const platform = platformOf(request);
  if (platform === "desktop") return !request.get("origin")?.trim();
  return platform === "android" && androidApplication.test(request.get("user-agent") ?? "");
}

export function usesBrowserCookieTransport(request: Request): boolean {
  if (platformOf(request) === "web") return true;
  if (hasTrustedNativeBearerTransport(request)) return false;
  return ["origin", "sec-fetch-site", "sec-fetch-mode"].some((header) => request.get(header) !== undefined);
}

/** Hands over a new session, and returns what to answer: a client that keeps a cookie never sees the token. */
export function establishSession<Payload extends object>(
  request: Request,
  response: Response,
  payload: Payload,
  { forceCookie = false }: { forceCookie?: boolean } = {},
): Payload | (Omit<Payload, "token"> & { sessionTransport: string }) {
  if (!("token" in payload) || typeof payload.token !== "string" || !payload.token) return payload;
  if (!forceCookie && request.authTransport !== "cookie" && !usesBrowserCookieTransport(request)) return payload;
  const { token, ...rest } = payload;
  setSessionCookie(request, response, token);
  return { ...rest, sessionTransport: COOKIE_SESSION_TRANSPORT };
}

/** A cookie travels with whatever the browser sends: a change must show that it comes from a page of this very origin. */
export function passesSameOriginCsrf(request: Request): boolean {
  if (!changesData(request.method)) return true;
  if (request.get("x-kelo-csrf") !== "1") return false;
  const stated = (request.get("origin") || request.get("referer"))?.trim();
  const source = stated ? webOrigin(stated) : null;
  if (stated && !source) return false;
  const fetchSite = request.get("sec-fetch-site")?.trim().toLowerCase();
  if (fetchSite) return fetchSite === "same-origin";
  return source !== null && source === webOrigin(`${request.protocol}://${request.get("host")}`);
}

function attributes(request: Request): string[] {
  return ["Path=/", "HttpOnly", "SameSite=Strict", ...(requestUsesSecureCookies(request) ? ["Secure"] : [])];
}

function platformOf(request: Request): string | undefined {
  return request.get("x-kelo-client-platform")?.trim().toLowerCase();
}

function webOrigin(address: string): string | null {
  try {
    const { protocol, origin } = new URL(address);
    return protocol === "http:" || protocol === "https:" ? origin : null;
  } catch {
    return null;
  }
}

function decode(value: string): string {
  try {
    return decodeURIComponent(value);
  } catch {
    return value;
  }
}
