// Opens the program as its owner, who registers with the first call.
import type { BrowserContextOptions, Page } from "playwright-core";
import { inBrowser } from "./browser.js";

const owner = { email: "owner@test.local", password: "Lapis-and-ledger-1405", name: "Farida Rahimi" };

/** As `inBrowser`, with the owner signed in. */
export function asOwner(work: (page: Page) => Promise<void>, options?: BrowserContextOptions) {
  return inBrowser(async (page) => {
    await signIn(page);
    await work(page);
  }, options);
}

async function signIn(page: Page): Promise<void> {
  const setupToken = new URLSearchParams(process.env.KELO_TEST_FIRST_OWNER_PATH?.split("#")[1]).get("setup") ?? "";
  const headers = { "X-Kelo-Client-Platform": "web", "X-Kelo-CSRF": "1" };
  const { email, password } = owner;
  const signedIn = await page.request.post("/auth/login", { headers, data: { email, password } });
  if (signedIn.ok()) return;
  const registered = await page.request.post("/setup/register-owner", {
    headers: { ...headers, "X-Kelo-Setup-Token": setupToken },
    data: owner,
  });
  if (!registered.ok()) throw new Error(`The owner could not register: ${await registered.text()}`);
}
