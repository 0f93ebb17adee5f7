// A new owner sets up the company, from the first page to open books.
import { expect, test } from "vitest";
import { asOwner } from "./signedIn.js";

// Only the name, the country and the city are typed, and the currency is chosen from its list. The
// other fields keep what the form offers.
test("what the first set-up asks stands in the company's profile afterwards", () =>
  asOwner(async (page) => {
    await page.goto("/setup/first-run");
    await page.getByLabel("Company name").fill("Kabul Solar");
    await page.getByLabel("Country").fill("Afghanistan");
    await page.getByText("Address and registration").click();
    await page.getByLabel("City").fill("Kabul");
    await page.getByRole("button", { name: "Next" }).click();
    await page.getByRole("combobox", { name: /currency/ }).click();
    await page.getByRole("option", { name: /Afghan Afghani/ }).click();
    await page.getByRole("button", { name: "Next" }).click();
    await page.getByRole("button", { name: "Open the books" }).click();
    // Leaving the set-up pages is the sign that the set-up is through. Asked earlier, the profile
    // might not be there yet.
    await page.waitForURL(({ pathname }) => !pathname.startsWith("/setup"));
    // Requests made through the page carry its cookies, so this one is signed in as the owner.
    const answer = await page.request.get("/settings/company", { headers: { "X-Kelo-Client-Platform": "web" } });
    expect(await answer.json()).toMatchObject({ name: "Kabul Solar", city: "Kabul", baseCurrency: { code: "AFN" } });
  }));
