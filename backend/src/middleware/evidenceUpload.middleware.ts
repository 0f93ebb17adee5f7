// Receipts and auditors' evidence come as JSON of up to 10 MiB. Their routes read it themselves, after they have checked who sends it.
import express, { type Request, type RequestHandler } from "express";
import { badRequest, createHttpError } from "../errors.js";
import { MAX_EVIDENCE_UPLOAD_BYTES } from "../security/uploadPayload.js";
import { createRateLimiter, tenantUserKey } from "./rateLimit.middleware.js";

/**
 * Recognises the two upload routes, limits how often they are called, parses their JSON and checks
 * its shape. The parser has to run before validateEvidenceUploadBody, which reads the parsed body.
 * Base64 turns each started group of 3 bytes into 4 characters, so 10 bytes would need 16.
 */
export const MAX_EVIDENCE_BASE64_CHARS = Math.ceil(MAX_EVIDENCE_UPLOAD_BYTES / 3) * 4;
/** Room for the file's name and type beside it. */
export const EVIDENCE_UPLOAD_JSON_LIMIT_BYTES = MAX_EVIDENCE_BASE64_CHARS + 4096;

/**
 * Each id is exactly one path segment, and a trailing slash is accepted.
 */
const routes = /^\/(expense-reports\/lines\/[^/]+\/receipt|compliance\/pbc-requests\/[^/]+\/evidence)\/?$/;
const fields = ["fileName", "mimeType", "contentBase64"] as const;

export function isEvidenceUploadRoute(request: Pick<Request, "method" | "path">): boolean {
  return request.method === "POST" && routes.test(request.path);
}

export const evidenceUploadRateLimit = createRateLimiter({
  max: Number(process.env.KELO_EVIDENCE_UPLOAD_RATE_LIMIT_MAX) || 30,
  key: tenantUserKey,
  code: "EVIDENCE_UPLOAD_RATE_LIMITED",
  message: "Too many evidence uploads. Please wait before trying again.",
});

export const parseEvidenceUploadJson = express.json({ limit: EVIDENCE_UPLOAD_JSON_LIMIT_BYTES });

export const validateEvidenceUploadBody: RequestHandler = ({ body }, _response, next) => {
  if (typeof body !== "object" || body === null || Array.isArray(body)) {
    throw badRequest("Evidence upload body must be a JSON object.", { code: "EVIDENCE_UPLOAD_BODY_INVALID" });
  }
  const fieldInvalid = { code: "EVIDENCE_UPLOAD_FIELD_INVALID" };
  // Unknown names are refused here; the type check after it also catches a missing field, whose
  // type is "undefined".
  if (Object.keys(body).some((name) => !fields.some((field) => field === name))) {
    throw badRequest("Evidence upload body contains an unsupported field.", fieldInvalid);
  }
  if (fields.some((field) => typeof body[field] !== "string")) {
    throw badRequest("Evidence upload fields must be strings.", fieldInvalid);
  }
  if (body.fileName.length > 1024 || body.mimeType.length > 256) {
    throw badRequest("Evidence upload metadata is too large.", { code: "EVIDENCE_UPLOAD_METADATA_TOO_LARGE" });
  }
  // Measures the encoded text. The parser admits 4096 bytes more, so a slightly oversized file
  // gets this message instead of the parser's general one.
  if (body.contentBase64.length > MAX_EVIDENCE_BASE64_CHARS) {
    const message = "File is too large. Maximum 10 MB.";
    throw createHttpError(message, { status: 413, code: "EVIDENCE_UPLOAD_TOO_LARGE" });
  }
  next();
};
