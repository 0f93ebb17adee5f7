// Who gets past the door, who is held back at which gate, and what a stolen or forged token is worth.
import request from "supertest";
import { expect, test } from "vitest";
import { createApp } from "../app.js";
import { database } from "../database.js";
import { createToken } from "../services/identity/authToken.service.js";
import { newPerson, withSecurityPolicy } from "../testing/people.js";

/**
 * Sends requests through the whole app and tells from the code in the answer which gate stopped
 * them. Where a path has no route, as with /nothing-here, ROUTE_NOT_FOUND means that the request
 * got past the gates. People come from newPerson with a session and its Authorization header, and
 * tests that need an organisation-wide setting run inside withSecurityPolicy.
 */
const app = createApp();
const ask = (method: "get" | "post", path: string, headers: Record<string, string> = {}) =>
  request(app)[method](path).set(headers);

test("only a live session of an active user gets in", async () => {
  const person = await newPerson();
  const token = person.authorization.Authorization.slice("Bearer ".length);
  const [payload = "", signature = ""] = token.split(".");
  // Names another user and a far expiry but keeps the real session id; the signature borrowed from
  // the person's own token was made for a different payload.
  const forged = Buffer.from(JSON.stringify({ userId: 1, exp: 9e9, sessionId: person.sessionId })).toString(
    "base64url",
  );
  const cases: [string, Record<string, string>, string | undefined][] = [
    ["own token", person.authorization, "ROUTE_NOT_FOUND"],
    ["no token", {}, "AUTH_REQUIRED"],
    ["another scheme", { Authorization: "Basic abc" }, "AUTH_REQUIRED"],
    ["a token for another user under the same signature", bearer(`${forged}.${signature}`), "AUTH_INVALID_SESSION"],
    ["a padded signature", bearer(`${payload}.${signature}=`), "AUTH_INVALID_SESSION"],
    ["a third part", bearer(`${token}.x`), "AUTH_INVALID_SESSION"],
    [
      "a well-signed token without a session",
      bearer(createToken(person.id, { sessionId: "none" })),
      "AUTH_INVALID_SESSION",
    ],
    ["an endless token", bearer("x".repeat(4097)), "AUTH_INVALID_SESSION"],
  ];
  // The name goes along as the message, so that a failure says which case broke.
  for (const [name, headers, code] of cases) {
    expect((await ask("get", "/nothing-here", headers)).body.code, name).toBe(code);
  }

  // The token itself is unchanged and still well signed, so the refusal has to come from looking
  // up the user.
  await database.user.update({ where: { id: person.id }, data: { isActive: false } });
  expect((await ask("get", "/nothing-here", person.authorization)).status).toBe(401);
  const session = await database.userSession.findUniqueOrThrow({ where: { sessionId: person.sessionId } });
  // Being refused also ends the session in the database, not just this one request.
  expect(session.revokedAt).not.toBeNull();
});

test("a cookie counts only for changes that come from a page of this very origin", async () => {
  const person = await newPerson();
  // The 7 characters cut off are "Bearer " with its space. Host is set by hand so that the Origin
  // below has a fixed name to match.
  const cookie = { Cookie: `kelo_session=${person.authorization.Authorization.slice(7)}`, Host: "books.example" };
  const own = { "X-Kelo-CSRF": "1", Origin: "http://books.example" };
  // Both the custom header and a matching Origin are needed, and each refused row spoils at least
  // one thing. An Origin of "null" fails even when Sec-Fetch-Site says same-origin, and a matching
  // Origin fails when Sec-Fetch-Site says same-site.
  const cases: [string, Record<string, string>, string][] = [
    ["a form on another site", { Origin: "http://evil.example" }, "CSRF_CHECK_FAILED"],
    ["a script on another site", { "X-Kelo-CSRF": "1", Origin: "http://evil.example" }, "CSRF_CHECK_FAILED"],
    ["no origin at all", { "X-Kelo-CSRF": "1" }, "CSRF_CHECK_FAILED"],
    ["an opaque origin", { ...own, Origin: "null", "Sec-Fetch-Site": "same-origin" }, "CSRF_CHECK_FAILED"],
    ["a sibling subdomain", { ...own, "Sec-Fetch-Site": "same-site" }, "CSRF_CHECK_FAILED"],
    ["another port", { ...own, Origin: "http://books.example:81" }, "CSRF_CHECK_FAILED"],
    ["our own page", own, "ROUTE_NOT_FOUND"],
  ];
  for (const [name, headers, code] of cases) {
    expect((await ask("post", "/nothing-here", { ...cookie, ...headers })).body.code, name).toBe(code);
  }
  // Reading needs neither the header nor an Origin: the cookie alone gets as far as the missing
  // route.
  expect((await ask("get", "/nothing-here", cookie)).status).toBe(404);
});

test.each([
  {
    held: "a password of an older form",
    user: { passwordHash: `kelo:password-upgrade:${"0".repeat(64)}` },
    code: "PASSWORD_CHANGE_REQUIRED",
  },
  {
    held: "an address to prove",
    user: { emailVerificationRequiredAt: new Date() },
    code: "EMAIL_VERIFICATION_REQUIRED",
  },
])("$held keeps a person from everything but settling it", async ({ user, code }) => {
  const { authorization } = await newPerson({ user });
  expect((await ask("get", "/customers", authorization)).body.code).toBe(code);
  // Enrolling a second factor is held back too, so these two duties come before that one.
  expect((await ask("post", "/auth/mfa/enroll", authorization)).body.code).toBe(code);
  // Only the absence of the gate's code is checked, since this route stays open to a person who
  // still has something to settle.
  expect((await ask("get", "/auth/me", authorization)).body.code).not.toBe(code);
});

test("an organisation that asks for a second factor lets in whoever has one", () =>
  withSecurityPolicy({ requireMfa: true }, async () => {
    const [without, withPasskey, withApp] = await Promise.all([
      newPerson(),
      newPerson(),
      newPerson({ user: { mfaEnabledAt: new Date(), mfaSecretCiphertext: "v2.a.b.c" } }),
    ]);
    // One stored credential is enough for the gate, which counts them; no passkey is verified
    // here, so the other fields are mere filling.
    await database.webauthnCredential.create({
      data: {
        userId: withPasskey.id,
        credentialId: `test-${withPasskey.id}`,
        publicKey: "",
        deviceType: "singleDevice",
      },
    });
    const codes = await Promise.all(
      [without, withPasskey, withApp].map(
        async ({ authorization }) => (await ask("get", "/x", authorization)).body.code,
      ),
    );
    // Promise.all keeps the order of its input, so the codes line up with the people: no factor,
    // passkey, app.
    expect(codes).toEqual(["MFA_ENROLLMENT_REQUIRED", "ROUTE_NOT_FOUND", "ROUTE_NOT_FOUND"]);
  }));

test("from a network that is not approved a person can only sign out", () =>
  withSecurityPolicy({ allowedIpRanges: ["10.0.0.0/8"] }, async () => {
    const { authorization } = await newPerson();
    expect((await ask("get", "/x", authorization)).body.code).toBe("NETWORK_NOT_APPROVED");
    expect((await ask("post", "/auth/logout", authorization)).body.code).not.toBe("NETWORK_NOT_APPROVED");
  }));

function bearer(token: string) {
  return { Authorization: `Bearer ${token}` };
}
