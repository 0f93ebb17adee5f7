// Runs modules of the client in a real browser, apart from any page, with the network in the hands of the test.
import type { Page, Request, Route } from "playwright-core";
import { createServer, type ViteDevServer } from "vite";
import { inBrowser } from "./browser.js";

let server: ViteDevServer | undefined;

/** `answer` gets each request that would reach the API. */
export function withClientModules(
  answer: (route: Route, request: Request) => unknown,
  work: (page: Page) => Promise<void>,
) {
  return inBrowser(async (page) => {
    server ??= await (await createServer({ server: { port: 0, hmr: false }, logLevel: "silent" })).listen();
    const [address = ""] = server.resolvedUrls?.local ?? [];
    await page.route(
      (url) => !/^\/(src|lib|node_modules|@)/.test(url.pathname),
      (route, request) => answer(route, request),
    );
    await page.goto(`${address}src/icon.svg`);
    await work(page);
  });
}
