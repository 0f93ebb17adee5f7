// The organisation's security policy: what it takes of a change, what it refuses whole, and what it never tells.
import { expect, test } from "vitest";
import { flushAuditEvents } from "../../services/frame/auditStorage.service.js";
import { getSettings, updateSettings } from "../../services/identity/organizationSettings.service.js";
import { clientAt } from "../../testing/clients.js";
import { newPerson, testPassword, withSecurityPolicy } from "../../testing/people.js";

/**
 * Sends the patch as a newly made owner, from the given address if there is one. The password is
 * spread in last, so no patch can replace it. Two calls in one test are therefore changes by two
 * different owners.
 */
const change = async (patch: object, address?: string) => {
  const owner = await newPerson({ role: "owner" });
  return clientAt(owner.authorization, address).patch("/settings/security-policy", {
    ...patch,
    reauthPassword: testPassword,
  });
};

test.each<{ patch: object; code: string }>([
  { patch: { requireMfa: true }, code: "MFA_POLICY_ADMIN_LOCKOUT" },
  { patch: { allowedIpRanges: ["10.9.0.0/16"] }, code: "NETWORK_POLICY_WOULD_LOCK_OUT" },
  { patch: { allowedIpRanges: ["10.1.2.3/33"] }, code: "NETWORK_RANGE_INVALID" },
  { patch: { allowedIpRanges: ["fe80::1%eth0"] }, code: "NETWORK_RANGE_INVALID" },
  { patch: { passwordPolicy: { minLength: 12.5 } }, code: "PASSWORD_POLICY_INVALID" },
  { patch: { passwordPolicy: { minLenght: 12 } }, code: "PASSWORD_POLICY_INVALID" },
  { patch: { trustedDevicePolicy: { enabled: null } }, code: "TRUSTED_DEVICE_POLICY_INVALID" },
  { patch: { sso: { clientSecret: "é".repeat(40_000) } }, code: "SSO_SECRET_INVALID" },
])("$patch is refused, with everything sent along", ({ patch, code }) =>
  withSecurityPolicy({}, async () => {
    // `ipChangeReauth` is valid by itself and travels with the wrong value. It must still be false
    // afterwards, which shows that a patch is checked as a whole before anything is saved.
    const answered = await change({ ipChangeReauth: true, ...patch }, "10.1.2.3");
    expect({ status: answered.status, code: answered.body.code }).toEqual({ status: 400, code });
    expect((await getSettings()).ipChangeReauth).toBe(false);
  }),
);

// Starts from 24 hours so that the 8 below can only be the default: 1000 is out of bounds, and the
// stored value isn't kept in its place.
test("values of the wrong kind are passed over, and those out of bounds become the usual ones", () =>
  withSecurityPolicy({ sessionLifetimeHours: 24 }, async () => {
    // Texts such as `"true"` and `"5"` aren't converted but passed over. Hashes and ciphertexts
    // are not taken from a client, so `hasScimToken` and `hasClientSecret` stay false. The domain
    // is accepted, in lower case and without its final dot.
    const { body } = await change({
      requireMfa: "true",
      sessionLifetimeHours: 1000,
      maxConcurrentSessions: -1,
      sessionIdleMinutes: "5",
      scimTokenHash: "mine",
      sso: { hostedDomain: "Example.COM.", issuer: 7, clientSecretCiphertext: "mine" },
      unknown: { field: 1 },
    });
    expect(body).toMatchObject({
      requireMfa: false,
      sessionLifetimeHours: 8,
      maxConcurrentSessions: null,
      sessionIdleMinutes: null,
      hasScimToken: false,
      sso: { hostedDomain: "example.com", issuer: null, hasClientSecret: false },
    });
  }));

test("the secret of single sign-on is kept through other changes, and never told", () =>
  withSecurityPolicy({}, async () => {
    const first = await change({ sso: { clientSecret: "hush-hush", issuer: "https://id.example" } });
    // An empty secret means "unchanged", as a form sends it that never received the stored one.
    // The nested `saml` is merged in, and the issuer from the first change survives.
    const second = await change({ sso: { clientSecret: "", saml: { idpCert: "certificate" } } });
    expect(second.body.sso).toMatchObject({ hasClientSecret: true, issuer: "https://id.example" });
    // Searches both answers as text, so the secret would be noticed under any field name and at
    // any depth.
    expect(JSON.stringify([first.body, second.body])).not.toMatch(/hush-hush|Ciphertext|scimTokenHash/);
    // Empties the single sign-on values that this test has stored, so that they don't remain for
    // others.
    await updateSettings({ sso: { clientSecretCiphertext: null, issuer: null, saml: { idpCert: null } } });
  }));

test("two administrators who save at once both keep their change", () =>
  withSecurityPolicy({}, async () => {
    // All four start together, and the last two touch different fields of the same nested policy.
    // If each read the settings, merged its part and wrote them back unguarded, the later write
    // would erase the earlier one.
    await Promise.all([
      updateSettings({ sessionLifetimeHours: 5 }),
      updateSettings({ sessionIdleMinutes: 6 }),
      updateSettings({ passwordPolicy: { minLength: 20 } }),
      updateSettings({ passwordPolicy: { expiryDays: 30 } }),
    ]);
    expect(await getSettings()).toMatchObject({
      sessionLifetimeHours: 5,
      sessionIdleMinutes: 6,
      passwordPolicy: { minLength: 20, expiryDays: 30 },
    });
  }));

test("the dashboard counts who is covered, and tells what goes beyond a role", async () => {
  const owner = await newPerson({ role: "owner" });
  // Has one right that the role of cashier doesn't include and lacks four that it does.
  // `dashboard.view` belongs to the role, so it appears in neither list.
  const cashier = await newPerson({ role: "cashier", privileges: ["dashboard.view", "gl.manage"] });
  await clientAt().post("/auth/login", { email: cashier.email, password: "Wrong-Password-1" });
  // The failed sign-in above reaches the dashboard through the audit log, so waiting events are
  // written out before asking.
  await flushAuditEvents();
  const { body, status } = await clientAt(owner.authorization).get("/admin/security-dashboard");
  expect(status).toBe(200);
  expect(body.permissionDrift.find(({ id }: { id: number }) => id === cashier.id)).toMatchObject({
    extra: ["gl.manage"],
    missing: ["customers.manage", "products.manage", "ar.invoices.manage", "ar.receipts.manage"],
  });
  // Today comes last in the series. The count is left open, because other tests may have failed to
  // sign in on the same day.
  expect(body.failedAttemptSpikes.at(-1)).toEqual({
    date: new Date().toISOString().slice(0, 10),
    count: expect.any(Number),
  });
  // The owner and the cashier are certain; other active users may exist beside them.
  expect(body.mfaCoverage.totalActiveUsers).toBeGreaterThanOrEqual(2);
});
