// Tables as a bookkeeper uses them all day: ten thousand records, by keys alone, with changes that are never lost.
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { asOwner } from "./signedIn.js";

const focusedText = (page: Page) => page.evaluate<string>("document.activeElement?.textContent ?? ''");

async function press(page: Page, keys: string): Promise<void> {
  for (const key of keys.split(" ")) await page.keyboard.press(key);
}

test("ten thousand invoices: to the last by keys, sorted, searched, and back again through the address", () =>
  asOwner(async (page) => {
    await page.goto("/gallery/list");
    await page.getByRole("row", { name: /INV-10000/ }).focus();
    await press(page, "ArrowDown ArrowRight ArrowRight ArrowRight");
    expect(await focusedText(page)).toBe("Balkh Cotton Mills");
    // Past the last cell of a row comes the first of the next.
    await press(page, "End Tab");
    expect(await focusedText(page)).toBe("INV-9998");
    await press(page, "Control+End");
    await expect.poll(() => page.getByRole("row", { name: /INV-1\b/ }).count()).toBe(1);

    await page.getByRole("button", { name: "Customer" }).click();
    await page.getByRole("searchbox").fill("saffron weekly");
    await page.getByText(/^\d{2,3} rows$/).waitFor();
    const found = await page.getByText(/^\d{2,3} rows$/).textContent();
    await page.reload();
    await page.getByText(found ?? "").waitFor();
    expect(await page.getByRole("columnheader", { name: "Customer" }).getAttribute("aria-sort")).toBe("ascending");
  }));

test("the foot adds up what is chosen, each currency by itself", () =>
  asOwner(async (page) => {
    await page.goto("/gallery/list");
    await page.getByRole("row", { name: /INV-9998/ }).focus();
    await press(page, "Shift+ArrowDown");
    const foot = page.locator("tfoot");
    await foot.getByText("2 selected").waitFor();
    // INV-9998 is 253,597.50 US dollars, INV-9997 is 236,250 afghanis with 141,750 still owed.
    for (const total of ["AFN 236,250.00", "USD 253,597.50", "AFN 141,750.00"]) {
      expect((await foot.textContent())?.replaceAll("\u00a0", " ")).toContain(total);
    }
  }));

test("cells are changed by keys, and wait until they are saved", () =>
  asOwner(async (page) => {
    await page.goto("/gallery");
    const prices = page.getByRole("region", { name: "Price list" });
    await prices.getByRole("gridcell", { name: "6,850.00" }).click();
    await page.keyboard.type("7100");
    // Tab keeps what was typed and goes on to the next line, Escape leaves the next cell as it was.
    await press(page, "Tab Enter");
    await page.keyboard.type("Nothing");
    await press(page, "Escape");
    await prices.getByRole("gridcell", { name: "Hybrid inverter 5 kW" }).waitFor();
    await prices.getByText("1 pending change", { exact: true }).waitFor();
    await prices.getByRole("button", { name: "Save changes" }).click();
    await prices.getByText("Price list").waitFor();
    expect(await prices.getByRole("gridcell", { name: "7,100.00" }).count()).toBe(1);
  }));
