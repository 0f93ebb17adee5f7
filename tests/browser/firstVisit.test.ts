// The program as someone meets it who has just started it.
import { expect, test } from "vitest";
import { inBrowser } from "./browser.js";

test("the address opens the web client", () =>
  inBrowser(async (page) => {
    await page.goto("/");
    await page.getByRole("heading").first().waitFor();
    expect(await page.title()).toContain("Kelo Rorovi");
  }));

test("a page left open says that a newer version is there, and reloads when it is told to", () =>
  inBrowser(async (page) => {
    // This has to stand before the page is opened, or its first question could reach the real
    // file.
    await page.route("**/version.json", (route) =>
      route.fulfill({ json: { buildId: "9.0.0-newer", version: "9.0.0" } }),
    );
    await page.goto("/");
    await page.getByText("A new version is ready").waitFor();
    // Otherwise the reloaded page would hear of a newer version again, and the last check would
    // fail.
    await page.unroute("**/version.json");
    // Waiting begins before the click, so that a quick reload is not missed.
    const reloaded = page.waitForEvent("load");
    await page.getByRole("button", { name: "Reload" }).click();
    await reloaded;
    await page.getByRole("heading").first().waitFor();
    expect(await page.getByText("A new version is ready").count()).toBe(0);
  }));
