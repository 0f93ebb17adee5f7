// The settings as a new company uses them on its first day: nothing typed is lost, and only the right people get in.
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { currentCode } from "../../backend/src/testing/authenticatorApp.js";
import { expectAccessible } from "./accessibility.js";
import { inBrowser } from "./browser.js";
import { asOwner, owner } from "./signedIn.js";

/**
 * Walks through the settings as the owner, and in one test as an invited cashier too. `open`
 * changes the section by its link and waits for the heading, so the page is not loaded anew and
 * unsaved input can survive. `confirmWithPassword` answers the password question that stands
 * before a guarded change. The tests share one owner, so a test that alters how the owner signs in
 * has to put it back.
 */
const open = async (page: Page, name: string) => {
  const navigation = page.getByRole("navigation", { name: "Settings navigation" });
  await navigation.getByRole("link", { name: new RegExp(`^${name}`) }).click();
  await page.getByRole("heading", { name, level: 1 }).waitFor();
};
const confirmWithPassword = async (page: Page) => {
  // The last dialog is taken because the question can come up while the form that led to it is
  // still open.
  await page.getByRole("dialog").last().getByLabel("Current password").fill(owner.password);
  await page.keyboard.press("Enter");
};

test("what was typed waits while other settings are looked at, and a refusal stands at its field", () =>
  asOwner(async (page) => {
    await page.goto("/settings/my-account/profile");
    // A locator looks its element up at each use, so `phone` still works after the page was left
    // and opened again.
    const phone = page.getByLabel("Phone number");
    // The page cannot know that this is no phone number; the server does.
    await phone.fill("12");
    await open(page, "Company profile");
    await page.getByLabel("City").fill("Herat");
    await page.getByLabel("Company e-mail").fill("nobody");
    // This saves the company page alone; the phone number typed on the profile stays unsaved, as
    // the check for "12" below relies on.
    await page.keyboard.press("Control+s");
    await page.getByText("Company e-mail must be a valid email address.").waitFor();
    await page.getByLabel("Company e-mail").fill("office@lajward.af");
    await page.keyboard.press("Control+s");
    await page.getByText("Company profile saved.").waitFor();

    await open(page, "Profile");
    expect(await phone.inputValue()).toBe("12");
    await page.getByRole("button", { name: "Save changes" }).click();
    // The refusal comes from the server, so the mark on the field appears only after an answer.
    await expect.poll(() => phone.getAttribute("aria-invalid")).toBe("true");
    await page.getByText("Enter a valid phone number of at most 32 characters.").waitFor();
    await phone.fill("+93 700 123 456");
    await page.keyboard.press("Control+s");
    await page.getByText("Profile saved.").waitFor();

    await page.reload();
    // After a reload the field can be there before its value is, so the value is polled.
    await expect.poll(() => phone.inputValue()).toBe("+93 700 123 456");
    await page.getByRole("searchbox", { name: "Search settings" }).fill("city");
    await page.keyboard.press("Enter");
    await expect.poll(() => page.getByLabel("City").inputValue()).toBe("Herat");
    // Finding a setting must also put the cursor into it: the label of the focused element is
    // read, not just the page that opened.
    await expect.poll(() => page.evaluate("document.activeElement.labels[0].textContent")).toBe("City");
  }));

test("whoever is invited chooses a password, signs in, and sees what their role allows", () =>
  asOwner(
    async (page) => {
      await page.goto("/settings/administration/users");
      await page.getByRole("button", { name: "Add user" }).first().click();
      await page.getByRole("textbox", { name: "Full name" }).fill("Jawid Amin");
      await page.getByRole("textbox", { name: "Email" }).fill("jawid@test.local");
      await page.getByRole("radio", { name: /^Cashier/ }).check();
      await page.keyboard.press("Control+Enter");
      await confirmWithPassword(page);
      await page.getByText("Activation link copied").waitFor();
      // Reading the clipboard needs the permissions given to this browser at the end of the test.
      const link = await page.evaluate<string>("navigator.clipboard.readText()");
      await page.getByRole("row", { name: /Jawid Amin.*Cashier.*Invited/ }).waitFor();

      // The invited person gets a page of their own, while the owner's stays open.
      await inBrowser(async (other) => {
        await other.goto(link);
        await other.getByLabel("New password").fill("Saffron-and-salt-1405");
        await other.getByLabel("The same password again").fill("Saffron-and-salt-1405");
        await other.keyboard.press("Enter");
        await other.getByText("Jawid Amin").first().waitFor();
        await other.goto("/settings");
        await other.getByRole("heading", { name: "My account" }).waitFor();
        // `count` does not wait, so the heading is awaited first; otherwise 0 could simply mean
        // that nothing was drawn yet.
        expect(await other.getByRole("link", { name: "Company profile" }).count()).toBe(0);
        // A missing link is not enough: the address typed directly must be refused as well.
        await other.goto("/settings/administration/users");
        await other.getByText("Your user does not have permission: users.manage").waitFor();
      });
    },
    { permissions: ["clipboard-read", "clipboard-write"] },
  ));

