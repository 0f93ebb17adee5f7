// Reads JSON bodies before anyone is known, so within tight limits.
import express, { type RequestHandler } from "express";
import { assertSafeJsonGraph } from "../security/jsonGraph.js";
import { isEvidenceUploadRoute } from "./evidenceUpload.middleware.js";
import { type GraphCheck, policy } from "./protectedBody.middleware.js";

const kibibyte = 1024;

const types = ["application/json", "application/scim+json"];
// Bodies come as they are: a small one that unpacks into a huge one would pass the limit.
const parseSmall = express.json({ type: types, limit: 64 * kibibyte, inflate: false });
const parseOrdinary = express.json({ type: types, limit: 1024 * kibibyte, inflate: false });

export const parseJsonBody: RequestHandler = (request, response, next) => {
  // Large ones wait until their sender is known.
  if (isEvidenceUploadRoute(request) || policy(request)) return next();
  const isSignIn = request.path.startsWith("/auth/") || request.path.startsWith("/setup/");
  return (isSignIn ? parseSmall : parseOrdinary)(request, response, next);
};

export const requireSafeJson: RequestHandler = (request, _response, next) => {
  assertSafeJsonGraph(request.body);
  next();
};

export const checkLargeBody: GraphCheck = (body, _request, { kind }) => {
  assertSafeJsonGraph(body, {
    allowBackup: kind === "backup",
    allowOcrImage: kind === "ocrImage",
    allowCrmAttachment: kind === "attachment",
  });
};
