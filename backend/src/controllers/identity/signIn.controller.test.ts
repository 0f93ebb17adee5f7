// The front door as an attacker tries it: guessing, guessing at once, replaying, and learning who has an account.
import { createHash } from "node:crypto";
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { completeMfaLogin, findMfaLoginChallenge } from "../../services/identity/loginChallenge.service.js";
import { generateRecoveryCodes, hashRecoveryCodes } from "../../services/identity/mfa.service.js";
import { encryptSecret } from "../../services/identity/mfaSecret.js";
import { currentCode } from "../../testing/authenticatorApp.js";
import { clientAt } from "../../testing/clients.js";
import { newPerson, testPassword } from "../../testing/people.js";

/**
 * Sends sign-ins through test clients and checks the answers, and in places the rows left in the
 * database. The helpers at the end form a chain: `newPersonWithApp` makes an account with a second
 * factor, `openChallenge` passes the password step, and `verify` sends the code. This one secret
 * serves both sides, encrypted in the account and as the source of the codes sent. Each test makes
 * its own people, so failures counted by address or user do not run over into the next. Where the
 * order of two requests matters, the services are called directly instead.
 */
const secret = "JBMRJ6EKCWZR0FQOGWITP2VPTILP1DCI";

test("a wrong password, an unknown address and a closed account look the same, and take as long", async () => {
  const person = await newPerson();
  const closed = await newPerson({ user: { isActive: false } });
  // A right sign-in before the clock starts, so that whatever only the first one costs stays out
  // of the timings.
  await clientAt().post("/auth/login", { email: person.email, password: testPassword });
  const answers = [];
  for (const email of [person.email, closed.email, "nobody@people.example"]) {
    const startedAt = performance.now();
    const { status, body } = await clientAt().post("/auth/login", { email, password: "Wrong-Password-1" });
    // Refusing an unknown address without the password work might take 3 ms. That would show here
    // as `isSlow: false`, and tell that nobody has the address.
    answers.push({ status, body, isSlow: performance.now() - startedAt > 100 });
  }
  expect(answers).toEqual(Array(3).fill({ status: 401, body: { error: "Invalid credentials" }, isSlow: true }));
});

test("the fifth wrong password closes the address for a quarter of an hour, wherever the next comes from", async () => {
  const { email } = await newPerson();
  const statuses = [];
  // One after another, so that each failure is counted before the next try. The fifth is itself
  // answered with 429, because the throttle is read again after counting.
  for (let tries = 0; tries < 5; tries += 1) {
    statuses.push((await clientAt().post("/auth/login", { email, password: "Wrong-Password-1" })).status);
  }
  // With signs that the database passes over when it compares, and in a list.
  const disguises = [email.replace("@", "\u200b@"), email.replace("@", "\u00ad@"), [email]];
  // The password is right here, so a 200 would mean that a disguised address had slipped past the
  // count.
  const disguised = disguises.map((given) => clientAt().post("/auth/login", { email: given, password: testPassword }));
  expect((await Promise.all(disguised)).map(({ status }) => status)).toEqual([401, 401, 400]);
  // Blanks and capitals are taken off before the address is looked up, so this is the closed one,
  // and the right password does not help.
  const right = await clientAt().post("/auth/login", { email: ` ${email.toUpperCase()} `, password: testPassword });
  // A quarter of an hour is 900 seconds. Asking for more than 800 leaves room for the time the
  // test itself takes.
  expect({ statuses, status: right.status, wait: Number(right.headers["retry-after"]) > 800 }).toEqual({
    statuses: [401, 401, 401, 401, 429],
    status: 429,
    wait: true,
  });
});

test("a fault of the server counts as nobody's wrong password", async () => {
  const { email } = await newPerson();
  const { AUTH_SECRET } = process.env;
  process.env.AUTH_SECRET = "";
  const statuses = [];
  // Six tries are one more than the wrong passwords that close an address. Were these faults
  // counted, a 429 would turn up among the 500s.
  for (let tries = 0; tries < 6; tries += 1) {
    statuses.push((await clientAt().post("/auth/login", { email, password: testPassword })).status);
  }
  // Put back before the expectations: the last sign-in needs it, and a failed expectation would
  // otherwise leave the changed value to later tests.
  process.env.AUTH_SECRET = AUTH_SECRET;
  expect(statuses).toEqual(Array(6).fill(500));
  expect((await clientAt().post("/auth/login", { email, password: testPassword })).status).toBe(200);
});

// The first and third rows claim the same platform. Only the `Origin` header sets them apart, and
// it is enough to turn the answer into a cookie.
test.each([
  {
    client: "a page that calls itself the desktop",
    headers: { "X-Kelo-Client-Platform": "desktop", Origin: "http://x.example" },
    cookie: true,
  },
  { client: "a browser", headers: { "Sec-Fetch-Mode": "cors" }, cookie: true },
  { client: "the desktop", headers: { "X-Kelo-Client-Platform": "desktop" }, cookie: false },
  { client: "a script", headers: {}, cookie: false },
] as { client: string; headers: Record<string, string>; cookie: boolean }[])(
  "$client gets its session as a cookie: $cookie",
  async ({ headers, cookie }) => {
    const { email } = await newPerson();
    const { body, headers: answered } = await clientAt(headers).post("/auth/login", { email, password: testPassword });
    // Looks for the key and not its value: a browser must not find a token in the body at all,
    // since page scripts could read it there but not in an HttpOnly cookie.
    expect({ token: "token" in body, transport: body.sessionTransport, cookie: answered["set-cookie"]?.[0] }).toEqual(
      cookie
        ? {
            token: false,
            transport: "cookie",
            cookie: expect.stringMatching(/^kelo_session=.+; HttpOnly; SameSite=Strict;/),
          }
        : { token: true, transport: undefined, cookie: undefined },
    );
  },
);

