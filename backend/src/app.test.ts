// What every request meets before it reaches a route: who is let through, what is refused, and with which answer.
import { createServer } from "node:http";
import request from "supertest";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createApp } from "./app.js";
import { field } from "./errors.js";
import { inNewCompany } from "./testing/company.js";
import { beginRequest, listenOnFreePort } from "./testing/connections.js";
import { newPerson } from "./testing/people.js";
import { requestsIn } from "./testing/requests.js";

// Sends HTTP requests to applications built by createApp and compares the status, code and headers
// that come back. Where one request at a time is enough, supertest calls the application directly;
// where connections must stay open side by side, listen() starts a server and beginRequest takes
// up the places. createApp settles its configuration while it is being built, so a test stubs the
// environment first. A request that passed the checks under test shows itself by the next refusal:
// AUTH_REQUIRED without a sign-in, ROUTE_NOT_FOUND with the right privilege.
beforeEach(() => vi.stubEnv("LOG_LEVEL", "silent"));
// CORS_ORIGINS and KELO_TRUST_PROXY are stubbed below; left in place, they would shape the
// application of the next test.
afterEach(() => vi.unstubAllEnvs());

/**
 * Wraps the value in that many arrays: nested(2) gives [[1]]. The innermost value counts towards
 * the depth unless it is null, which is why 13 levels around 1 are refused below and 13 around
 * null pass.
 */
const nested = (levels: number, value: unknown = 1): unknown => (levels === 0 ? value : [nested(levels - 1, value)]);
const json = (value: unknown) => JSON.stringify(value);

// Limits are tested in pairs, the last size that passes and the first that does not. The three
// lists of 1,700 empty arrays each stay below 2,000 entries, so it is their sum of 5,100 that is
// refused. Forbidden keys are written as raw text, because __proto__ in an object literal sets the
// prototype and JSON.stringify would leave it out. Halves of a character leave JSON.stringify as
// plain escapes, so the damage appears only after parsing. 70,000 characters are too many for
// /auth/login, though /x takes 200,000.
test.each([
  { body: '{"a":', answer: "400 INVALID_JSON" },
  { body: '"text"', answer: "400 INVALID_JSON" },
  { body: json(nested(12)), answer: "passes" },
  { body: json(nested(13)), answer: "400 REQUEST_BODY_TOO_DEEP" },
  { body: json(nested(13, null)), answer: "passes" },
  { body: json({ a: "x".repeat(200_000) }), answer: "passes" },
  { body: json({ a: "x".repeat(200_001) }), answer: "400 REQUEST_FIELD_TOO_LARGE" },
  { body: json(Array(2000).fill(1)), answer: "passes" },
  { body: json(Array(2001).fill(1)), answer: "400 REQUEST_BODY_TOO_LARGE" },
  { body: json(Array(3).fill(Array(1700).fill([]))), answer: "400 REQUEST_BODY_TOO_COMPLEX" },
  { body: '{"a":{"__proto__":{"isAdmin":true}}}', answer: "400 REQUEST_BODY_FORBIDDEN_KEY" },
  { body: '[{"constructor":1}]', answer: "400 REQUEST_BODY_FORBIDDEN_KEY" },
  { body: '{"amount":{"toString":1}}', answer: "400 REQUEST_BODY_FORBIDDEN_KEY" },
  { body: json({ a: ["cut \ud83d"] }), answer: "400 REQUEST_TEXT_DAMAGED" },
  { body: json({ "\udca9": 1 }), answer: "400 REQUEST_TEXT_DAMAGED" },
  // An older password may hold such a half, and must go on opening its account.
  { body: json({ whole: "\ud83d\udca9", currentPassword: "\ud83d" }), answer: "passes" },
  { body: json({ a: "x".repeat(2 ** 20) }), answer: "413 PAYLOAD_TOO_LARGE" },
  { body: json({ a: "x".repeat(70_000) }), path: "/auth/login", answer: "413 PAYLOAD_TOO_LARGE" },
  { body: json({}), headers: { "Content-Encoding": "gzip" }, answer: "415 undefined" },
])("a body that is $answer: $body", async ({ body, path = "/x", headers = {}, answer }) => {
  // The body is already text and goes out unchanged, so broken JSON arrives broken. The content
  // type has to be set before send(), which would otherwise label a string as a form.
  const response = await request(createApp())
    .post(path)
    .set({ "Content-Type": "application/json", ...headers })
    .send(body);
  // An answer without a code gives "undefined" here, as the row for gzip expects.
  const refusal = `${response.status} ${response.body.code}`;
  // Nobody has signed in: that is the first thing asked of a body that is in order.
  expect(refusal === "401 AUTH_REQUIRED" ? "passes" : refusal).toBe(answer);
});

