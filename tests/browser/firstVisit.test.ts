// The program as someone meets it who has just started it.
import { expect, test } from "vitest";
import { inBrowser } from "./browser.js";

test("the address opens the web client", () =>
  inBrowser(async (page) => {
    await page.goto("/");
    await page.getByRole("heading").first().waitFor();
    expect(await page.title()).toContain("Kelo Rorovi");
  }));
