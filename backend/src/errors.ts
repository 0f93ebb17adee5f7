// How a refusal is raised: with its status, a code that programs go by, and a text that tells a person what to do.
import { createHttpError, type HttpError, type HttpErrorOptions } from "../../lib/httpError.js";

export { createHttpError, type HttpError };

type ErrorConstructor = (message: string, options?: Omit<HttpErrorOptions, "status" | "statusCode">) => HttpError;

/** The request is malformed, or a field failed its check. */
export const badRequest = refusal(400, "VALIDATION_FAILED");
/** No usable credentials. */
export const unauthorized = refusal(401, "UNAUTHENTICATED");
/** Signed in, but not permitted. */
export const forbidden = refusal(403, "FORBIDDEN");
/** The record does not exist, or not for this caller. */
export const notFound = refusal(404, "NOT_FOUND");
/** The record's present state forbids it (already posted, locked): the same request will never pass. */
export const conflict = refusal(409, "CONFLICT");
/** Well-formed, but a rule of accounting rejects it. */
export const unprocessable = refusal(422, "UNPROCESSABLE");
export const tooManyRequests = refusal(429, "RATE_LIMITED");
export const notImplemented = refusal(501, "NOT_IMPLEMENTED");
/** Something this server depends on is down, and the operator needs the reason: the text is shown. */
export const serviceUnavailable: ErrorConstructor = (message, options) =>
  createHttpError(message, { code: "SERVICE_UNAVAILABLE", expose: true, ...options, status: 503 });
/** The server's own fault: its text is never shown. */
export const internal: ErrorConstructor = (message, options) =>
  createHttpError(message, { code: "INTERNAL_ERROR", ...options, expose: false, status: 500 });

const reasonPhrases: Record<number, string> = {
  400: "Bad Request",
  401: "Unauthorized",
  403: "Forbidden",
  404: "Not Found",
  405: "Method Not Allowed",
  409: "Conflict",
  413: "Payload Too Large",
  422: "Unprocessable Entity",
  429: "Too Many Requests",
  501: "Not Implemented",
  503: "Service Unavailable",
  504: "Gateway Timeout",
};

export function httpReasonPhrase(status: number, fallback = "Request failed"): string {
  return reasonPhrases[status] ?? (status >= 500 ? "Internal Server Error" : fallback);
}

export function isAppError(error: unknown): boolean {
  return isErrorStatus(field(error, "status") ?? field(error, "statusCode"));
}

/** A defect of the program, or a failure of database or system: never the client's fault, whatever its wording. */
export function isInternalFailure(error: unknown): boolean {
  if (error === undefined || error === null) return false;
  const defects = [TypeError, ReferenceError, RangeError, SyntaxError, EvalError, URIError];
  if (defects.some((defect) => error instanceof defect) || field(error, "name") === "AssertionError") return true;
  if (isDatabaseLayerError(error)) return true;
  const code = String(field(error, "code") ?? field(error, "errno") ?? "")
    .trim()
    .toUpperCase();
  return /^P\d{4}$|^E[A-Z]{3,}$|^ER_[A-Z_]+$|^PROTOCOL_[A-Z_]+$/.test(code);
}

const refusalWording =
  /(?<![a-z0-9])(required|invalid|insufficient|must|cannot|locked|immutable|minimum|not found|already exists|at least)(?![a-z0-9])/i;

/** The status of an error that may carry none: its wording can make it a refusal, but a defect stays one, whatever is expected. */
export function classifyLegacyError(error: unknown, fallback = 500): number {
  if (isAppError(error)) return Number(field(error, "status") ?? field(error, "statusCode"));
  if (isInternalFailure(error)) return Math.max(500, fallback);
  return refusalWording.test(errorMessage(error).replaceAll("_", " ")) ? 400 : fallback;
}

export function isErrorStatus(status: unknown): status is number {
  return Number.isInteger(status) && Number(status) >= 400 && Number(status) <= 599;
}

export function isDatabaseLayerError(error: unknown): boolean {
  return /^(PrismaClient\w*Error|DriverAdapterError|SqlError)$/.test(String(field(error, "name") ?? ""));
}

/** The record would be the second with a value that only one may have. */
export function isUniqueViolation(error: unknown): boolean {
  return field(error, "code") === "P2002";
}

export function errorMessage(error: unknown): string {
  return error instanceof Error ? error.message : String(field(error, "message") ?? error ?? "");
}

/** A field of a caught value, which may be anything. */
export function field(value: unknown, name: string | symbol): unknown {
  return typeof value === "object" && value !== null ? Reflect.get(value, name) : undefined;
}

function refusal(status: number, code: string): ErrorConstructor {
  return (message, options) => createHttpError(message, { code, ...options, status });
}
