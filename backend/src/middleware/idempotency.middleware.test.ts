// A payment that is sent twice is made once, whatever came between.
import { createServer, request as httpRequest } from "node:http";
import express from "express";
import request from "supertest";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { answer } from "../controllers/_http.js";
import { conflict } from "../errors.js";
import { routeTable } from "../routes/routeTable.js";
import { listenOnFreePort } from "../testing/connections.js";
import { appErrorHandler } from "./error.middleware.js";

/**
 * Drives the idempotent middleware through a small Express app with the real route table and error
 * handler. The payment handler answers with its own run count, so an equal number shows a replay
 * and a higher one a new run. Counter and outcome are reset before each test, but the remembered
 * answers are not, which is why tests take fresh keys.
 */
let runs = 0;
let outcome: (() => unknown) | null = null;
beforeEach(() => {
  runs = 0;
  outcome = null;
  vi.stubEnv("LOG_LEVEL", "silent");
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

const app = express();
app.use(express.json());
app.use((incoming, response, next) => {
  incoming.authUserId = Number(incoming.get("x-test-user") ?? 1);
  // As protected fields are masked: for each reader, after the answer was made.
  const send = response.json.bind(response);
  // Spreading makes a masked copy and leaves the handler's object as it was, so the remembered
  // answer keeps the full account.
  response.json = (body) => send(incoming.authUserId === 1 && body.account ? { ...body, account: "****" } : body);
  next();
});
const pay = answer("Pay failed", () => {
  // Counted before the outcome is asked for, so refused and unfinished attempts count as runs too.
  runs += 1;
  return outcome ? outcome() : { payment: runs, account: "123456" };
});
app.use(
  routeTable([
    { method: "post", path: "/payments", idempotent: true, handler: pay },
    { method: "post", path: "/refunds", idempotent: true, handler: pay },
  ]),
);
app.use(appErrorHandler);

type Sent = { key?: string; body?: object; path?: string; headers?: Record<string, string> };
async function send({
  key = "k",
  body = { amount: 1, to: { a: 1, b: 2 } },
  path = "/payments",
  headers = {},
}: Sent = {}) {
  const answered = await request(app)
    .post(path)
    .set({ "Idempotency-Key": key, ...headers })
    .send(body);
  // Gives one comparable value: the error code if there is one, otherwise the payment number.
  return answered.body.code ?? answered.body.message ?? answered.body.payment;
}
const freshKey = () => crypto.randomUUID();

test("the same request is answered as the first time, and runs once", async () => {
  const key = freshKey();
  // The second body has the same content in another key order and must still count as the same
  // request.
  expect([await send({ key }), await send({ key, body: { to: { b: 2, a: 1 }, amount: 1 } })]).toEqual([1, 1]);
  const replay = await request(app)
    .post("/payments")
    .set({ "X-Idempotency-Key": key })
    .send({ amount: 1, to: { a: 1, b: 2 } });
  expect([replay.headers["x-idempotency-replayed"], replay.body.account, runs]).toEqual(["true", "****", 1]);
  expect(await send({ key, body: { amount: 2 } })).toBe("IDEMPOTENCY_PAYLOAD_MISMATCH");
  // The query belongs to the fingerprint but not to the lookup key, hence a mismatch and not a
  // second run.
  expect(await send({ key, path: "/payments?a=1" })).toBe("IDEMPOTENCY_PAYLOAD_MISMATCH");
});

test.each<Sent & { by: string }>([
  { by: "another person", headers: { "X-Test-User": "2" } },
  { by: "another book", headers: { "X-Accounting-Book-Id": "7" } },
  { by: "another path", path: "/refunds" },
])("the same key means something else for $by", async ({ by: _by, ...other }) => {
  const key = freshKey();
  expect([await send({ key }), await send({ key, ...other })]).toEqual([1, 2]);
});

test("what was refused may be tried again, and a key is forgotten after a day", async () => {
  const key = freshKey();
  outcome = () => Promise.reject(conflict("The period is locked."));
  expect(await send({ key })).toBe("CONFLICT");
  outcome = null;
  // The refused attempt was run 1, so the retry is run 2.
  expect(await send({ key })).toBe(2);
  // Only Date is faked, so that real timers keep the network calls going. One millisecond past 24
  // hours is enough to expire the entry.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 24 * 3_600_000 + 1 });
  expect(await send({ key })).toBe(3);
  expect(await send({ key: "x".repeat(257) })).toBe("IDEMPOTENCY_KEY_INVALID");
  // An empty key gives no protection, so both run. They are 4 and 5 because the overlong key was
  // refused before the handler.
  expect([await send({ key: "" }), await send({ key: "" })]).toEqual([4, 5]);
});

test("someone who lost the connection finds the answer later, and never pays twice", async () => {
  const key = freshKey();
  let finish = (_payment: object) => {};
  outcome = () => new Promise((resolve) => (finish = resolve));
  const server = createServer(app);
  const port = await listenOnFreePort(server);
  const headers = { "Idempotency-Key": key, "Content-Type": "application/json" };
  const first = httpRequest({ host: "127.0.0.1", port, method: "POST", path: "/payments", headers }).on(
    "error",
    () => {},
  );
  first.end(JSON.stringify({ amount: 1 }));
  // Waits until the handler has started; cut off earlier, the payment might never have begun.
  await expect.poll(() => runs).toBe(1);
  first.destroy();

  expect(await send({ key, body: { amount: 1 } })).toBe("IDEMPOTENCY_IN_PROGRESS");
  finish({ payment: 99 });
  // Polled, because the answer is stored a moment after the promise resolves. Until then the
  // middleware still reports it as in progress.
  await expect.poll(() => send({ key, body: { amount: 1 } })).toBe(99);
  expect(runs).toBe(1);
  server.close();
});
