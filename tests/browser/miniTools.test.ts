// The small windows beside the work, as they open in a browser.
import { expect, test } from "vitest";
import { expectAccessible } from "./accessibility.js";
import { asOwner } from "./signedIn.js";

// Carries one popup through the calculator, the scratchpad and the rates by changing its address,
// while the page that opened it stays on the journals.
test("a calculator opens beside the work, and notes are there again", () =>
  asOwner(async (page) => {
    await page.goto("/gl/journals");
    await page.getByRole("button", { name: "Search or go to" }).click();
    await page.keyboard.type("calculator");
    // The wait begins before Enter is pressed, since a popup that opens sooner than the wait would
    // be missed.
    const opening = page.waitForEvent("popup");
    await page.keyboard.press("Enter");
    const calculator = await opening;
    // The text ends in an open plus, which the button completes: 1,250 × 2 + 8 gives 2,508.
    await calculator.getByLabel("Sum").fill("1,250*2+");
    await calculator.getByRole("button", { name: "8", exact: true }).click();
    await calculator.keyboard.press("Enter");
    expect(await calculator.getByLabel("Sum").inputValue()).toBe("2,508");
    await expectAccessible(calculator);
    await calculator.goto("/mini/scratchpad");
    await calculator.getByRole("textbox").fill("Call the customs office");
    // A reload drops what the page held in memory, so the text must have been kept elsewhere.
    await calculator.reload();
    expect(await calculator.getByRole("textbox").inputValue()).toBe("Call the customs office");
    await calculator.goto("/mini/fx-rates");
    await calculator.getByLabel("Amount").waitFor();
    await expectAccessible(calculator);
  }));
