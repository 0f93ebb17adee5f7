// The proof before sensitive actions: what counts as one, how often it may be wrong, and what it opens.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { isSensitiveExportPath } from "../../services/identity/exportAuthorization.service.js";
import { currentCode } from "../../testing/authenticatorApp.js";
import { clientAt } from "../../testing/clients.js";
import { newPerson, testPassword } from "../../testing/people.js";

/**
 * Tests the proofs asked for before sensitive actions: repeated passwords, adding an authenticator
 * app, export tokens, the app lock and the change of a password. Nearly all of it goes through
 * test clients that carry a person's session, and the path guard alone is called directly. The
 * steps within a test build on each other, since tokens, codes and counts used up by one request
 * decide the answer to the next. Their order must therefore stay as it is.
 */
const proof = { reauthPassword: testPassword };

test("five wrong passwords close one action, wherever they come from, and leave the others open", async () => {
  const { authorization } = await newPerson();
  // The first two bodies hold no password as text, so they are refused as missing and not counted.
  // Four wrong ones then give 401, the fifth reaches the limit of five with 429, and after that
  // the right password is turned away too.
  const tries: [body: object, status: number][] = [
    [{}, 401],
    [{ reauthPassword: 12345 }, 401],
    ...Array(4).fill([{ reauthPassword: "Wrong-Password-1" }, 401]),
    [{ reauthPassword: "Wrong-Password-1" }, 429],
    [proof, 429],
  ];
  for (const [body, status] of tries) {
    expect((await clientAt(authorization).post("/auth/logout-other-sessions", body)).status).toBe(status);
  }
  // The count is kept by person and action together, so the same proof still works for another
  // action.
  const other = await clientAt(authorization).post("/auth/exports/authorize", {
    ...proof,
    targetPath: "/reports/x/export",
  });
  expect(other.status).toBe(200);
});

test("an authenticator app is added by whoever has just signed in, and by nobody who finds the screen open later", async () => {
  const person = await newPerson();
  const client = clientAt(person.authorization);
  // Sets the last sign-in back by 6 × 60000 ms, six minutes, which is too long ago to stand in for
  // a proof.
  await database.userSession.update({
    where: { sessionId: person.sessionId },
    data: { lastAuthenticatedAt: new Date(Date.now() - 6 * 60_000) },
  });
  expect((await client.post("/auth/mfa/enroll")).body.code).toBe("STEP_UP_REQUIRED");

  // The password passes, and the session is noted as freshly proved. That note is why the second
  // enrolment below needs no proof.
  const started = (await client.post("/auth/mfa/enroll", proof)).body;
  // Uses the first enrolment unless another is given, so the later call can finish `again` with
  // the same function.
  const finish = (code: string, { enrollmentProof, challengeToken } = started) =>
    client.post("/auth/mfa/verify-enroll", { enrollmentProof, challengeToken, code });
  expect((await finish("000000")).status).toBe(400);
  // A wrong code has spent the permission, so that the code cannot be guessed.
  expect((await finish(currentCode(started.secret))).body.code).toBe("ENROLLMENT_PROOF_REQUIRED");

  const again = (await client.post("/auth/mfa/enroll")).body;
  const code = currentCode(again.secret);
  expect((await finish(code, again)).body).toEqual({ enabled: true });

  const { challengeToken } = (await clientAt().post("/auth/login", { email: person.email, password: testPassword }))
    .body;
  // The code that confirmed the app is spent, and cannot open a sign-in as well.
  expect((await clientAt().post("/auth/login/verify-mfa", { challengeToken, code })).status).toBe(401);
  // The argument 1 asks for another code than the spent one. The challenge has outlived the
  // refusal and is used again.
  const next = { challengeToken, code: currentCode(again.secret, 1) };
  expect((await clientAt().post("/auth/login/verify-mfa", next)).status).toBe(200);

  const off = { currentPassword: testPassword, code: again.recoveryCodes[0] };
  // The right password with a wrong code is not enough. The recovery code in the next request
  // takes the app's place.
  expect((await client.post("/auth/mfa/disable", { ...off, code: "123456" })).status).toBe(401);
  expect((await client.post("/auth/mfa/disable", off)).body).toEqual({ disabled: true });
});

