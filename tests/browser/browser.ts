// Opens pages of the running program in a real browser, as a person with a fresh one would.
import { mkdirSync } from "node:fs";
import { type Browser, type BrowserContextOptions, chromium, type Page } from "playwright-core";
import { expect, inject } from "vitest";

const pictureFolder = ".cache/failed-pages";
let browser: Browser | undefined;

/** Fails also when a script of the page does. What a failed test saw last is kept as a picture. */
export async function inBrowser(work: (page: Page) => Promise<void>, options: BrowserContextOptions = {}) {
  browser ??= await chromium.launch({ executablePath: inject("chromium"), chromiumSandbox: process.getuid?.() !== 0 });
  const context = await browser.newContext({ baseURL: process.env.KELO_TEST_ADDRESS, ...options });
  const page = await context.newPage();
  page.setDefaultTimeout(30_000);
  const scriptErrors: string[] = [];
  page.on("pageerror", (error) => scriptErrors.push(error.stack ?? error.message));
  try {
    await work(page);
    expect(scriptErrors).toEqual([]);
  } catch (error) {
    const picture = `${pictureFolder}/${(expect.getState().currentTestName ?? "page").replace(/\W+/g, "-").slice(0, 100)}.png`;
    mkdirSync(pictureFolder, { recursive: true });
    await page.screenshot({ path: picture });
    console.error(`The page at ${page.url()}, as the test left it: ${picture}`, ...scriptErrors);
    throw error;
  } finally {
    await context.close();
  }
}