// "unreadable" is an ordinary answer that lacks the header a browser needs, while CORS_BLOCKED is
// a refusal with a code. A star stands for exactly one label: shop.a.example fits,
// x.shop.a.example does not, and admin.a.example is refused although it would fit. Scheme and port
// must agree as well, but upper and lower case do not matter.
test.each([
  { allowed: "", origin: "http://localhost:3000", outcome: "readable" },
  { allowed: "", origin: "https://elsewhere.example", outcome: "unreadable" },
  { allowed: "https://a.example", origin: "https://a.example", outcome: "readable" },
  { allowed: "https://a.example", origin: "kelo://kelo.localhost", outcome: "readable" },
  { allowed: "https://a.example", origin: "http://localhost:3000", outcome: "CORS_BLOCKED" },
  { allowed: "https://*.a.example", origin: "https://shop.A.example", outcome: "readable" },
  { allowed: "https://*.a.example", origin: "https://x.shop.a.example", outcome: "CORS_BLOCKED" },
  { allowed: "https://*.a.example", origin: "https://admin.a.example", outcome: "CORS_BLOCKED" },
  { allowed: "https://*.a.example", origin: "http://shop.a.example", outcome: "CORS_BLOCKED" },
  { allowed: "https://*.a.example", origin: "https://shop.a.example:8443", outcome: "CORS_BLOCKED" },
  { allowed: "https://*.a.example:8443", origin: "https://shop.a.example:8443", outcome: "readable" },
  { allowed: "https://*.a.example", origin: "https://shopxa.example", outcome: "CORS_BLOCKED" },
])("with '$allowed' allowed, a page of $origin finds answers $outcome", async ({ allowed, origin, outcome }) => {
  vi.stubEnv("CORS_ORIGINS", allowed);
  // This path is answered after the CORS step and before anyone is asked to sign in, so the
  // outcome depends on the origin alone.
  const { body, headers } = await request(createApp()).get("/healthz").set({ Origin: origin });
  // The header must repeat the origin letter by letter, even where the pattern matched it in
  // another case, as with shop.A.example.
  const readable = headers["access-control-allow-origin"] === origin ? "readable" : "unreadable";
  expect(body.code ?? readable).toBe(outcome);
});

test("answers name their request, and tell browsers to be careful with them", async () => {
  const app = createApp();
  const id = "0F8FAD5B-D9CB-469F-A165-70867728950E";
  const kept = await request(app).get("/x").set({ "X-Request-Id": id });
  expect([kept.headers["x-request-id"], kept.body.requestId]).toEqual([id, id]);
  expect(kept.headers).toMatchObject({ "cache-control": "no-store", "x-frame-options": "DENY" });
  expect(kept.headers["x-powered-by"]).toBeUndefined();

  // The accented letter can be sent in a header but does not belong in an identifier, so the
  // server puts one of its own in its place.
  const replaced = await request(app).get("/healthz").set({ "X-Request-Id": "1\u00e9" });
  expect(replaced.headers["x-request-id"]).toMatch(/^[0-9a-f-]{36}$/);
});

test("128 requests at once are served, one more is refused, and one that ends frees its place", async () => {
  const { port, address, close } = await listen();
  // Their bodies never come, so each keeps its place.
  const waiting = await Promise.all(Array.from({ length: 128 }, () => beginRequest(port, "/x")));

  expect((await fetch(`${address}/readyz`)).status).toBe(503);
  // The capacity step stands before the one that assigns identifiers, so this refusal has neither
  // a header nor a requestId in its body.
  const refused = await fetch(`${address}/x`);
  expect([await refused.json(), refused.headers.get("x-request-id")]).toEqual([
    { code: "REQUEST_CAPACITY_BUSY" },
    null,
  ]);
  expect((await fetch(`${address}/healthz`)).status).toBe(200);

  waiting.pop()?.destroy();
  // The server learns of the closed connection a moment later, so the question is repeated until
  // the place is free.
  await expect.poll(async () => (await fetch(`${address}/readyz`)).status).toBe(200);
  // Closing a server does not end requests that are still under way; the other 127 connections
  // have to be ended here.
  for (const socket of waiting) socket.destroy();
  close();
});

