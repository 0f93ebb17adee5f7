// Between requests and services: runs the work, answers JSON, and sends every failure to one place.
import type { Request, RequestHandler, Response } from "express";
import { isRecord } from "../../../lib/isRecord.js";
import { type LanguageId, normalizeLanguage } from "../../../src/i18n/languages.js";
import { badRequest, classifyLegacyError, errorMessage, field, isInternalFailure } from "../errors.js";
import { logger } from "../logging.js";
import { isUnfitValue, toPublicError } from "../middleware/error.middleware.js";
import { requestPathForLog } from "../middleware/requestPathForLog.js";
import { recordError } from "../services/frame/errorLog.service.js";

export type ControllerErrorOptions = {
  /** The label of a refusal, such as "Load assets failed". */
  fallback?: string;
  /** The status of a failure that names none. */
  defaultStatus?: number;
  defaultCode?: string;
};

/**
 * A handler that answers what the work returns, as JSON. Work that answers by itself (a download) returns nothing.
 * The label names the operation to the person whose request is refused.
 */
export function answer(
  label: string,
  work: (request: Request, response: Response) => unknown,
  options: Omit<ControllerErrorOptions, "fallback"> = {},
): RequestHandler {
  return async (request, response) => {
    try {
      const result = await work(request, response);
      // Also when the client has gone: it will ask again with the same key, and must find this answer.
      if (!response.headersSent) response.json(result ?? null);
    } catch (error) {
      sendControllerError(response, error, { ...options, fallback: label });
    }
  };
}

export function sendControllerError(response: Response, error: unknown, options: ControllerErrorOptions = {}): void {
  const request: Request | undefined = response.req;
  const telemetryStatus = isUnfitValue(error) ? 400 : classifyLegacyError(error, options.defaultStatus ?? 500);
  const { status, body } = toPublicError(error, {
    fallback: options.fallback,
    defaultStatus: telemetryStatus,
    requestId: request?.requestId,
  });

  const log = request?.log ?? logger;
  const path = request ? requestPathForLog(request) : null;
  const requestId = request?.requestId ?? null;
  const message = errorMessage(error) || "Unknown error";
  if (telemetryStatus >= 500) {
    const code = field(error, "code") ?? null;
    const record = { requestId, method: request?.method ?? null, path, status: telemetryStatus, code, message };
    log.error("Controller 5xx", { ...record, err: error });
    void recordError({ ...record, stack: field(error, "stack"), actorId: request?.authUserId ?? null });
  } else if (isInternalFailure(error)) {
    const name = field(error, "name") ?? null;
    log.warn("Internal-looking error returned as 4xx", { requestId, path, status: telemetryStatus, name, message });
  }

  if (options.defaultCode && !body.code) body.code = options.defaultCode;
  if (response.headersSent) response.destroy();
  else response.status(status).json(body);
}

/** The fields that the request brings. Each still has to be checked: anything may stand in it. */
export function bodyOf(request: Request): Record<string, unknown> {
  return isRecord(request.body) ? request.body : {};
}

/** Who did it and from where, for the audit trail. */
export function actorMeta(request: Request) {
  return {
    actorId: request.authUserId ?? null,
    actorName: request.authUser?.name || request.authUser?.email || null,
    ip: request.ip ?? null,
    userAgent: request.get("user-agent") ?? null,
  };
}

/** From where somebody signs in, and the language in which they read: what their letters go by. */
export function callerOf(request: Request) {
  return { ipAddress: request.ip, userAgent: request.get("user-agent"), language: languageOfRequest(request) };
}

export function languageOfRequest(request: Request): LanguageId {
  return normalizeLanguage(request.acceptsLanguages()[0]);
}

/** The record number in the path. Anything but a positive whole number is refused before it reaches a query. */
export function idParam(request: Request, name = "id"): number {
  const text = request.params[name];
  const id = typeof text === "string" && /^[1-9]\d{0,15}$/.test(text) ? Number(text) : 0;
  if (!Number.isSafeInteger(id) || id < 1) throw badRequest(`A valid ${name} is required.`, { code: "INVALID_ID" });
  return id;
}

/** A value from behind the question mark; undefined when it is missing or empty. Given twice, it would be no text any more. */
export function queryText(request: Request, name: string): string | undefined {
  const value = request.query[name];
  if (value === undefined || value === "") return undefined;
  if (typeof value !== "string") throw badRequest(`${name} can be given only once.`);
  return value;
}
