// What leaves the client: with which marks, how often, and what stays here.
import type { Request, Route } from "playwright-core";
import { expect, test } from "vitest";
import { withClientModules } from "./clientModules.js";

type Call = [path: string, options?: { method?: string }];

const profile = JSON.stringify({ id: 7, organizationId: 1, name: "Farida" });
const stored = { "kelo.selectedBook:1.7": "12" };
const lock = { "kelo.appLock.v1": JSON.stringify({ enabled: true, hash: "h", salt: "s" }) };

/** Makes the call with the person signed in, and tells how it ended and what the server saw. */
async function send(call: Call, storage: Record<string, string>, answer: (route: Route, attempt: number) => unknown) {
  const seen: Request[] = [];
  let outcome = "";
  await withClientModules(
    (route, request) => answer(route, seen.push(request)),
    async (page) => {
      // As text: the test's own build would rewrite the import for Node.js.
      outcome = await page.evaluate<string>(`(async () => {
        sessionStorage.setItem("accounting.currentUser.v1", ${JSON.stringify(profile)});
        Object.assign(localStorage, ${JSON.stringify(storage)});
        const { apiFetch } = await import("/src/lib/apiRequest.ts");
        return apiFetch(...${JSON.stringify(call)}).then(({ status }) => String(status), ({ code }) => code);
      })()`);
    },
  );
  return { outcome, seen };
}

test.each<[Call, { book?: string; csrf?: string }]>([
  [["/customers"], { book: "12" }],
  [["/authority", { method: "POST" }], { book: "12", csrf: "1" }],
  [["/auth/me"], {}],
  [["/accounting-books/12/lock", { method: "POST" }], { csrf: "1" }],
  // Naming a book here would cut a group to one company, and the server refuses it.
  [["/treasury/funding-transfers", { method: "POST" }], { csrf: "1" }],
  [["/reports/consolidated?from=2026-01-01"], {}],
  [["http://127.0.0.1:9/elsewhere", { method: "POST" }], {}],
])("%j carries %j", async (call, { book, csrf }) => {
  const { seen } = await send(call, stored, (route) =>
    route.fulfill({ headers: { "access-control-allow-origin": "*" } }),
  );
  const headers = seen.find((request) => request.method() !== "OPTIONS")?.headers() ?? {};
  expect([headers["x-accounting-book-id"], headers["x-kelo-csrf"]]).toEqual([book, csrf]);
});

test.each<[Call, failing: number, { outcome: string; attempts: number }]>([
  [["/customers"], 1, { outcome: "200", attempts: 2 }],
  [["/customers"], 9, { outcome: "API_UNREACHABLE", attempts: 3 }],
  // The first one may have been posted although its answer was lost.
  [["/gl/journals", { method: "POST" }], 9, { outcome: "API_UNREACHABLE", attempts: 1 }],
])("%j on a line that fails %i times", async (call, failing, { outcome, attempts }) => {
  const result = await send(call, stored, (route, attempt) =>
    attempt <= failing ? route.abort("connectionreset") : route.fulfill(),
  );
  expect({ outcome: result.outcome, attempts: result.seen.length }).toEqual({ outcome, attempts });
});

test.each<[path: string, storage: Record<string, string>, outcome: string]>([
  ["/gl/accounts", lock, "423"],
  ["/healthz?full=1", lock, "200"],
  ["/gl/accounts", { "kelo.appLock.v1": "no record" }, "200"],
])("on a locked device %s with %j answers %s", async (path, storage, outcome) => {
  const result = await send([path], storage, (route) => route.fulfill());
  expect([result.outcome, result.seen.length]).toEqual([outcome, outcome === "423" ? 0 : 1]);
});
