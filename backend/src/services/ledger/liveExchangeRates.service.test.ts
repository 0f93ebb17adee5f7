// Rates from a public service: read the right way round, and never more of the service than it gives.
import { createServer } from "node:http";
import { afterAll, beforeAll, expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { listenOnFreePort } from "../../testing/connections.js";
import { syncExchangeRatesFromWeb } from "./liveExchangeRates.service.js";
import { createMarketRateReader } from "./marketRates.js";

/**
 * Runs the rate sync against a local HTTP server that replies with whatever `answer` holds and
 * logs the requested paths in `requests`, so a test sets `answer` before it calls the sync. The
 * market reader needs no server: it is given its own clock and fetch, and the test moves time by
 * hand.
 */
let answer: { status?: number; body: unknown };
const requests: string[] = [];
const service = createServer((request, response) => {
  requests.push(request.url ?? "");
  response.writeHead(answer.status ?? 200, { "Content-Type": "application/json" }).end(JSON.stringify(answer.body));
});

beforeAll(async () => {
  // Set only now, because the port is known once the server listens. The sync reads the variable
  // at each call, so importing it earlier does no harm.
  process.env.EXCHANGE_RATE_API_URL = `http://127.0.0.1:${await listenOnFreePort(service)}/latest/{base}`;
});
afterAll(() => {
  delete process.env.EXCHANGE_RATE_API_URL;
  service.close();
});

test("what a unit of the base buys becomes what each currency is worth, once for the day", () =>
  inNewCompany({ baseCurrency: "AFN" }, async ({ organizationId }) => {
    await database.currency.create({ data: { organizationId, code: "EUR", name: "Euro" } });
    // One afghani buys 0.0125 dollars, so a dollar is saved as 1 / 0.0125 = 80. The base itself is
    // passed over without counting as skipped.
    answer = { body: { result: "success", base_code: "AFN", rates: { AFN: 1, USD: 0.0125 }, provider: "Rates Inc" } };
    const first = await syncExchangeRatesFromWeb({ rateDate: "2026-03-31" });
    expect(first).toMatchObject({
      rateDate: "2026-03-31",
      updatedCount: 1,
      skipped: [{ code: "EUR", reason: "Not returned by API for this base" }],
    });
    expect(requests.at(-1)).toBe("/latest/AFN");

    // The same id shows that the day's row was overwritten: 1 / 0.0117 = 85.4701. With no provider
    // in the answer, the source falls back to the default name.
    answer = { body: { result: "success", base_code: "AFN", rates: { USD: 0.0117 } } };
    const second = await syncExchangeRatesFromWeb({ rateDate: "2026-03-31" });
    expect(second.updated).toMatchObject([{ id: first.updated[0]?.id, source: "ExchangeRate-API (live)" }]);
    expect(Number(second.updated[0]?.rate)).toBeCloseTo(85.4701, 4);
  }));

// The last answer reports success but for another base; it carries no error type, hence the
// general message.
test.each([
  { status: 500, body: {}, refusal: "Exchange rate API HTTP 500" },
  { body: { result: "error", "error-type": "unsupported-code" }, refusal: "unsupported-code" },
  { body: { result: "success", base_code: "USD", rates: { AFN: 70 } }, refusal: "Exchange rate API returned an error" },
])("the answer $body saves nothing", ({ refusal, ...given }) =>
  inNewCompany({ baseCurrency: "AFN" }, async ({ organizationId }) => {
    answer = given;
    await expect(syncExchangeRatesFromWeb()).rejects.toMatchObject({ status: 500, message: refusal });
    expect(await database.exchangeRate.count({ where: { organizationId } })).toBe(0);
  }),
);

test("the market is asked once an hour, and its last quotes outlive a failure", async () => {
  const hour = 3_600_000;
  // Not zero, since the reader refuses a document whose update time is not positive.
  let time = 100 * hour;
  let asked = 0;
  const quotes = (minutesAhead = 0) => ({
    result: "success",
    base_code: "USD",
    rates: { USD: 1, AFN: 70, XXXX: 2, EUR: -1 },
    time_last_update_unix: time / 1000 + minutesAhead * 60,
    time_next_update_unix: time / 1000 + 24 * 3600,
  });
  let document: unknown = quotes();
  const read = createMarketRateReader({
    now: () => time,
    fetch: async () => {
      asked += 1;
      return Response.json(document);
    },
  });

  // Two reads at once share one request, as the count below confirms. XXXX and the negative EUR
  // are dropped, which leaves two rates.
  const [first] = await Promise.all([read(), read()]);
  expect(first).toMatchObject({ rates: { USD: 1, AFN: 70 }, stale: false, error: null });
  expect(Object.keys(first.rates)).toHaveLength(2);
  time += hour - 1;
  await read();
  expect(asked).toBe(1);

  // The hour is now full, so the reader asks again. Quotes dated ten minutes ahead exceed the
  // tolerance of five and are refused.
  time += 1;
  document = quotes(10);
  expect(await read()).toMatchObject({
    rates: { AFN: 70 },
    stale: true,
    error: expect.stringContaining("Last available"),
  });
  // A failure also keeps the reader quiet for an hour.
  time += hour - 1;
  await read();
  expect(asked).toBe(2);

  // Without earlier quotes there is nothing to fall back on.
  const broken = createMarketRateReader({ now: () => time, fetch: () => Promise.reject(new Error("offline")) });
  await expect(broken()).rejects.toThrow("Market rates temporarily unavailable");
});
