// While the audit trail's outside witness cannot be reached, nothing is changed: a change nobody has seen could be denied.
import type { RequestHandler } from "express";
import { changesData } from "../../../lib/httpMethods.js";
import { probe } from "../services/frame/auditWitness.service.js";

export const requireAuditWitnessForWrites: RequestHandler = async (request, response, next) => {
  if (!changesData(request.method) || (await probe()).ok) return next();
  const message = "The service is temporarily unavailable. Please try again shortly.";
  response.status(503).json({ error: { message, code: "AUDIT_WITNESS_UNAVAILABLE" } });
};
