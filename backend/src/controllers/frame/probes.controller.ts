// Answers what supervisors and load balancers ask: is the process alive, and may it be sent requests?
import type { RequestHandler } from "express";
import { probeDatabaseConnection } from "../../databaseProbe.js";
import { isDraining } from "../../lifecycle.js";
import { probe as probeWitness } from "../../services/frame/auditWitness.service.js";
import { createReadinessProbe } from "../../services/frame/readiness.js";

const service = "kelo-ledger-api";

/** Reads neither the database nor the shut-down: a short outage must not become a loop of restarts. */
export const alive: RequestHandler = (_request, response) => {
  response.json({ ok: true, service });
};

export function ready(): RequestHandler {
  const probeDatabase = createReadinessProbe(probeDatabaseConnection);
  return async (_request, response) => {
    const draining = isDraining();
    const database = draining ? { ok: false } : await probeDatabase();
    // Without the audit trail's witness nothing could be changed here.
    const ok = database.ok && (await probeWitness()).ok;
    response.status(ok ? 200 : 503).json({ ok, service, draining, database });
  };
}

export const root: RequestHandler = (_request, response) => {
  response.type("text/plain").send("API Running");
};
