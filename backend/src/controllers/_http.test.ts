// What a person is told when something is refused or fails, and what the administrator finds of it.
import { createServer, request as httpRequest } from "node:http";
import { basename, dirname } from "node:path/posix";
import express, { type RequestHandler } from "express";
import request from "supertest";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { database } from "../database.js";
import { badRequest, internal, notImplemented, serviceUnavailable } from "../errors.js";
import { appErrorHandler } from "../middleware/error.middleware.js";
import { listErrors } from "../services/frame/errorLog.service.js";
import { inNewCompany } from "../testing/company.js";
import { listenOnFreePort } from "../testing/connections.js";
import { answer, type ControllerErrorOptions } from "./_http.js";
import { requestCalculation } from "./requestCalculation.js";

// Puts work that fails in a chosen way behind answer() and compares what the client receives with
// what listErrors finds afterwards. serving() builds a small application around one handler, and
// the table runs each failure through it. The later tests use the same application for
// calculations whose client leaves and for trouble caused in the database on purpose. They need a
// live MySQL database, since several failures are real ones and not imitations.
beforeEach(() => vi.stubEnv("LOG_LEVEL", "silent"));
afterEach(() => vi.unstubAllEnvs());

/**
 * Replaces the message of a failure that must not be shown, whether it is a 400 marked as hidden
 * or a 500.
 */
const safe = "The server could not complete this request safely.";
/**
 * The two rows collide with each other, so the insert fails whatever the table held before.
 */
const duplicate = () => database.organization.createMany({ data: [1, 2].map(() => ({ id: 999_999, name: "Twice" })) });
/**
 * Reading a property of null throws a TypeError whose message contains the word "invalid". That
 * word alone must not turn a defect into a refusal, as it does for the plain error
 * "invalid_mfa_secret".
 */
const crash = (): unknown => JSON.parse("null").invalid.minimum;
/**
 * Returns a function, so that the promise is rejected only when the handler calls it. A promise
 * rejected while the table is built would have nobody to catch it.
 */
const failing = (error: unknown) => () => Promise.reject(error);

/**
 * Splits the path between the mount and the route: /records/7 becomes a router at /records with
 * the route /7, and /x one at / with the route /x. Inside such a router request.url holds only the
 * last part, yet the log must show the whole path. The error handler is added last, because
 * Express looks for one only among the steps that follow the failure.
 */
function serving(path: string, handler: RequestHandler) {
  const app = express();
  app.use(express.json());
  // As behind the questions that the real chain asks the database in between.
  app.use((_request, _response, next) => void setImmediate(next));
  // Below a router of its own, as some domains stand.
  app.use(dirname(path), express.Router().all(`/${basename(path)}`, handler));
  app.use(appErrorHandler);
  return app;
}

/**
 * Without a code in answers, the body must not have one either. recorded says whether a row in the
 * error log is expected, and counts as false when left out.
 */
type Failure = {
  failure: string;
  work: () => unknown;
  options?: ControllerErrorOptions;
  answers: [status: number, message: string, code?: string];
  recorded?: boolean;
};

// What is recorded depends on the status that sendControllerError works out for itself, not on the
// one it sends. So the number in use is answered 409 and the senseless query 400, and both still
// leave a row. A default status covers unclear errors only: "No." becomes 423, while the crash
// stays 500 despite its default of 400.
test.each<Failure>([
  {
    failure: "a refusal",
    work: failing(badRequest("No such day.")),
    answers: [400, "No such day.", "VALIDATION_FAILED"],
  },
  {
    failure: "a hidden refusal",
    work: failing(badRequest("x", { expose: false })),
    answers: [400, safe, "VALIDATION_FAILED"],
  },
  {
    failure: "a refusal by its wording",
    work: failing(new Error("invalid_mfa_secret")),
    answers: [400, "invalid_mfa_secret"],
  },
  {
    failure: "a word within a word",
    work: failing(new Error("Connection terminated")),
    answers: [500, safe],
    recorded: true,
  },
  { failure: "a defect of the program", work: crash, answers: [500, safe], recorded: true },
  {
    failure: "a defect where refusals are expected",
    work: crash,
    options: { defaultStatus: 400 },
    answers: [500, safe],
    recorded: true,
  },
  {
    failure: "an unclear refusal",
    work: failing(new Error("No.")),
    options: { defaultStatus: 423, defaultCode: "X" },
    answers: [423, "No.", "X"],
  },
  {
    failure: "a fault to be hidden",
    work: failing(internal("x", { expose: true })),
    answers: [500, safe, "INTERNAL_ERROR"],
    recorded: true,
  },
  { failure: "a gap", work: failing(notImplemented("x")), answers: [501, safe, "NOT_IMPLEMENTED"], recorded: true },
  {
    failure: "a service that is down",
    work: failing(serviceUnavailable("The mail server timed out.")),
    answers: [503, "The mail server timed out.", "SERVICE_UNAVAILABLE"],
    recorded: true,
  },
  {
    failure: "a number in use",
    work: duplicate,
    answers: [409, "A record with the same unique value already exists.", "UNIQUE_CONSTRAINT"],
    recorded: true,
  },
  {
    failure: "a text too long for its column",
    work: () => database.organization.create({ data: { name: "x".repeat(192) } }),
    answers: [400, "One of the provided values is too long for the database field.", "VALUE_TOO_LONG"],
  },
  {
    failure: "a query that makes no sense",
    // The cast silences the compiler, so that Prisma itself meets the wrong type and refuses the
    // query before it reaches the database.
    work: () => database.organization.findFirst({ where: { id: "x" as never } }),
    answers: [
      400,
      "The request could not be processed because some fields were not valid for this database action.",
      "DB_QUERY_VALIDATION",
    ],
    recorded: true,
  },
  {
    failure: "half a character",
    work: () => database.organization.create({ data: { name: "Half", settingsJson: { emoji: "\ud83d" } } }),
    answers: [400, "One of the provided texts contains a damaged character.", "VALUE_UNREADABLE"],
  },
])("$failure is answered $answers", async ({ work, options = {}, answers, recorded = false }) => {
  // A new path for each case lets its row be told from those of other cases.
  const path = `/records/${crypto.randomUUID()}`;
  // The query string must stay out of the log: with it, the recorded path would not equal this
  // one.
  const { status, body } = await request(serving(path, answer("Save failed", work, options))).post(`${path}?secret=1`);
  // The code is added only if there is one, so an unexpected code makes the list longer and the
  // comparison fails.
  expect([status, body.message, ...(body.code ? [body.code] : [])]).toEqual(answers);
  expect(body.error).toBe(status >= 500 ? "Internal server error" : "Save failed");
  const inLog = async () => (await listErrors({ limit: 1000 })).some((error) => error.path === path);
  // The row is written without the answer waiting for it, so it may appear a little later.
  if (recorded) await expect.poll(inLog).toBe(true);
  else expect(await inLog()).toBe(false);
});

