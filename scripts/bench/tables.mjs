// @ts-check
// A list of ten thousand invoices: until it can be read, and how evenly it scrolls.
import { chromium } from "playwright-core";
import { makeOwner } from "../benchOwner.mjs";
import { chromiumProgram } from "../chromium.mjs";

/** @param {import("../bench.mjs").BenchedProgram} program @param {import("../bench.mjs").Row} row */
export async function measure({ address, databaseUrl }, row) {
  const browser = await chromium.launch({
    executablePath: await chromiumProgram(),
    chromiumSandbox: process.getuid?.() !== 0,
  });
  const page = await browser.newPage({ viewport: { width: 1440, height: 900 } });
  const headers = { "X-Kelo-Client-Platform": "web", "X-Kelo-CSRF": "1" };
  await page.request.post(`${address}/auth/login`, { headers, data: await makeOwner(address, databaseUrl) });
  const shows = [];
  for (let visit = 0; visit < 5; visit += 1) {
    await page.goto(`${address}/gallery`);
    await page.locator('a[href$="/gallery/list"]').waitFor();
    await page.waitForLoadState("networkidle");
    // Read in the page itself, where the way to the test program costs nothing.
    shows.push(await page.evaluate(`(${showTable})()`));
  }
  const frames = await page.evaluate(`(${scrollThrough})()`);
  await browser.close();
  row("A table of 10,000 rows, from the click until it is shown", Math.min(...shows), "ms");
  row("Longest frame while scrolling through it, of 95 %", frames[Math.floor(frames.length * 0.95)], "ms");
}

const showTable = `async () => {
  const start = performance.now();
  document.querySelector('a[href$="/gallery/list"]').click();
  while (!document.querySelector('tr[data-item="20"]')) await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  return performance.now() - start;
}`;

const scrollThrough = `async () => {
  const list = [...document.querySelectorAll("[data-table-root] div")].find((part) => part.scrollHeight > 100000);
  const frames = [];
  let last = performance.now();
  for (let frame = 0; frame < 200; frame += 1) {
    list.scrollTop += 150;
    const now = await new Promise(requestAnimationFrame);
    frames.push(now - last);
    last = now;
  }
  return frames.slice(1).sort((a, b) => a - b);
}`;