test("a password of the oldest form opens the account, and is renewed once by two who sign in together", async () => {
  // The old form is a plain SHA-256 digest in hex, written straight into the account.
  const passwordHash = createHash("sha256").update(testPassword).digest("hex");
  const { id, email } = await newPerson({ user: { passwordHash } });
  // Sent together, so that both may find the old hash before either has replaced it. Neither may
  // fail because the other was faster.
  const answers = await Promise.all(
    [1, 2].map(() => clientAt().post("/auth/login", { email, password: testPassword })),
  );
  expect(answers.map(({ status }) => status)).toEqual([200, 200]);
  const renewed = await database.user.findUniqueOrThrow({ where: { id } });
  // The prefix marks a bcrypt hash with cost 12.
  expect(renewed.passwordHash).toMatch(/^\$2b\$12\$/);
});

test("a code opens one session, however often and wherever it is sent again", async () => {
  const { email } = await newPersonWithApp();
  const challenges = [await openChallenge(email)];
  // Taken once and kept, so that all three requests carry the same digits even if the app moves on
  // to its next code meanwhile.
  const code = currentCode(secret);
  const first = await verify(challenges[0], code);
  // This challenge is opened after the code was used. Its refusal shows that the code itself is
  // spent, and not just the first challenge.
  challenges.push(await openChallenge(email));
  const replayed = await Promise.all([verify(challenges[0], code), verify(challenges[1], code)]);
  expect([first.status, ...replayed.map(({ status }) => status)]).toEqual([200, 401, 401]);
  expect(first.body.token).toBeTruthy();
});

test("of many codes guessed at once, or with ever new challenges, five are looked at", async () => {
  const { id, email } = await newPersonWithApp();
  const challenge = await openChallenge(email);
  // Twelve guesses run from 000000 to 000009 and then begin again with 000000 and 000001.
  const guesses = await Promise.all(Array.from({ length: 12 }, (_, guess) => verify(challenge, `00000${guess % 10}`)));
  // The fifth wrong try is answered with 429 and not 401, so at most four of the twelve can be
  // 401.
  expect(guesses.filter(({ status }) => status === 401).length).toBeLessThanOrEqual(4);

  const renewed = await openChallenge(email);
  // A new challenge starts its own count, but the count for the user goes on, so even the right
  // code comes too late.
  expect((await verify(renewed, currentCode(secret))).status).toBe(429);
  const { failureCount } = await database.loginThrottle.findFirstOrThrow({
    where: { scopeKey: `login-mfa-user:${id}` },
  });
  // Tries turned away at the limit are not added, so the count stands at five after thirteen
  // requests.
  expect(failureCount).toBe(5);
});

test("a recovery code opens the account once, also when the app's secret has become unreadable", async () => {
  const codes = generateRecoveryCodes();
  const { email } = await newPersonWithApp({
    mfaSecretCiphertext: "v2.lost.lost.lost",
    mfaRecoveryCodes: hashRecoveryCodes(codes),
  });
  // Typed by hand, in small letters and with blanks for hyphens, the code must still be
  // recognised.
  const typed = String(codes[3]).toLowerCase().replaceAll("-", " ");
  // The entries are awaited in order, each with its own challenge, so the second refusal is due to
  // the spent code.
  const statuses = [await verify(await openChallenge(email), typed), await verify(await openChallenge(email), typed)];
  expect(statuses.map(({ status }) => status)).toEqual([200, 401]);
});

test("of two recovery codes sent together for one sign-in, only the first is spent", async () => {
  const codes = generateRecoveryCodes();
  const { id, email } = await newPersonWithApp({ mfaRecoveryCodes: hashRecoveryCodes(codes) });
  // Both requests have found the sign-in open.
  const challenge = await findMfaLoginChallenge(await openChallenge(email));
  // The same challenge object is used twice, as by two requests that both looked it up before
  // either had finished.
  await completeMfaLogin(challenge, { code: codes[0] });
  await expect(completeMfaLogin(challenge, { code: codes[1] })).rejects.toMatchObject({ status: 401 });
  const { mfaRecoveryCodes } = await database.user.findUniqueOrThrow({ where: { id } });
  // Just the first hash is gone. The second code was refused without being used up and can still
  // open a later sign-in.
  expect(mfaRecoveryCodes).toEqual(hashRecoveryCodes(codes.slice(1)));
});

/**
 * `user` is spread last, so a test can replace the secret or add recovery codes.
 */
function newPersonWithApp(user: object = {}) {
  return newPerson({ user: { mfaEnabledAt: new Date(), mfaSecretCiphertext: encryptSecret(secret), ...user } });
}

async function openChallenge(email: string): Promise<string> {
  const { body } = await clientAt().post("/auth/login", { email, password: testPassword });
  // The exact keys matter: a session token beside the challenge would let the password alone open
  // the account.
  expect(Object.keys(body)).toEqual(["mfaRequired", "challengeToken"]);
  return body.challengeToken;
}

function verify(challengeToken: string | undefined, code: string) {
  return clientAt().post("/auth/login/verify-mfa", { challengeToken, code });
}
