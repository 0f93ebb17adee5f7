// @ts-check
// The first page that a person meets: what has to be loaded for it, and how long it takes.
import { chromium } from "playwright-core";
import { chromiumProgram } from "../chromium.mjs";

/** @param {import("../bench.mjs").BenchedProgram} program @param {import("../bench.mjs").Row} row */
export async function measure({ address }, row) {
  const browser = await chromium.launch({
    executablePath: await chromiumProgram(),
    chromiumSandbox: process.getuid?.() !== 0,
  });
  // The first visit warms the server, and the second has a browser that knows nothing yet.
  await openSignIn(browser, address);
  const { kilobytes, seconds } = await openSignIn(browser, address);
  await browser.close();
  row("The sign-in page, over the network", kilobytes, "KB");
  row("The sign-in page, from the address until it can be used", seconds, "s");
}

/** @param {import("playwright-core").Browser} browser @param {string} address */
async function openSignIn(browser, address) {
  const context = await browser.newContext();
  const page = await context.newPage();
  const network = await context.newCDPSession(page);
  let bytes = 0;
  network.on("Network.loadingFinished", ({ encodedDataLength }) => {
    bytes += encodedDataLength;
  });
  await network.send("Network.enable");
  const start = performance.now();
  await page.goto(`${address}/login`, { waitUntil: "commit" });
  await page.locator("#root :is(h1, input):not(.boot *)").first().waitFor();
  const seconds = (performance.now() - start) / 1000;
  await page.waitForLoadState("networkidle");
  await context.close();
  return { kilobytes: bytes / 1024, seconds };
}
