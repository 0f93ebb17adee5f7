// Opens the program as its owner, who registers with the first call as people do.
import type { BrowserContextOptions, Page } from "playwright-core";
import { inBrowser } from "./browser.js";

/**
 * Gives tests a browser in which the owner is signed in, whether or not the owner exists yet.
 * `registerOwner` tries the password first and walks through the registration pages only when that
 * is refused. So the first call registers, later ones merely sign in, and the order of the tests
 * does not matter.
 */
export const owner = { email: "owner@test.local", password: "Lapis-and-ledger-1405", name: "Farida Rahimi" };

/** As `inBrowser`, with the owner signed in. */
export function asOwner(work: (page: Page) => Promise<void>, options?: BrowserContextOptions) {
  return inBrowser(async (page) => {
    await registerOwner(page);
    await work(page);
  }, options);
}

/** Leaves the browser signed in. */
export async function registerOwner(page: Page): Promise<void> {
  const headers = { "X-Kelo-Client-Platform": "web", "X-Kelo-CSRF": "1" };
  const { email, password, name } = owner;
  // `page.request` shares its cookies with the page, so a successful answer signs the page in too.
  const signedIn = await page.request.post("/auth/login", { headers, data: { email, password } });
  if (signedIn.ok()) return;
  await page.goto(process.env.KELO_TEST_FIRST_OWNER_PATH ?? "/");
  await page.getByLabel("Your name").fill(name);
  await page.getByLabel("Password", { exact: true }).fill(password);
  await page.keyboard.press("Enter");
  await page.getByLabel("Company name").fill("Lajward Trading");
  // The heading is awaited after each click, so the second "Next" cannot land on the step before.
  for (const title of ["Base currency", "Ready to begin"]) {
    await page.getByRole("button", { name: "Next" }).click();
    await page.getByRole("heading", { name: title, exact: true }).waitFor();
  }
  await page.keyboard.press("Enter");
  await page.getByRole("dialog", { name: "Take a quick tour?" }).getByLabel("Close dialog").click();
  await page.getByText("Lajward Trading").first().waitFor();
}
