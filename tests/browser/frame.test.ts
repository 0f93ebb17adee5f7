// The frame around the pages: nothing that somebody has typed may get lost in it, and nobody else may see it.
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { expectAccessible } from "./accessibility.js";
import { asOwner, owner } from "./signedIn.js";

/**
 * A locator must find a single element to act on, so the first is taken should several fields bear
 * this label.
 */
const notes = (page: Page) => page.getByLabel("Notes", { exact: true }).first();

/**
 * Leaves text that is saved nowhere by the test, for the callers to look for after they have gone
 * elsewhere and come back.
 */
async function typeInGallery(page: Page): Promise<void> {
  await page.goto("/gallery");
  await notes(page).fill("half an invoice");
}

test.each([
  ["a wide window", { width: 1280, height: 720 }],
  ["a phone", { width: 420, height: 860 }],
])("everything in the frame of %s has its name, and the page waits behind its tab as it was left", (_where, viewport) =>
  asOwner(
    async (page) => {
      await typeInGallery(page);
      await expectAccessible(page);
      const account = page.getByRole("button", { name: owner.name });
      await account.press("Enter");
      await page.keyboard.press("Tab");
      // Joined with the focus, the locator waits until this very control has it, not merely until
      // it is shown.
      await page.getByRole("radio", { name: "Light" }).and(page.locator(":focus")).waitFor();
      await page.keyboard.press("Escape");
      // Escape has to give the focus back to the button that opened the menu.
      await account.and(page.locator(":focus")).waitFor();
      await page.keyboard.press("Alt+1");
      // `isVisible` answers at once without waiting, so it is asked repeatedly until the other
      // page has come.
      await expect.poll(() => notes(page).isVisible()).toBe(false);
      await page.goBack();
      expect(await notes(page).inputValue()).toBe("half an invoice");
    },
    { viewport, reducedMotion: "reduce" },
  ),
);

test("a locked workspace opens with the PIN alone, and shows the work as it was", () =>
  asOwner(async (page) => {
    await typeInGallery(page);
    const lock = page.getByRole("button", { name: "Lock application session" });
    // No PIN exists yet, so the first lock asks for one, typed twice, and then for the password.
    await lock.click();
    const setup = page.getByRole("dialog", { name: "Choose a PIN" });
    await setup.getByLabel("PIN", { exact: true }).fill("140517");
    await setup.getByLabel("PIN again").fill("140517");
    await page.keyboard.press("Enter");
    await page.getByLabel("Current password").fill(owner.password);
    await page.keyboard.press("Enter");

    const cover = page.getByRole("dialog", { name: "Unlock the workspace" });
    await cover.waitFor();
    // Another tab of the same browser is locked with it.
    const refused = await page.request.get("/auth/me");
    // 423 is the HTTP status for "Locked". The request shares the cookies of the page, so this
    // shows that the server refuses too, and not only that the page is covered.
    expect(refused.status()).toBe(423);
    // Pressed repeatedly, because a cover that withstands one Escape might still give way to the
    // next.
    for (const key of ["Escape", "Escape", "Escape"]) await page.keyboard.press(key);
    await cover.getByLabel("PIN").fill("000000");
    await cover.getByRole("alert").waitFor();
    expect(await cover.isVisible()).toBe(true);
    // No Enter follows: the full PIN opens the workspace by itself.
    await cover.getByLabel("PIN").fill("140517");
    await cover.waitFor({ state: "detached" });
    expect(await notes(page).inputValue()).toBe("half an invoice");
  }));
