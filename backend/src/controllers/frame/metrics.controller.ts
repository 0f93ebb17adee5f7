// Takes in how fast pages were for people, and shows a monitoring program what this process has measured.
import type { Request, RequestHandler } from "express";
import { field } from "../../errors.js";
import { equalInConstantTime } from "../../security/digest.js";
import { recordWebVital, renderPrometheusText } from "../../services/frame/metrics.service.js";

const mostVitals = 12;

/** Answers nothing, whatever came: a browser sends this while the page is already closing. */
export const receiveWebVitals: RequestHandler = ({ body }, response) => {
  const vitals = field(body, "vitals");
  for (const vital of Array.isArray(vitals) ? vitals.slice(0, mostVitals) : []) {
    recordWebVital({ name: field(vital, "name"), value: field(vital, "value") });
  }
  response.status(204).end();
};

export function metricsFor(token: string): RequestHandler {
  return (request, response) => {
    if (!equalInConstantTime(presentedToken(request), token)) {
      response.status(401).json({ error: "Unauthorized", code: "METRICS_TOKEN_REQUIRED" });
      return;
    }
    response.setHeader("Content-Type", "text/plain; version=0.0.4; charset=utf-8");
    response.send(renderPrometheusText());
  };
}

function presentedToken(request: Request): string {
  const [, bearer] = /^bearer\s+(.+)$/i.exec(request.get("authorization") ?? "") ?? [];
  return (bearer ?? request.get("x-metrics-token") ?? "").trim();
}
