// The kit in a real browser: usable with the keyboard alone and with a screen reader.
import { expect, test } from "vitest";
import { expectAccessible } from "./accessibility.js";
import { asOwner } from "./signedIn.js";

// The three rows vary mode, language and page together, so that right-to-left scripts and both
// themes are met without trying every combination.
test.each([
  ["light", "en", "/gallery"],
  ["dark", "fa-AF", "/gallery"],
  ["light", "ar", "/gallery/list"],
] as const)("every control has its name and enough contrast, %s in %s at %s", (mode, language, path) =>
  asOwner(
    async (page) => {
      // Answers in place of the stored settings, so each run gets its language and mode without
      // changing anything on the server. It must be set before the page is opened.
      await page.route("**/settings/workspace-ui", (route) =>
        route.fulfill({ json: { uiTemplate: { language, theme: { mode } } } }),
      );
      await page.goto(path);
      // Language and theme must both have arrived, or the contrast would be measured in the wrong
      // colours.
      await page.locator(`html[lang="${language}"][data-theme="${mode}"] h1`).waitFor();
      await expectAccessible(page);
    },
    { reducedMotion: "reduce" },
  ),
);

test("a window keeps the focus, and closing it loses nothing unasked", () =>
  asOwner(async (page) => {
    // An element without text, such as an input, is told by its tag name instead.
    const focused = () =>
      page.evaluate<string>("document.activeElement?.textContent || document.activeElement?.tagName");
    await page.goto("/gallery");
    await page.getByRole("button", { name: "Open a window" }).press("Enter");
    const supplier = page.getByRole("dialog", { name: "New supplier" });
    // Nothing is clicked before typing, so the text reaches the name only if the window has put
    // the focus there itself.
    await page.keyboard.type("Spin Boldak Freight");
    expect(await supplier.getByLabel("Name").inputValue()).toBe("Spin Boldak Freight");

    // Escape closes the list, and only then the window.
    await supplier.getByLabel("Paid by").press("ArrowDown");
    await supplier.getByRole("option", { name: "Bank transfer" }).waitFor();
    await page.keyboard.press("Escape");
    await supplier.getByRole("listbox").waitFor({ state: "detached" });
    // The name is already changed, so an Escape that also reached the window would have brought up
    // the question.
    expect(await page.getByRole("alertdialog").count()).toBe(0);

    await page.keyboard.press("Escape");
    await page.getByRole("alertdialog", { name: "Discard your changes?" }).waitFor();
    expect(await focused()).toBe("Keep editing");
    await page.keyboard.press("Enter");
    // Keeping on editing leads back to the "Paid by" field, whose text is "Cash". The focus may
    // return a moment after the question closes, hence the polling.
    await expect.poll(focused).toBe("Cash");

    await page.keyboard.press("Control+Enter");
    await supplier.waitFor({ state: "detached" });
    // Once the window is gone, the focus is back on the button that opened it.
    expect(await focused()).toBe("Open a window");
  }));

test("a list opens, finds and closes by its keys alone", () =>
  asOwner(async (page) => {
    await page.goto("/gallery");
    const item = page.getByLabel("Item", { exact: true });
    await item.focus();
    // The two words do not stand side by side in "DC cable 4 mm², red", so each has to be found by
    // itself.
    await page.keyboard.type("4 red");
    await page.keyboard.press("Enter");
    expect(await item.inputValue()).toBe("DC cable 4 mm², red");

    await page.keyboard.press("Tab");
    const method = page.getByLabel("Paid by", { exact: true });
    // The list is opened twice: the first time it is left with Escape after a letter, the second
    // time End and Enter choose.
    for (const key of ["ArrowDown", "b", "Escape", "ArrowDown", "End", "Enter"]) await page.keyboard.press(key);
    // The cheque cannot be chosen, so the last one that can is the transfer.
    expect(await method.textContent()).toBe("Bank transfer");
  }));
