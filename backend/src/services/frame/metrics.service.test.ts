// What a monitoring program reads of the running server.
import request from "supertest";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createApp } from "../../app.js";

/** The figures are the process's own, so this is a copy of the module that has seen nothing yet. */
async function freshMetrics(): Promise<typeof import("./metrics.service.js")> {
  // The query makes it a module of its own beside the one the app loads. A second call would get
  // the same copy, with the figures already counted.
  const copy = "./metrics.service.js?copy";
  return import(/* @vite-ignore */ copy);
}

beforeEach(() => {
  vi.stubEnv("KELO_METRICS_TOKEN", "for-the-scraper");
  vi.stubEnv("LOG_LEVEL", "silent");
});
afterEach(() => vi.unstubAllEnvs());

test("answers count for their company and for the whole process", async () => {
  const { recordRequest, recordWebVital, renderPrometheusText } = await freshMetrics();
  // The error counter is there from the start, at 0; a web vital appears only once it has a value.
  expect(renderPrometheusText()).toContain("\nkelo_http_errors_total 0\n");
  expect(renderPrometheusText()).not.toContain("kelo_web_vital");

  // With the 7 below, the last 500 sorted are 7, 102, 103 and so on. The median is the entry at
  // index 250, counted from 0: 101 + 250 = 351.
  for (let durationMs = 1; durationMs <= 600; durationMs += 1) recordRequest({ durationMs, statusCode: 204 });
  // The quote in the name must come out escaped, or it would end the label early.
  recordRequest({ tenant: 'a"b', durationMs: 7, statusCode: 503 });
  recordWebVital({ name: "lcp", value: 1200.5 });
  // None of these five may count, nor the unlisted name after them: only LCP is printed.
  for (const value of [-1, Number.NaN, Infinity, "3", null]) recordWebVital({ name: "CLS", value });
  recordWebVital({ name: "FID", value: 1 });

  const lines = renderPrometheusText().split("\n");
  expect(lines.filter((line) => !line.startsWith("#"))).toEqual([
    // Of the last 500: the 7 and 102 to 600.
    'kelo_http_request_duration_ms{quantile="0.5"} 351',
    'kelo_http_request_duration_ms{quantile="0.95"} 576',
    'kelo_http_request_duration_ms{quantile="0.99"} 596',
    ...["0.5", "0.95", "0.99"].map(
      (quantile) => `kelo_http_request_duration_ms{tenant="a\\"b",quantile="${quantile}"} 7`,
    ),
    'kelo_http_requests_total{status_class="2xx"} 600',
    'kelo_http_requests_total{tenant="a\\"b",status_class="5xx"} 1',
    'kelo_http_requests_total{status_class="5xx"} 1',
    "kelo_http_errors_total 1",
    'kelo_http_errors_total{tenant="a\\"b"} 1',
    ...["0.5", "0.75", "0.95"].map((quantile) => `kelo_web_vital{name="LCP",quantile="${quantile}"} 1200.5`),
    "",
  ]);
});

// The scheme's case and a second space do not matter. A wrong Authorization header is not rescued
// by a right X-Metrics-Token.
test.each([
  { headers: { Authorization: "bearer  for-the-scraper" }, status: 200 },
  { headers: { "X-Metrics-Token": "for-the-scraper" }, status: 200 },
  { headers: { "X-Metrics-Token": "for-the-scraper", Authorization: "Bearer wrong" }, status: 401 },
  { headers: { "X-Metrics-Token": "for-the-scraper1" }, status: 401 },
  { headers: {}, status: 401 },
])("the figures are shown with $headers: $status", async ({ headers, status }) => {
  expect((await request(createApp()).get("/metrics").set(headers)).status).toBe(status);
});

// The object as a name throws when it is turned into text, and even that must end in a 204.
test.each([{ vitals: "x" }, { vitals: [null, { name: { toString: 1 } }] }, undefined])(
  "a browser is never bothered: %o",
  async (body) => {
    expect((await request(createApp()).post("/rum").send(body)).status).toBe(204);
  },
);
