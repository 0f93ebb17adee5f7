// Log lines as people search them: one line each, the same columns, nothing that cannot be written.
import { afterEach, expect, test, vi } from "vitest";
import { createLogger, formatStructuredLine, shouldEmit, withContext } from "./kelo-structured-log.js";

// Pins down the text of log lines, the level filter and how a request's context is merged, using
// the real formatter and loggers. Some tests stub LOG_LEVEL, which the code reads at each call,
// and one replaces the write of stderr. The hook undoes both after each test, so that none
// inherits another's level or a silenced stream.
afterEach(() => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

const circular: Record<string, unknown> = {};
// JSON.stringify throws on an object that holds itself, which leads the formatter to its fallback
// text.
circular.self = circular;

// The scope column is 14 wide: "backend-process" has 15 characters and is cut to 13 plus an
// ellipsis, while "thirteen-long" has 13 and gets one blank. "%%%" loses every character and
// becomes "app".
test.each([
  {
    scope: "api",
    level: "info",
    message: "HTTP",
    details: { status: 200 },
    line: 'INFO  | api            | HTTP {"status":200}',
  },
  {
    scope: " Backend  Process ",
    level: "warning",
    message: "a\r\nb\nc",
    details: [],
    line: "WARNI | backend-proce… | a b c",
  },
  { scope: "thirteen-long", level: "debug", message: undefined, details: "x", line: "DEBUG | thirteen-long  |  x" },
  {
    scope: "%%%",
    level: "error",
    message: "m",
    details: circular,
    line: 'ERROR | app            | m {"_error":"details_not_serializable"}',
  },
])("$scope writes $line", ({ scope, level, message, details, line }) => {
  // The time differs in each run, so only its length is compared: 24 characters in ISO form.
  const [time, ...rest] = formatStructuredLine(scope, level, message, details).split(" | ");
  expect([time?.length, rest.join(" | ")]).toEqual([24, line]);
});

test("an error is cut to its head, after what else is said", () => {
  const line = formatStructuredLine("api", "error", "m", { err: new TypeError("no"), status: 500 });
  const { status, error } = JSON.parse(line.slice(line.indexOf("{")));
  expect([status, error.name, error.message, error.stackHead.split(" ← ").length]).toEqual([500, "TypeError", "no", 5]);
});

test.each([
  { setting: "warning", written: ["error", "warn"] },
  { setting: " DEBUG ", written: ["error", "warn", "info", "debug"] },
  { setting: "verbose", written: ["error", "warn", "info"] },
  { setting: "off", written: [] },
])("with the level '$setting', $written are written", ({ setting, written }) => {
  vi.stubEnv("LOG_LEVEL", setting);
  // "verbose" is no known level and falls back to the rank of info, which leaves out debug alone.
  expect(["error", "warn", "info", "debug"].filter(shouldEmit)).toEqual(written);
});

test("a request's logger names the company once it is known", () => {
  vi.stubEnv("LOG_LEVEL", "");
  const write = vi.spyOn(process.stderr, "write").mockReturnValue(true);
  let tenant: string | undefined;
  // Passed as a function, since an object built here would keep the tenant undefined for good.
  const log = withContext(createLogger("api"), () => ({ requestId: "r", tenant }));
  log.warn("first", "a text gives way");
  tenant = "shop";
  log.warn("second", { requestId: "mine" });
  // JSON.stringify leaves out the undefined tenant of the first line. In the second, the call's
  // own requestId replaces the context's.
  expect(write.mock.calls.map(([line]) => String(line).replace(/^.*?\| {2}?(?=first|second)|^.*\| /, ""))).toEqual([
    'first {"requestId":"r"}\n',
    'second {"requestId":"mine","tenant":"shop"}\n',
  ]);
});