test("a second factor is asked for once a code has proven it, and a recovery code turns it off", () =>
  asOwner(async (page) => {
    await page.goto("/settings/my-account/security");
    await page.getByRole("button", { name: "Set up" }).click();
    // The secret is shown in groups of four base32 characters. The spaces are for the reader and
    // are taken out before a code is computed from it.
    const secret = await page.getByText(/^([A-Z2-7]{4} ){3,}/).innerText();
    // The recovery codes are read now, while the dialog that lists them is open; the first one is
    // used up at the end.
    const [recoveryCode = ""] = await page.getByRole("dialog").getByRole("listitem").allInnerTexts();
    await page.getByLabel("Six-digit code").fill(currentCode(secret.replaceAll(" ", "")));
    await page.keyboard.press("Enter");
    await page.getByRole("button", { name: "Turn off" }).waitFor();

    // A correct password alone must now be answered with a demand for the second factor.
    const signIn = await page.request.post("/auth/login", {
      headers: { "X-Kelo-Client-Platform": "web", "X-Kelo-CSRF": "1" },
      data: { email: owner.email, password: owner.password },
    });
    expect(await signIn.json()).toMatchObject({ mfaRequired: true });

    await page.getByRole("button", { name: "Turn off" }).click();
    await page.getByLabel("Current password").fill(owner.password);
    const code = page.getByLabel("Code from the app, or a recovery code");
    // A wrong code has to leave the form open, since the recovery code goes into the same field.
    await code.fill("000000");
    await page.keyboard.press("Enter");
    await page.getByRole("alert").waitFor();
    await code.fill(recoveryCode);
    await page.keyboard.press("Enter");
    // The factor must be off when the test ends, because `registerOwner` signs in with the
    // password alone.
    await page.getByRole("button", { name: "Set up" }).waitFor();
  }));

test("a currency of the books is fixed before the first posting, others come and go with a click", () =>
  asOwner(async (page) => {
    await page.goto("/settings/company/currencies");
    await page.getByRole("button", { name: "CHF" }).click();
    const row = page.getByRole("row", { name: /CHF.*Swiss/ });
    await row.waitFor();
    // The rate is added so that there is something to disappear together with the currency.
    await page.getByRole("button", { name: "Add rate" }).click();
    await page.getByRole("combobox", { name: "Currency", exact: true }).click();
    await page.getByRole("option", { name: "CHF" }).click();
    await page.getByLabel(/^One unit in/).fill("1.125");
    await page.keyboard.press("Control+Enter");
    await page.getByText("1.125").waitFor();
    await row.hover();
    // The menu button is found by its place as the last in the row.
    await row.getByRole("button").last().click();
    await page.getByRole("menuitem", { name: "Remove CHF" }).click();
    await page.getByRole("button", { name: "Remove currency" }).click();
    await row.waitFor({ state: "detached" });
    // Removing CHF takes its rate along; 1.125 must be gone from the page without a reload.
    await page.getByText("1.125").waitFor({ state: "detached" });
  }));

test.each([
  ["a wide window", { width: 1280, height: 720 }, ["my-account/security", "company/profile", "administration/users"]],
  ["a phone", { width: 420, height: 860 }, ["", "company/currencies", "my-account/devices"]],
])("everything in the settings can be read aloud in %s", (_where, viewport, paths) =>
  asOwner(
    async (page) => {
      // The paths are appended to `/settings/`, so the empty one opens the settings at their
      // start.
      for (const path of paths) {
        await page.goto(`/settings/${path}`);
        await page.locator("#main-content h1").waitFor();
        // A page is examined once its content has replaced the loading sign. If no sign is there,
        // this wait ends at once.
        await page.getByRole("status", { name: "Loading" }).waitFor({ state: "detached" });
        await expectAccessible(page);
      }
    },
    { viewport, reducedMotion: "reduce" },
  ),
);

test("what a person chooses for themselves holds at once, and after the next start", () =>
  asOwner(async (page) => {
    const choose = async (label: string, option: string) => {
      await page.getByLabel(label, { exact: true }).click();
      await page.getByRole("option", { name: option, exact: true }).click();
    };
    await page.goto("/settings/my-account/appearance");
    await choose("Light or dark", "Dark");
    await choose("Text size", "Large");
    // The examination runs with the dark theme and large text in force, so contrast and layout are
    // judged under these choices.
    await expectAccessible(page);

    await page.goto("/settings/my-account/email-notifications");
    await page.getByLabel("Payment notifications").check();
    await page.getByRole("button", { name: "Save changes" }).click();
    await page.getByText("Changes saved.").waitFor();

    await page.goto("/settings/my-account/preferences");
    // The wait is set up before the choice is made, as the answer could otherwise arrive unseen.
    // No save button is pressed here, unlike with the notifications above.
    const isKept = page.waitForResponse("**/settings/me/preferences");
    await choose("Default page size", "50");
    expect((await (await isKept).json()).preferences.erp.pageSize).toBe(50);
    await page.reload();
    await page.getByLabel("Default page size").getByText("50").waitFor();
    // The theme was chosen three page loads ago, so it has to come from something kept.
    expect(await page.locator("html").getAttribute("data-theme")).toBe("dark");
  }));
