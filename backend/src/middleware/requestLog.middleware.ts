// Measures every answer, and writes a line for each where that is wanted.
import type { RequestHandler } from "express";
import { recordRequest } from "../services/frame/metrics.service.js";
import { requestPathForLog } from "./requestPathForLog.js";

/**
 * Both handlers note a start time, hang a one-time listener on the response's finish event and
 * pass control on at once, so the time covers everything that runs after them. An answer whose
 * connection breaks before it is fully sent leaves no finish event, hence neither a measurement
 * nor a line.
 */
export const measureRequest: RequestHandler = (request, response, next) => {
  const startedAt = performance.now();
  response.once("finish", () => {
    const durationMs = performance.now() - startedAt;
    // The tenant is read only now, so it counts even if a later step of the chain has set it.
    recordRequest({ tenant: request.tenant?.slug, durationMs, statusCode: response.statusCode });
  });
  next();
};

export const logRequest: RequestHandler = (request, response, next) => {
  const startedAt = performance.now();
  response.once("finish", () => {
    const ms = Math.round(performance.now() - startedAt);
    const { method } = request;
    request.log.info("HTTP", { method, path: requestPathForLog(request), status: response.statusCode, ms });
  });
  next();
};