test("the error log is read as far as one asks, and never shows a stack", async () => {
  // The lists below are compared whole, so no older rows may remain.
  await database.$executeRaw`DELETE FROM error_log`;
  await database.$executeRaw`INSERT INTO error_log (status, occurred_at, stack) VALUES
    (500, NOW(3), 'x'), (503, NOW(3) - INTERVAL 2 HOUR, 'x'), (500, NOW(3) - INTERVAL 30 HOUR, 'x')`;
  const statuses = async (options: Parameters<typeof listErrors>[0]) =>
    (await listErrors(options)).map(({ status }) => status);
  // A limit of 0 counts as no limit given, not as a wish for nothing. The newest failure comes
  // first.
  expect(await statuses({ limit: 0 })).toEqual([500, 503, 500]);
  expect(await statuses({ limit: 2 })).toEqual([500, 503]);
  // An unreadable number of hours is ignored: the row found is two hours old.
  expect(await statuses({ status: 503, sinceHours: Number.NaN })).toEqual([503]);
  expect(await statuses({ sinceHours: 1 })).toEqual([500]);
  expect(Object.keys((await listErrors())[0] ?? {})).not.toContain("stack");
});

test("a calculation stops when the person who asked has gone, and not before", async () => {
  const seen: string[] = [];
  const application = serving("/x", async (incoming, response) => {
    const { signal, cleanup } = requestCalculation(incoming, response);
    // The body has been read to its end by now, and that end must not be taken for the client
    // leaving.
    seen.push(signal.aborted ? "stopped at once" : "begun");
    if (incoming.query.quick) response.end();
    else signal.addEventListener("abort", () => seen.push("stopped"));
    if (incoming.query.quick) cleanup();
  });
  const server = createServer(application);
  const port = await listenOnFreePort(server);
  const headers = { "Content-Type": "application/json" };
  await fetch(`http://127.0.0.1:${port}/x?quick=1`, { method: "POST", headers, body: '{"a":1}' });

  // Destroying the request raises an error on this side, which would end the test if nobody
  // listened for it.
  const leaving = httpRequest({ port, host: "127.0.0.1", path: "/x", method: "POST", headers }).on("error", () => {});
  leaving.end('{"a":1}');
  // Leaves only once the second calculation is running; earlier, there would be nothing to stop.
  await expect.poll(() => seen).toEqual(["begun", "begun"]);
  leaving.destroy();
  await expect.poll(() => seen).toEqual(["begun", "begun", "stopped"]);
  server.close();
});

test("trouble with the database is told apart from a mistake", () =>
  inNewCompany({}, async ({ currencyIds, organizationId }) => {
    const outcome = async (work: () => Promise<unknown>) => {
      const { status, body } = await request(serving("/x", answer("Save failed", work))).get("/x");
      return `${status} ${body.code}`;
    };
    // The query sleeps 300 milliseconds in a transaction that may last 50.
    const tooSlow = () =>
      database.$transaction((transaction) => transaction.$queryRaw`SELECT SLEEP(0.3)`, { timeout: 50 });
    expect(await outcome(tooSlow)).toBe("409 DB_TRANSACTION_FAILED");

    const { USD, AFN } = currencyIds;
    const rate = { organizationId, baseCurrencyId: USD, quoteCurrencyId: AFN, rateDate: new Date() };
    // The company and both currencies exist, so only the size of the number can be at fault.
    const beyondTheColumn = () => database.exchangeRate.create({ data: { ...rate, rate: "1e40" } });
    expect(await outcome(beyondTheColumn)).toBe("400 VALUE_TOO_LONG");

    // Not awaited yet: the query has to be running while the lines below look for its connection
    // and end it.
    const cutOff = outcome(() => database.$queryRaw`SELECT SLEEP(60)`);
    // The pattern has nothing after SLEEP(60), so it matches a statement that ends there. This
    // search contains the same words but goes on after them, and its own connection is left out
    // besides.
    const findIt = () => database.$queryRaw<{ ID: bigint }[]>`
      SELECT ID FROM information_schema.PROCESSLIST WHERE INFO LIKE '%SLEEP(60)' AND ID <> CONNECTION_ID()`;
    await expect.poll(findIt).toHaveLength(1);
    // KILL ends the whole connection and not just the statement, so the client loses it in the
    // middle of its query.
    await database.$executeRawUnsafe(`KILL ${(await findIt())[0]?.ID}`);
    expect(await cutOff).toBe("503 DB_CONNECTION_CLOSED");
  }));
