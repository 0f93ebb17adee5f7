// Large bodies are read only after their sender is known, permitted and within limits: nobody else can fill the memory.
import express, { type Request, type RequestHandler, Router } from "express";
import { internal } from "../errors.js";
import { createRateLimiter, tenantUserKey } from "./rateLimit.middleware.js";

/**
 * A request that matches a rule runs through one private router in a fixed order: sender check,
 * rate limit, free slot, parsing, graph check. Every other request goes straight on. The rule
 * isn't stored on the request; steps that need it look it up again from method and path. Whatever
 * sets authUser must run before this, or each large body is answered with 401.
 */
export type ProtectedBodyRule = {
  limitBytes: number;
  /** Any one of these permits it. */
  privileges: readonly string[];
  kind: "backup" | "ocrImage" | "attachment";
};

const mebibyte = 1024 * 1024;
const mostAtOnce = 2;

const rules: readonly (ProtectedBodyRule & { path: RegExp })[] = [
  {
    path: /^\/admin\/backup-(import|validate|verify)$/,
    limitBytes: 25 * mebibyte,
    privileges: ["backup.manage"],
    kind: "backup",
  },
  { path: /^\/ai\/ocr$/, limitBytes: 12 * mebibyte, privileges: ["reports.view"], kind: "ocrImage" },
  {
    path: /^\/crm\/(parties|leads|opportunities|activities)\/[1-9]\d*\/attachments$/,
    limitBytes: 8 * mebibyte,
    privileges: [
      "customers.manage",
      "contacts.register",
      "crm.read",
      "crm.create",
      "crm.edit",
      "crm.assign",
      "crm.convert",
      "crm.configure",
    ],
    kind: "attachment",
  },
  {
    path: /^\/workplace\/records\/(activity|supportTicket)\/[1-9]\d*\/attachments$/,
    limitBytes: 8 * mebibyte,
    privileges: ["workplace.read", "workplace.manage", "tasks.manage", "marketing.manage", "support.manage"],
    kind: "attachment",
  },
];

/** The rule for a request that may bring a large body. All others are read early, within a small limit. */
export function policy(request: Pick<Request, "method" | "path">): ProtectedBodyRule | undefined {
  if (request.method !== "POST") return undefined;
  // One closing slash is dropped, so "/ai/ocr/" meets the same anchored pattern as "/ai/ocr". The
  // lookbehind wants a character before the slash, which leaves "/" as it is.
  const path = request.path.replace(/(?<=.)\/$/, "");
  return rules.find((rule) => rule.path.test(path));
}

export type GraphCheck = (body: unknown, request: Request, rule: ProtectedBodyRule) => void;

export function createProtectedBodyParser({ checkGraph }: { checkGraph: GraphCheck }): RequestHandler {
  const steps = Router();
  steps.use(
    requirePermittedSender,
    createRateLimiter({ max: 20, key: tenantUserKey, code: "LARGE_BODY_RATE_LIMITED" }),
    limitAtOnce(),
    parseWithinRule(),
    (request, _response, next) => {
      // Runs last because it needs the parsed body. If it throws, next is not called here and
      // Express hands the error to its error handling.
      checkGraph(request.body, request, ruleOf(request));
      next();
    },
  );
  return (request, response, next) => (policy(request) ? steps(request, response, next) : next());
}

const requirePermittedSender: RequestHandler = (request, response, next) => {
  if (!request.authUser) {
    response.status(401).json({ code: "AUTH_REQUIRED" });
    return;
  }
  const held = new Set(request.authUser.privileges);
  if (ruleOf(request).privileges.some((privilege) => held.has(privilege))) return next();
  response.status(403).json({ code: "AUTH_MISSING_PRIVILEGE" });
};

function limitAtOnce(): RequestHandler {
  let inProgress = 0;
  return (_request, response, next) => {
    // The step before may have waited for a shared store, and the sender has gone meanwhile.
    if (response.destroyed || response.writableEnded) return;
    // With two bodies in progress a third is refused before it is counted, so its own close takes
    // nothing off the count.
    if (inProgress >= mostAtOnce) {
      response.setHeader("Retry-After", "2");
      response.status(503).json({ code: "UPLOAD_CAPACITY_BUSY", message: "Uploads are busy. Retry shortly." });
      return;
    }
    inProgress += 1;
    // The slot is held until the response closes, not just until the body is read, because the
    // parsed body may be in use until then. A response already closed would never give its slot
    // back, hence the check at the top.
    response.once("close", () => {
      inProgress -= 1;
    });
    next();
  };
}

function parseWithinRule(): RequestHandler {
  // One parser for each different limit: the two rules of 8 MiB share one, so four rules make
  // three parsers. Lookup can't miss, as the keys come from the same rules.
  const parsers = new Map(rules.map(({ limitBytes: limit }) => [limit, express.json({ limit, inflate: false })]));
  return (request, response, next) => parsers.get(ruleOf(request).limitBytes)?.(request, response, next);
}

function ruleOf(request: Request): ProtectedBodyRule {
  const rule = policy(request);
  // Reached only if a step runs for a request without a rule; the check in front of the router
  // keeps those out.
  if (!rule) throw internal("This request brings no large body.");
  return rule;
}
