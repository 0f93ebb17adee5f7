// Journal entries in hard cases: a reload in the middle of typing, another currency, and mistakes in the lines.
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { asOwner } from "./signedIn.js";

/**
 * For requests that a test sends to the API itself, without the client that would otherwise add
 * these.
 */
const headers = { "X-Kelo-Client-Platform": "web", "X-Kelo-CSRF": "1" };
const press = async (page: Page, keys: string) => {
  for (const key of keys.split(" ")) await page.keyboard.press(key);
};

/**
 * The address alone opens the window. The returned locator searches anew at each use, so it still
 * finds the entry after a reload. The focus is left in the description, where the tests begin to
 * type.
 */
async function openNewEntry(page: Page) {
  await page.goto("/gl/journals?new=1");
  const entry = page.getByRole("dialog", { name: "New journal entry" });
  await entry.getByLabel("Description").focus();
  return entry;
}

test("what was typed before a reload can be continued", () =>
  asOwner(async (page) => {
    const entry = await openNewEntry(page);
    await page.keyboard.type("Half a voucher");
    // From here Tab leads to the account, two more pass over the memo to the debit, and the last
    // one leaves the amount so that it is taken over.
    await press(page, "Tab");
    await page.keyboard.type("1000");
    await press(page, "Tab Tab");
    await page.keyboard.type("77");
    await press(page, "Tab");
    // The page may ask whether it should really be left. With a listener in place the question has
    // to be answered, or the reload would hang.
    page.on("dialog", (leaving) => leaving.accept());
    await page.reload();
    await entry.getByRole("button", { name: "Continue it" }).click();
    expect(await entry.getByLabel("Description").inputValue()).toBe("Half a voucher");
    // The typed 77 is shown with two decimals once the line is restored.
    await entry.getByRole("cell", { name: "77.00" }).waitFor();
  }));

test("an entry waits behind the gate of a book that has locked itself", () =>
  asOwner(async (page) => {
    const entry = await openNewEntry(page);
    await page.keyboard.type("Half a voucher");
    // Shared by both routes below: unlocking sets it, and each later request for the books reports
    // it.
    let unlocked = false;
    await page.route("**/accounting-books", async (route) => {
      // The real answer is fetched and its first book kept, with just the two fields about the
      // lock replaced.
      const books = await (await route.fetch()).json();
      await route.fulfill({ json: [{ ...books[0], passwordProtected: true, unlocked }] });
    });
    await page.route("**/accounting-books/*/unlock", (route) => {
      // Any other password leaves the book locked, although the answer looks the same.
      unlocked = route.request().postDataJSON().password === "bazaar";
      return route.fulfill({ json: {} });
    });
    // As with the next request that the server refuses.
    await page.evaluate("dispatchEvent(new CustomEvent('kelo:book-locked'))");
    await entry.waitFor({ state: "hidden" });
    await page.getByRole("button", { name: "Unlock book" }).click();
    await page.getByLabel("Book password").fill("bazaar");
    await page.keyboard.press("Enter");
    expect(await entry.getByLabel("Description").inputValue()).toBe("Half a voucher");
  }));

test("a mistake is shown where it is, and the entry stays", () =>
  asOwner(async (page) => {
    const entry = await openNewEntry(page);
    // Cells are counted from zero here, so this is the debit of the first line, while the message
    // below counts lines from one.
    await entry.locator("[data-line-cell='0:2']").click();
    await page.keyboard.type("50");
    await press(page, "Control+Enter");
    const reason = await entry.getByRole("alert").textContent();
    expect(reason).toContain("Line 1 has an amount but no account.");
    // The reason also has to stand at the empty account cell, not only in the alert above the
    // lines.
    await entry.getByRole("cell", { name: "Choose the account for this amount." }).waitFor();
  }));

test("the copy of an entry in another currency is worth the same", () =>
  asOwner(async (page) => {
    await page.goto("/gl/journals");
    const read = async (path: string) => (await page.request.get(path, { headers })).json();
    const [accounts, currencies, books] = [
      await read("/gl/accounts"),
      await read("/settings/currencies"),
      await read("/accounting-books"),
    ];
    // Any currency will do as long as it is not the one in which the book is kept.
    const foreign = currencies.find(({ id }: { id: number }) => id !== books[0].baseCurrency.id);
    const line = { currencyId: foreign.id, fxRate: 75.5 };
    const lines = [
      { ...line, accountId: accounts[0].id, debit: 100 },
      { ...line, accountId: accounts[1].id, credit: 100 },
    ];
    // Made through the API, since only the copy is to be tested by hand. A browser would send the
    // origin by itself, but here it has to be added, taken from the page opened before.
    const created = await page.request.post("/gl/journals", {
      headers: { ...headers, Origin: new URL(page.url()).origin },
      data: { postingDate: "2026-01-05", description: "Sale abroad", lines },
    });
    const { id } = await created.json();

    await page.goto(`/gl/journals?journalId=${id}`);
    // Replaces the print dialog, which a test could not read. The text is taken at the moment of
    // printing, as the print view may be gone afterwards.
    await page.evaluate(
      "window.print = () => (window.paper = document.querySelector('.document-print-host').textContent)",
    );
    await page.getByRole("button", { name: "Print" }).click();
    await expect.poll(() => page.evaluate("window.paper")).toContain(`${accounts[0].code} ${accounts[0].name}`);

    await page.getByRole("button", { name: "Copy to new" }).click();
    const entry = page.getByRole("dialog", { name: "New journal entry" });
    // Debit and credit show the same amount, so two cells match and either will do.
    await entry
      .getByRole("cell", { name: `${foreign.code} 100.00` })
      .first()
      .waitFor();
    // An entry is checked against the accounts, which may still be on their way.
    await page.waitForLoadState("networkidle");
    // The same address is also read with GET, so the method is compared as well. Waiting starts
    // before the keys are pressed, or the answer could be missed.
    const isSaved = page.waitForResponse(
      (answer) => answer.request().method() === "POST" && answer.url().endsWith("/gl/journals"),
    );
    await press(page, "Control+Enter");
    const copy = await (await isSaved).json();
    // Sent as numbers, rate and amounts come back as strings. A copy that lost the rate of 75.5,
    // or turned the 100 into the base currency, would fail here, as would one with more or fewer
    // lines.
    expect(copy.lines).toMatchObject([
      { currencyId: foreign.id, fxRate: "75.5", debit: "100" },
      { currencyId: foreign.id, fxRate: "75.5", credit: "100" },
    ]);
  }));
