/*
 * Holds three users of a workspace's address to the same answer for the same slug and domain.
 * Where there is no address, each falls back in its own way: to the configured redirect base, to
 * an empty list, or to an error. The settings are stubbed in the environment for each case and put
 * back after it, so that no case sees another's.
 */
import { afterEach, expect, test, vi } from "vitest";
import { runWithClient } from "../../database.js";
import { frontendRedirectBase } from "../federation/ssoOrigins.js";
import { trustedAppBase } from "../identity/emailLinks.js";
import { expectedOriginsForResponse } from "../identity/passkeySettings.js";

afterEach(() => vi.unstubAllEnvs());

// Each null has a cause of its own: a reserved name, a hyphen at the end, one character more than
// the 48 allowed, and a domain with a path.
test.each([
  { slug: "acme", domain: "books.example", address: "https://acme.books.example" },
  { slug: "acme", domain: " Books.Example. ", address: "https://acme.books.example" },
  { slug: "admin", domain: "books.example", address: null },
  { slug: "acme-", domain: "books.example", address: null },
  { slug: "a".repeat(49), domain: "books.example", address: null },
  { slug: "acme", domain: "books.example/x", address: null },
])("letters, passkeys and the way back from a sign-in agree on where $slug is under '$domain'", (given) => {
  vi.stubEnv("BASE_TENANT_DOMAIN", given.domain);
  vi.stubEnv("PUBLIC_APP_SCHEME", "https");
  vi.stubEnv("SSO_FRONTEND_REDIRECT_BASE", "https://own.example");
  const { slug, address } = given;
  expect(frontendRedirectBase(slug)).toBe(address ?? "https://own.example");
  expect(runWithClient(null, expectedOriginsForResponse, { tenantSlug: slug })).toEqual(address ? [address] : []);
  if (address) expect(trustedAppBase(slug).origin).toBe(address);
  else expect(() => trustedAppBase(slug)).toThrow("Email link origin is not configured.");
});
