// Getting in: with the keyboard, in one's own language, and to the page one was looking for.
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { expectAccessible } from "./accessibility.js";
import { inBrowser } from "./browser.js";
import { letterTo, linkIn } from "./mailbox.js";
import { asOwner, owner, registerOwner } from "./signedIn.js";

/** The owner exists, and this browser knows nobody. */
const asVisitor = (work: (page: Page) => Promise<void>, path = "/login") =>
  inBrowser(
    async (page) => {
      // The owner must exist before anybody can sign in, but registering also signs the browser
      // in. What that leaves behind is cleared in the next steps.
      await registerOwner(page);
      await page.context().clearCookies();
      // Storage belongs to an address, so a page of the program has to be open before it can be
      // emptied.
      await page.goto("/login");
      await page.evaluate("localStorage.clear(); sessionStorage.clear()");
      // Loading again makes the client start from the empty storage instead of what it had already
      // read.
      await page.goto(path);
      await page.getByRole("heading", { name: "Sign in" }).waitFor();
      await work(page);
    },
    { reducedMotion: "reduce" },
  );

test("somebody signs in with the keyboard, arrives where the link led, and another tab knows them", () =>
  asVisitor(async (page) => {
    // Nothing is clicked first: the address field must have the focus when the page opens, or
    // these keys go nowhere.
    await page.keyboard.type(owner.email);
    await page.keyboard.press("Tab");
    await page.keyboard.type("wrong");
    await page.keyboard.press("Enter");
    await page.getByRole("alert").getByText("Invalid credentials").waitFor();
    await page.getByLabel("Password", { exact: true }).fill(owner.password);
    await page.keyboard.press("Enter");
    // The part after the question mark has to survive the detour through the sign-in page.
    await page.waitForURL("**/gallery?part=fields");

    // A tab in the same context shares cookies and local storage but has its own session storage.
    // It must be led on to `next` without asking for a password.
    const otherTab = await page.context().newPage();
    await otherTab.goto("/login?next=/gallery");
    await otherTab.waitForURL("**/gallery");
  }, "/gallery?part=fields"));

test("the page turns to the language that a visitor chooses, and a refusal speaks it too", () =>
  asVisitor(async (page) => {
    await page.getByRole("button", { name: "دری" }).click();
    await page.getByRole("heading", { name: "ورود" }).waitFor();
    // Dari is written from right to left, so the direction of the whole document has to turn with
    // the words.
    expect(await page.evaluate("document.documentElement.dir")).toBe("rtl");
    await expectAccessible(page);
    await page.getByLabel("ایمیل", { exact: true }).fill(owner.email);
    // The exact match keeps longer labels that contain the same word from being found as well.
    await page.getByLabel("رمز", { exact: true }).fill("wrong");
    await page.keyboard.press("Enter");
    await page.getByRole("alert").getByText("ایمیل یا رمز درست نیست.").waitFor();
  }));

test("who has signed out stays out, though the server could not be asked to end the session", () =>
  asOwner(async (page) => {
    await page.goto("/gallery");
    await page.getByRole("heading").first().waitFor();
    // The cookie is left in place, as after a sign-out that did not reach the server. The mark in
    // local storage must be enough to show the sign-in page.
    await page.evaluate("localStorage.setItem('kelo.signedOutAt', '1'); sessionStorage.clear()");
    await page.goto("/gallery");
    await page.getByRole("heading", { name: "Sign in" }).waitFor();
  }));

test("who has forgotten the password gets back in by a letter, in the language of the screen", async () => {
  await asOwner(async (page) => {
    // These requests are not sent by a script in the page, so the headers that such a script would
    // bring are given by hand.
    const headers = { "X-Kelo-CSRF": "1", Origin: process.env.KELO_TEST_ADDRESS ?? "" };
    // The owner's address is confirmed first, since the reset letter below is sent to it.
    await page.request.post("/auth/email/resend-verification", { headers, data: { kind: "primary" } });
    await page.goto(linkIn(await letterTo(owner.email, "Verify your email address")));
    await page.getByRole("heading", { name: "Your address is confirmed" }).waitFor();
  });
  // This browser chooses no language by click; its locale alone must bring the page, and then the
  // letters, in Dari.
  await inBrowser(
    async (page) => {
      await page.goto("/forgot-password");
      await page.getByLabel("ایمیل حساب").fill(owner.email);
      await page.keyboard.press("Enter");
      await page.getByRole("button", { name: "آدرس دیگر" }).waitFor();
      await page.goto(linkIn(await letterTo(owner.email, "رمز Kelo Rorovi خود را از نو تنظیم کنید")));
      // The new password equals the old one, so `owner.password` stays right for whoever signs in
      // as the owner later.
      await page.getByLabel("رمز نو", { exact: true }).fill(owner.password);
      await page.getByLabel("تکرار رمز").fill(owner.password);
      await page.keyboard.press("Enter");
      await page.getByRole("heading", { name: "ورود" }).waitFor();
      // The test ends only when the letter that tells of the change has come too.
      await letterTo(owner.email, "رمز Kelo Rorovi شما تغییر کرد");
    },
    { locale: "fa-AF" },
  );
}, 60_000);

test("an invited person chooses a password and is in, and gets back in with a link after forgetting it", () =>
  asOwner(async (page) => {
    const headers = { "X-Kelo-CSRF": "1", Origin: process.env.KELO_TEST_ADDRESS ?? "" };
    const ask = async (path: string, data: object) => {
      // The owner's password goes with each of these requests, as creating a user or a reset link
      // has to be confirmed with it.
      const answer = await page.request.post(path, { headers, data: { ...data, reauthPassword: owner.password } });
      return answer.json();
    };
    // The time in the address makes it a new one, so it does not collide with a user created
    // earlier.
    const email = `cashier-${Date.now()}@lajward.example`;
    const guest = await ask("/settings/users", { name: "Karim Safi", email, role: "cashier", inviteOnly: true });

    await inBrowser(async (visitor) => {
      // Activation and reset show the same two fields, so one helper serves both paths.
      const choose = async (path: string, password: string) => {
        await visitor.goto(path);
        await visitor.getByLabel("New password").fill(password);
        await visitor.getByLabel("The same password again").fill(password);
        // The link's token must have left the address by now, before the form is sent, so that it
        // does not stay in the history.
        expect(visitor.url()).not.toContain("token");
        await visitor.keyboard.press("Enter");
      };
      await choose(guest.activationPath, "Saffron-and-tea-1405");
      await visitor.getByRole("dialog", { name: "Take a quick tour?" }).waitFor();
      // The tour lies over the frame.
      await visitor.keyboard.press("Escape");
      await visitor.getByRole("button", { name: "Karim Safi" }).waitFor();

      const { resetPath } = await ask(`/settings/users/${guest.id}/password-reset-link`, {});
      // A reset leads to the sign-in page, whereas the activation above went straight into the
      // program.
      await choose(resetPath, "Pomegranate-1406");
      await visitor.getByRole("heading", { name: "Sign in" }).waitFor();
      // The address is remembered, so the password is the next field.
      await visitor.getByLabel("Password", { exact: true }).fill("Pomegranate-1406");
      await visitor.keyboard.press("Enter");
      await visitor.getByRole("button", { name: "Karim Safi" }).waitFor();
    });
  }));