test("a large body is read only for someone who may send it", () =>
  inNewCompany({}, async (company) => {
    const large = { file: "x".repeat(2_000_000) };
    const path = "/admin/backup-validate";
    // Two million characters exceed the ordinary limit, yet the answer concerns the sign-in: on
    // this path the size is judged only after the person.
    expect((await request(createApp()).post(path).send(large)).body.code).toBe("AUTH_REQUIRED");
    const clerk = await requestsIn(company, { privileges: ["reports.view"] });
    expect((await clerk.ask("post", path, large)).body).toEqual({ code: "AUTH_MISSING_PRIVILEGE" });
    const keeper = await requestsIn(company, { privileges: ["backup.manage"] });
    // No route answers here, so this code means that the body was read and accepted.
    expect((await keeper.ask("post", path, large)).body.code).toBe("ROUTE_NOT_FOUND");
    // The privilege widens the limit for certain paths only; elsewhere the same body is still too
    // large.
    expect((await keeper.ask("post", "/x", large)).body.code).toBe("PAYLOAD_TOO_LARGE");
    expect((await keeper.ask("post", path, { a: nested(13) })).body.code).toBe("REQUEST_BODY_TOO_DEEP");
    expect((await keeper.ask("post", path, { file: "x".repeat(27_000_000) })).body.code).toBe("PAYLOAD_TOO_LARGE");
  }));

test("two large bodies are read at a time", async () => {
  const { authorization } = await newPerson({ privileges: ["backup.manage"] });
  const { port, address, close } = await listen();
  const path = "/admin/backup-validate";
  // Sends a tiny body, so a refusal can only come from the places being taken and not from the
  // size.
  const send = async () => {
    const headers = { ...authorization, "Content-Type": "application/json" };
    const answer = await fetch(address + path, { method: "POST", headers, body: "{}" });
    return `${answer.status} ${field(await answer.json(), "code")}`;
  };
  const waiting = await Promise.all([1, 2].map(() => beginRequest(port, path, authorization)));
  // The two held requests may not have arrived yet, in which case the first attempts still get
  // 404; hence the polling.
  await expect.poll(send).toBe("503 UPLOAD_CAPACITY_BUSY");
  waiting.pop()?.destroy();
  await expect.poll(send).toBe("404 ROUTE_NOT_FOUND");
  for (const socket of waiting) socket.destroy();
  close();
});

// Refused are a bare number, ranges that cover every address, an empty entry after a comma, a
// doubled prefix, a prefix beyond the 32 bits of IPv4, a word, and a list of 33 entries.
test.each(["2", "10.0.0.0/0", "::/0", "10.0.0.1,", "10.0.0.1/8/8", "10.0.0.1/33", "all", Array(33).fill("::1").join()])(
  "the server refuses to trust '%s' with its callers' addresses",
  (setting) => {
    vi.stubEnv("KELO_TRUST_PROXY", setting);
    // The setting is checked while the application is built, so a server with a bad one fails at
    // its start and the message names the variable.
    expect(() => createApp()).toThrow("KELO_TRUST_PROXY");
  },
);

test("an administrator sees the server's failures, and nobody else does", () =>
  inNewCompany({}, async (company) => {
    const { ask } = await requestsIn(company, { privileges: ["audit.read"] });
    expect((await ask("get", "/admin/system-health")).body).toMatchObject({ database: { connected: true } });
    // A status that is no number does not make the request fail.
    expect((await ask("get", "/admin/error-log?status=abc&limit=1")).status).toBe(200);
    const person = await newPerson({ privileges: ["reports.view"] });
    const refused = await request(createApp()).get("/admin/error-log").set(person.authorization);
    expect(refused.body).toMatchObject({ code: "AUTH_MISSING_PRIVILEGE", missingPrivilege: "audit.read" });
  }));

/**
 * Gives a real port, which raw sockets and fetch can share. The caller must end its open sockets
 * and call close().
 */
async function listen() {
  const server = createServer(createApp());
  const port = await listenOnFreePort(server);
  return { port, address: `http://127.0.0.1:${port}`, close: () => server.close() };
}
