// A question put to a person at Google is answered once, in time, and by the person who was asked.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { type FakeGoogle, withGoogle } from "../../testing/google.js";
import { requestsIn } from "../../testing/requests.js";
import { linkProvider } from "../federation/identityProviders.service.js";
import { cancel, start } from "./googleConsent.service.js";

/**
 * Takes the question apart as Google would receive it, so that a test can answer with the very
 * state that start made.
 */
const asked = async (actorUserId: number) => {
  const { authorizationUrl } = await start({ actorUserId });
  return new URL(authorizationUrl).searchParams;
};
/**
 * Links the subject that the fake Google will later report, since complete compares the two.
 */
const linkTo = (google: FakeGoogle, user: Parameters<typeof linkProvider>[0]) => {
  const { sub: subject, email } = google.account;
  return linkProvider(user, { provider: "google", subject, email, emailVerified: true });
};

test("the browser comes back with the answer, once", () =>
  inNewCompany({}, (company) =>
    withGoogle(async (google) => {
      const { ask, person } = await requestsIn(company, { role: "marketer" });
      // Without a linked account there is no subject to hold the answer against, so start refuses
      // before it stores a question.
      await expect(start({ actorUserId: person.id })).rejects.toMatchObject({ code: "GOOGLE_ACCOUNT_LINK_REQUIRED" });
      await linkTo(google, person);
      await expect(start({ actorUserId: person.id, tenantSlug: "x".repeat(49) })).rejects.toMatchObject({
        status: 400,
      });

      const question = await asked(person.id);
      expect(question.get("redirect_uri")).toBe("http://localhost:5001/contact-center/google/callback");
      const answer = `/contact-center/google/callback?code=c&state=${question.get("state")}`;
      // Both answers are sent at once, and only one can delete the stored question. Which one wins
      // is open, so the outcomes are sorted before they are compared.
      const outcomes = (await Promise.all([ask("get", answer), ask("get", answer)])).map(
        ({ headers }) => headers.location,
      );
      expect(outcomes.sort()).toEqual(
        ["connected", "error"].map((outcome) => `http://localhost:5123/contact-center?googleContacts=${outcome}`),
      );
      // 48 random bytes make 64 characters in base64url, as every 3 bytes become 4 characters. The
      // first request in the log is the exchange of the code.
      expect(google.log[0]?.form.get("code_verifier")).toHaveLength(64);
      expect((await ask("get", "/contact-center/google/status")).body).toMatchObject({
        ...{ available: true, connected: true, googleAccountLinked: true, displayName: "Google Name" },
      });
    }),
  ));

test("another account, a late answer and a refusal connect nothing", () =>
  inNewCompany({}, (company) =>
    withGoogle(async (google) => {
      const { ask, person } = await requestsIn(company, { role: "marketer" });
      await linkTo(google, person);
      // The outcome is the last value in the address the browser is sent to, so the text after the
      // last "=" is enough.
      const callback = async (query: string) =>
        (await ask("get", `/contact-center/google/callback?${query}`)).headers.location?.split("=").at(-1);

      const refused = (await asked(person.id)).get("state");
      expect(await callback(`error=access_denied&state=${refused}`)).toBe("error");
      // The refusal has already deleted the question, so even a proper code with the same state
      // finds nothing.
      expect(await callback(`code=c&state=${refused}`)).toBe("error");

      const late = (await asked(person.id)).get("state") ?? "";
      // One millisecond in the past is enough, because findState wants an expiry later than now.
      await database.googleContactOAuthState.updateMany({ data: { expiresAt: new Date(Date.now() - 1) } });
      expect([await callback(`code=c&state=${late}`), await cancel({ state: late })]).toEqual(["error", null]);

      const { sub } = google.account;
      // Changed only after the link was made: the question holds the hash of the old subject, and
      // the profile now brings another.
      google.account.sub = "somebody else";
      expect(await callback(`code=c&state=${(await asked(person.id)).get("state")}`)).toBe("error");
      // The subject is put right again, so that only the verification can fail here: the string
      // "true" is not the boolean that connect demands.
      Object.assign(google.account, { sub, email_verified: "true" });
      expect(await callback(`code=c&state=${(await asked(person.id)).get("state")}`)).toBe("error");
      expect(await callback("state=x&state=y")).toBe("error");
      // Counted once at the end, for all the attempts above together.
      expect(await database.googleContactConnection.count({ where: { userId: person.id } })).toBe(0);
    }),
  ));