test("a token opens its one download once, in its own session", async () => {
  // Both are owners, so a refusal of the second cannot come from a lesser role.
  const [person, other] = await Promise.all([newPerson({ role: "owner" }), newPerson({ role: "owner" })]);
  const targetPath = "/reports/trial-balance/export";
  const { token } = (await clientAt(person.authorization).post("/auth/exports/authorize", { ...proof, targetPath }))
    .body;
  const download = async (path: string, { authorization } = person) =>
    (await clientAt({ ...authorization, "X-Kelo-Export-Token": token }).get(path)).body.code;
  // Neither the wrong path nor the wrong session uses the token up: it still opens the right
  // download below.
  expect(await download("/reports/balance-sheet/export")).toBe("EXPORT_STEP_UP_REQUIRED");
  expect(await download(targetPath, other)).toBe("EXPORT_STEP_UP_REQUIRED");
  // Three requests at once, with a closing slash and a query added. The path still counts as the
  // one authorized, and just one request gets through.
  const codes = await Promise.all([1, 2, 3].map(() => download(`${targetPath}/?format=csv`)));
  expect(codes.filter((code) => code !== "EXPORT_STEP_UP_REQUIRED")).toHaveLength(1);
});

// Paths are judged as the router would read them: `1%32` is 12, and `%2D` is a hyphen. An encoded
// slash stays within one segment, so `a%2Fb` is guarded, while `a/b` makes two segments and
// matches no export.
test.each([
  ["/payment-runs/12/export/ach", true],
  ["/payment-runs/1%32/export/ach", true],
  ["/payment-runs/12%20/export/ach/", true],
  ["/payment-runs/x/export/ach", false],
  ["/reports/a%2Fb/export", true],
  ["/reports/a/b/export", false],
  ["/admin/audit%2Dexport", true],
])("%s is guarded: %s", (path, isGuarded) => expect(isSensitiveExportPath(path)).toBe(isGuarded));

test("a locked session answers nothing but its owner's code, and not for ever", async () => {
  const person = await newPerson();
  const client = clientAt(person.authorization);
  // Too short, too long, with a letter, and six digits of another script: a PIN is six digits from
  // 0 to 9.
  for (const pin of ["12345", "1234567", "12345a", "١٢٣٤٥٦"]) {
    expect((await client.post("/auth/app-lock/configure", { pin })).status).toBe(422);
  }
  await client.post("/auth/app-lock/configure", { pin: "246810" });
  await client.post("/auth/app-lock/lock");

  expect((await client.get("/auth/me")).status).toBe(423);
  expect((await client.post("/auth/refresh")).status).toBe(423);
  expect((await client.get("/auth/app-lock/status")).body).toEqual({ locked: true });
  expect((await client.post("/auth/app-lock/unlock", { pin: "000000" })).body.code).toBe("APP_LOCK_PIN_INCORRECT");
  // The PIN is accepted as a number too. Unlocking also wipes out the wrong try before it, or
  // fewer than four of the guesses below would get a 401.
  expect((await client.post("/auth/app-lock/unlock", { pin: 246810 })).body).toEqual({ locked: false });
  expect((await client.get("/auth/me")).status).toBe(200);

  await client.post("/auth/app-lock/lock");
  // Nine different wrong PINs, 000000 to 000008, sent at once: four are told they are wrong, and
  // the rest find the limit reached.
  const guesses = await Promise.all(
    Array.from({ length: 9 }, (_, guess) =>
      clientAt(person.authorization).post("/auth/app-lock/unlock", { pin: `00000${guess}` }),
    ),
  );
  expect(guesses.filter(({ status }) => status === 401)).toHaveLength(4);
  // The right PIN comes too late, even from a new client, because the count does not belong to the
  // connection.
  expect((await clientAt(person.authorization).post("/auth/app-lock/unlock", { pin: "246810" })).status).toBe(429);
});

test("a new password ends every other session and every link that could set another", async () => {
  const person = await newPerson();
  const signIn = { email: person.email, password: testPassword };
  // A second session of the same person. The client sends no browser headers, so the token comes
  // in the body.
  const elsewhere = (await clientAt().post("/auth/login", signIn)).body.token;
  const change = (newPassword: string) =>
    clientAt(person.authorization).post("/auth/change-password", { currentPassword: testPassword, newPassword });
  // A refused change must leave the session usable, since the next request goes on with it.
  expect((await change(testPassword)).body.code).toBe("PASSWORD_UNCHANGED");
  expect((await change("Another-Horse-8")).body).toEqual({ ok: true });
  // The other session is dead, while the one that made the change lives on.
  expect((await clientAt({ Authorization: `Bearer ${elsewhere}` }).get("/auth/me")).status).toBe(401);
  expect((await clientAt(person.authorization).get("/auth/me")).status).toBe(200);
  expect((await clientAt().post("/auth/login", signIn)).status).toBe(401);
});
