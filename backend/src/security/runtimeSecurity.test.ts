// Which settings keep the server from starting, in each of the places where it runs.
import { expect, test } from "vitest";
import { validateRuntimeSecurityConfig } from "./runtimeSecurity.js";

/**
 * Exactly the shortest length allowed; the case of the short secret uses 31 characters to test the
 * other side of the limit.
 */
const secret = "s".repeat(32);
/**
 * Enough for a developer's machine, where no production check runs.
 */
const basics = { AUTH_SECRET: secret, DATABASE_URL: "mysql://kelo:pw@db/kelo" };
/**
 * Passes every check of a production server, though written untidily on purpose of the test:
 * NODE_ENV has blanks and a capital, one sign-in origin follows a blank and names port 443, and
 * the callback address ends in a slash. The audit witness may use port 8443, which a sign-in
 * origin may not.
 */
const server = {
  ...basics,
  NODE_ENV: " Production ",
  CORS_ORIGINS: "https://books.example.com",
  KELO_AUDIT_WITNESS_URL: "https://witness.example.com:8443",
  KELO_AUDIT_WITNESS_TOKEN: secret,
  KELO_AUDIT_WITNESS_PUBLIC_KEY_FILE: "/etc/kelo/witness.pem",
  KELO_DB_SCHEMA_MODE: "managed",
  KELO_DB_TLS_CA_FILE: "/etc/kelo/ca.pem",
  WEBAUTHN_RP_ID: "example.com",
  WEBAUTHN_ORIGINS: "https://books.example.com, https://example.com:443",
  SSO_CALLBACK_BASE_URL: "https://books.example.com/",
  SSO_FRONTEND_REDIRECT_BASE: "https://books.example.com",
};
/**
 * BASE_TENANT_DOMAIN is what turns a server into the hosted service and brings in the checks of
 * the shared rate limits and of the tenants' credentials. The Redis address has a password but no
 * user name, which is enough.
 */
const hosted = {
  ...server,
  BASE_TENANT_DOMAIN: "example.com",
  KELO_RATE_LIMIT_REDIS_URL: "rediss://:pw@redis:6379",
  KELO_TENANT_CREDENTIAL_MODE: "isolated",
  TENANT_RUNTIME_DB_KEY: secret,
  KELO_TENANT_PROVISIONER_TOKEN: secret,
  KELO_TENANT_PROVISIONER_URL: "https://provisioner.example.com",
};
/**
 * Kept apart from hosted, so that public sign-up can be tried with and without working e-mail.
 */
const mail = {
  EMAIL_CONTENT_ENCRYPTION_KEY: "0".repeat(64),
  EMAIL_DOMAIN_AUTH_VERIFIED: "1",
  EMAIL_PROVIDER: "postmark",
  EMAIL_POSTMARK_SERVER_TOKEN: "token",
  EMAIL_FROM_ADDRESS: "books@example.com",
};
/**
 * This one setting makes the runtime a desktop, which spares it the checks meant for servers.
 */
const desktop = { DESKTOP_ENV_PATH: "/data/backend.env" };

test.each<{ place: string; settings: NodeJS.ProcessEnv; issues?: string[]; warnings?: string[] }>([
  { place: "a company's server in order", settings: server },
  { place: "the hosted service in order", settings: hosted },
  { place: "nothing at all", settings: {}, issues: ["AUTH_SECRET is required.", "DATABASE_URL is required."] },
  {
    place: "a desktop's first start",
    settings: desktop,
    warnings: [
      "AUTH_SECRET is not set yet; desktop database provisioning must write it before sign-in.",
      "DATABASE_URL is not set yet; desktop database provisioning must write it before normal use.",
    ],
  },
  {
    place: "a desktop in production",
    settings: { ...desktop, ...basics, NODE_ENV: "production", KELO_SCHEMA_READY: "1", OWNER_PASSWORD: "x" },
    issues: ["OWNER_PASSWORD must not be set in production."],
  },
  {
    place: "a short secret",
    settings: { ...basics, AUTH_SECRET: "s".repeat(31) },
    issues: ["AUTH_SECRET must be at least 32 characters."],
  },
  {
    place: "root without a password on a developer's machine",
    settings: { ...basics, DATABASE_URL: "MYSQL://root@localhost/kelo" },
    warnings: [
      "DATABASE_URL is using the MySQL root account. Prefer a dedicated least-privilege app user.",
      "DATABASE_URL is using a blank database password.",
    ],
  },
  {
    place: "root without a password on a server",
    settings: { ...server, DATABASE_URL: "mysql://ro%6ft@db/kelo", KELO_DB_TLS_CA_FILE: "" },
    issues: [
      "DATABASE_URL requires a non-root database identity with a password.",
      "DATABASE_URL requires a trusted database CA certificate in production.",
      "DATABASE_URL must not use the MySQL root account in production.",
      "DATABASE_URL must not use a blank database password in production.",
    ],
  },
  {
    place: "addresses that say too much or too little",
    settings: {
      ...server,
      KELO_AUDIT_WITNESS_URL: "https://witness.example.com/path",
      WEBAUTHN_ORIGINS: "https://example.com:8443,https://notexample.com,http://example.com",
      SSO_CALLBACK_BASE_URL: "https://Books.example.com",
      SSO_FRONTEND_REDIRECT_BASE: "https://user@books.example.com",
    },
    issues: [
      "KELO_AUDIT_WITNESS_URL must be a verified HTTPS origin in production.",
      "Invalid production WebAuthn origin: https://example.com:8443",
      "Invalid production WebAuthn origin: https://notexample.com",
      "Invalid production WebAuthn origin: http://example.com",
      "SSO_CALLBACK_BASE_URL must be an explicit HTTPS origin in production.",
      "SSO_FRONTEND_REDIRECT_BASE must be an explicit HTTPS origin in production.",
    ],
  },
  {
    place: "a hosted service without limits, with everybody's database password",
    settings: {
      ...hosted,
      KELO_RATE_LIMIT_DISABLED: " 1",
      KELO_RATE_LIMIT_REDIS_URL: "redis://redis",
      TENANT_RUNTIME_DB_PASSWORD: "pw",
    },
    issues: [
      "Hosted production rate limiting must remain enabled.",
      "Hosted production requires an authenticated KELO_RATE_LIMIT_REDIS_URL shared store.",
      "Privileged or shared tenant database credentials must not enter the hosted API environment.",
    ],
  },
  {
    place: "a hosted service where anybody may sign up, without e-mail to prove an address",
    settings: { ...hosted, KELO_PUBLIC_SIGNUP: "1", EMAIL_CONTENT_ENCRYPTION_KEY: "0".repeat(64) },
    issues: ["Public signup email is not ready: EMAIL_DOMAIN_NOT_VERIFIED"],
  },
  { place: "the same with e-mail", settings: { ...hosted, ...mail, KELO_PUBLIC_SIGNUP: "1" } },
])("$place", ({ settings, issues = [], warnings = [] }) => {
  // Lists must agree in length and order, so an extra message fails the case as well. The meta
  // field is not compared.
  expect(validateRuntimeSecurityConfig(settings)).toMatchObject({ ok: issues.length === 0, issues, warnings });
});
