// Documents as an experienced clerk writes them: without the mouse, and without losing a line.
import { expect, test } from "vitest";
import { asOwner } from "./signedIn.js";

// Each cell is reached by the keys a clerk would press, so the test fails as soon as the focus
// lands elsewhere. An unbalanced entry is tried first, then corrected and saved.
test("a journal entry is filled and saved by keys alone, and says what is wrong before", () =>
  asOwner(async (page) => {
    await page.goto("/gallery");
    const press = async (keys: string) => {
      for (const key of keys.split(" ")) await page.keyboard.press(key);
    };
    await page.getByRole("button", { name: "Open a journal entry" }).press("Enter");
    const entry = page.getByRole("dialog", { name: "New journal entry" });
    const totals = entry.getByRole("status");
    // From the description into the lines, and with Tab and Enter through them to the empty one.
    await entry.getByLabel("Description").focus();
    await press("Tab");
    expect(await entry.getByLabel("Account, line 1").inputValue()).toBe("6110 Salaries and wages");
    for (let cell = 0; cell < 16; cell += 1) await press(cell % 2 ? "Enter" : "Tab");
    await page.keyboard.type("bank");
    await press("Tab");
    await page.keyboard.type("Transfer list 12");
    await press("Tab Tab");
    await page.keyboard.type("171390");
    await totals.getByText("Left to credit").waitFor();

    // The first lines leave 206,390 to credit and only 171,390 is typed, hence the 35,000 in the
    // message.
    await press("Control+Enter");
    expect(await entry.getByRole("alert").textContent()).toBe("Debits must equal credits — you're off by 35,000.00.");

    await entry.getByLabel("Description").focus();
    // Back to the line that was left, whose amount is corrected.
    await press("Tab");
    expect(await entry.getByLabel("Credit, line 5").inputValue()).toBe("171390");
    // What is typed replaces the old amount. Were it added behind it, the entry would not balance.
    await page.keyboard.type("206390");
    await totals.getByText("Balanced").waitFor();
    await press("Control+Enter");
    await entry.waitFor({ state: "detached" });
  }));

test("a line is removed by keys, and closing asks before the change is lost", () =>
  asOwner(async (page) => {
    await page.goto("/gallery");
    await page.getByRole("button", { name: "Open a journal entry" }).click();
    const entry = page.getByRole("dialog", { name: "New journal entry" });
    await entry.getByRole("cell", { name: "Warehouse team" }).click();
    await page.keyboard.press("Control+Delete");
    expect(await entry.getByLabel("Memo, line 2").inputValue()).toBe("Due 10 January");
    await page.keyboard.press("Escape");
    await page.getByRole("alertdialog", { name: "Discard your changes?" }).waitFor();
  }));
