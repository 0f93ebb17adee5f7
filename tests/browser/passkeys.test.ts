// Passkeys from a real browser with an authenticator of its own: registered, used to sign in and to prove the account, and
// worth nothing a second time or to anybody else.
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { newPerson, type TestPerson } from "../../backend/src/testing/people.js";
import { inBrowser } from "./browser.js";
import { inProgramDatabase } from "./programDatabase.js";

/**
 * Speaks to the passkey routes by `fetch` from inside a real page, with a virtual authenticator
 * attached through the DevTools protocol. Options come from the server by `ask`, go through the
 * browser's credential call in `ceremony`, and the result is posted back by `ask`. `assertion`
 * joins the first two steps for a sign-in or a proof. The authenticator has to be attached before
 * the first ceremony. The address says localhost because WebAuthn takes a domain name, not an IP
 * address, for the site.
 */
const baseURL = process.env.KELO_TEST_ADDRESS?.replace("127.0.0.1", "localhost");
type Answer = { status: number; body: Record<string, unknown> };

test("a passkey opens its owner's account alone, and each answer counts once", () =>
  inBrowser(
    async (page) => {
      const [owner, other] = await inProgramDatabase(() => Promise.all([newPerson(), newPerson()]));
      await page.goto("/");
      await plugInAuthenticator(page);

      const started = await ask(page, "/auth/webauthn/register/options", {}, owner);
      const created = await ceremony(page, "create", started.body.options);
      const registration = { response: created, enrollmentProof: started.body.enrollmentProof, label: "Laptop" };
      const registered = await ask(page, "/auth/webauthn/register/verify", registration, owner);
      expect(registered.body).toEqual({
        credential: expect.objectContaining({ label: "Laptop", deviceType: expect.any(String) }),
      });
      // The very same registration is sent again, so the 401 shows that its proof does not serve
      // twice.
      expect((await ask(page, "/auth/webauthn/register/verify", registration, owner)).status).toBe(401);

      const signIn = { response: await assertion(page) };
      const signedIn = await ask(page, "/auth/webauthn/login/verify", signIn);
      expect(signedIn.body).toMatchObject({ id: owner.id, sessionTransport: "cookie" });
      // `signIn` holds one assertion for both calls: the first opens a session, the second is a
      // conflict.
      expect((await ask(page, "/auth/webauthn/login/verify", signIn)).status).toBe(409);

      // A new assertion is made for each person, so the 401 for `other` cannot come from a used
      // answer; it comes from a passkey that belongs to `owner`.
      const prove = async (person: TestPerson) =>
        (await ask(page, "/auth/logout-other-sessions", { webauthnAssertion: await assertion(page) }, person)).status;
      expect([await prove(owner), await prove(other)]).toEqual([200, 401]);
    },
    { baseURL },
  ));

async function plugInAuthenticator(page: Page): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send("WebAuthn.enable");
  // A resident key can be found without the server naming a credential, which the sign-in needs as
  // it names no user. Presence and verification are simulated, or the ceremony would wait for a
  // touch.
  await devTools.send("WebAuthn.addVirtualAuthenticator", {
    options: {
      protocol: "ctap2",
      transport: "internal",
      hasResidentKey: true,
      hasUserVerification: true,
      isUserVerified: true,
      automaticPresenceSimulation: true,
    },
  });
}

async function assertion(page: Page): Promise<unknown> {
  const { body } = await ask(page, "/auth/webauthn/login/options", {});
  return ceremony(page, "get", body.options);
}

/** What the page of the program does with the options that the server gave it. */
function ceremony(page: Page, kind: "create" | "get", options: unknown): Promise<unknown> {
  // Credentials hold binary buffers, which JSON cannot carry. The parse call makes buffers of the
  // server's text, and `toJSON` turns the result back into plain values that can leave the page.
  const script = `(async (options) => {
    const publicKey = PublicKeyCredential.${kind === "create" ? "parseCreationOptionsFromJSON" : "parseRequestOptionsFromJSON"}(options);
    return (await navigator.credentials.${kind}({ publicKey })).toJSON();
  })(${JSON.stringify(options)})`;
  return page.evaluate(script);
}

function ask(page: Page, path: string, body: object, person?: TestPerson): Promise<Answer> {
  const request = {
    method: "POST",
    headers: { "Content-Type": "application/json", "X-Kelo-CSRF": "1", ...person?.authorization },
    body: JSON.stringify(body),
  };
  // The request runs in the page, so a relative path resolves against its address and the cookies
  // are the browser's own. An answer that is not JSON makes the call fail.
  return page.evaluate(
    async ([address, init]) => {
      const answer = await fetch(address, init);
      return { status: answer.status, body: JSON.parse(await answer.text()) };
    },
    [path, request] as const,
  );
}
