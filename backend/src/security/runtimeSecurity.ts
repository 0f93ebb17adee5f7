// Judges the settings before the server listens: an unsafe one in production stops the start, elsewhere it is pointed out.
import { errorMessage, field } from "../errors.js";
import { isDesktopRuntime, isProduction } from "../runtimeKind.js";
import { encryptionKey } from "../services/messaging/emailCrypto.service.js";
import { assertPlatformReady } from "../services/messaging/emailTransport.service.js";
import { shortestSecret } from "./authSecret.js";

/**
 * Only issues decide about ok; warnings leave it true.
 */
export type SecurityFindings = {
  ok: boolean;
  issues: string[];
  warnings: string[];
  meta: { isProduction: boolean; isDesktopRuntime: boolean; isDesktopPreProvision: boolean };
};

/**
 * Follows from what sanitizeEnv returns, so a setting added there is known to the checks at once.
 */
type Settings = ReturnType<typeof sanitizeEnv>;
/**
 * One object goes through all checks, which add to its two lists. The raw environment comes along
 * for settings that sanitizeEnv does not carry.
 */
type Check = { settings: Settings; environment: NodeJS.ProcessEnv; issues: string[]; warnings: string[] };

/**
 * Each check adds its findings and none stops the others, so one run reports them all. Their order
 * here is the order of the messages, which the tests compare.
 */
export function validateRuntimeSecurityConfig(environment: NodeJS.ProcessEnv = process.env): SecurityFindings {
  const settings = sanitizeEnv(environment);
  const check: Check = { settings, environment, issues: [], warnings: [] };
  const production = isProduction(environment);
  const desktop = isDesktopRuntime(environment);
  // A desktop counts as unprovisioned until it has a database address and KELO_SCHEMA_READY is
  // "1". With the address alone it still does, so a missing AUTH_SECRET is then only a warning.
  const isDesktopPreProvision = desktop && (!settings.DATABASE_URL || settings.KELO_SCHEMA_READY !== "1");

  if (production && settings.BASE_TENANT_DOMAIN) checkSharedRateLimits(check);
  checkRequiredSettings(check, isDesktopPreProvision);
  // A desktop in production skips these checks but not those of checkProduction below.
  if (production && !desktop) checkServer(check);
  if (production) checkProduction(check);
  // On a production server this looks at DATABASE_URL a second time, so a root account there is
  // reported by both checks.
  if (settings.DATABASE_URL) checkDatabaseAccount(check, production);
  const { issues, warnings } = check;
  const meta = { isProduction: production, isDesktopRuntime: desktop, isDesktopPreProvision };
  return { ok: issues.length === 0, issues, warnings, meta };
}

/** Every setting as text. Secrets stay as they were written, since a blank at their end counts. */
export function sanitizeEnv(environment: NodeJS.ProcessEnv = process.env) {
  // A missing setting becomes "", so the checks only need to ask whether a text is empty.
  const trimmed = (name: string) => (environment[name] ?? "").trim();
  return {
    AUTH_SECRET: environment.AUTH_SECRET ?? "",
    DEVELOPER_PASSWORD: environment.DEVELOPER_PASSWORD ?? "",
    OWNER_PASSWORD: environment.OWNER_PASSWORD ?? "",
    TENANT_PROVISIONER_DB_PASSWORD: environment.TENANT_PROVISIONER_DB_PASSWORD ?? "",
    TENANT_RUNTIME_DB_PASSWORD: environment.TENANT_RUNTIME_DB_PASSWORD ?? "",
    TENANT_PROVISIONER_DB_USER: trimmed("TENANT_PROVISIONER_DB_USER"),
    TENANT_RUNTIME_DB_USER: trimmed("TENANT_RUNTIME_DB_USER"),
    DATABASE_URL: trimmed("DATABASE_URL"),
    CORS_ORIGINS: trimmed("CORS_ORIGINS"),
    SEED_DEFAULT_USERS: trimmed("SEED_DEFAULT_USERS"),
    KELO_SCHEMA_READY: trimmed("KELO_SCHEMA_READY"),
    KELO_PUBLIC_SIGNUP: trimmed("KELO_PUBLIC_SIGNUP"),
    KELO_RATE_LIMIT_DISABLED: trimmed("KELO_RATE_LIMIT_DISABLED"),
    BASE_TENANT_DOMAIN: trimmed("BASE_TENANT_DOMAIN"),
    WEBAUTHN_ORIGINS: trimmed("WEBAUTHN_ORIGINS"),
    WEBAUTHN_RP_ID: trimmed("WEBAUTHN_RP_ID").toLowerCase(),
    SSO_CALLBACK_BASE_URL: trimmed("SSO_CALLBACK_BASE_URL"),
    SSO_FRONTEND_REDIRECT_BASE: trimmed("SSO_FRONTEND_REDIRECT_BASE"),
  };
}

function checkSharedRateLimits({ settings, environment, issues }: Check): void {
  if (settings.KELO_RATE_LIMIT_DISABLED === "1") issues.push("Hosted production rate limiting must remain enabled.");
  const store = parseUrl(environment.KELO_RATE_LIMIT_REDIS_URL ?? "");
  if (!store || !/^rediss?:$/.test(store.protocol) || !store.hostname || !store.password) {
    issues.push("Hosted production requires an authenticated KELO_RATE_LIMIT_REDIS_URL shared store.");
  }
}

/**
 * Provisioning excuses only what is missing. A secret that is there but too short is an issue on a
 * desktop too.
 */
function checkRequiredSettings({ settings, issues, warnings }: Check, beforeProvisioning: boolean): void {
  if (!settings.AUTH_SECRET) {
    if (beforeProvisioning) {
      warnings.push("AUTH_SECRET is not set yet; desktop database provisioning must write it before sign-in.");
    } else issues.push("AUTH_SECRET is required.");
  } else if (settings.AUTH_SECRET.length < shortestSecret) {
    issues.push("AUTH_SECRET must be at least 32 characters.");
  }
  if (!settings.DATABASE_URL) {
    if (beforeProvisioning) {
      warnings.push("DATABASE_URL is not set yet; desktop database provisioning must write it before normal use.");
    } else issues.push("DATABASE_URL is required.");
  } else if (!/^mysql:\/\//i.test(settings.DATABASE_URL)) {
    // Just a warning, even in production, so this alone doesn't stop the start.
    warnings.push("DATABASE_URL does not appear to use the mysql:// scheme.");
  }
}

/** A production server that others reach over a network. */
function checkServer(check: Check): void {
  const { settings, environment, issues } = check;
  if (!settings.CORS_ORIGINS) issues.push("CORS_ORIGINS must be set in non-desktop production environments.");
  if (!isHttpsOrigin(environment.KELO_AUDIT_WITNESS_URL ?? "")) {
    issues.push("KELO_AUDIT_WITNESS_URL must be a verified HTTPS origin in production.");
  }
  if ((environment.KELO_AUDIT_WITNESS_TOKEN ?? "").length < shortestSecret) {
    issues.push("KELO_AUDIT_WITNESS_TOKEN must contain at least 32 characters.");
  }
  if (!environment.KELO_AUDIT_WITNESS_PUBLIC_KEY_FILE?.trim()) {
    issues.push("KELO_AUDIT_WITNESS_PUBLIC_KEY_FILE must pin the independent witness signing key.");
  }
  if (environment.KELO_DB_SCHEMA_MODE !== "managed") {
    issues.push("KELO_DB_SCHEMA_MODE must be managed in production; apply migrations using the maintenance identity.");
  }
  // An address that is not set is passed over here; checkRequiredSettings already reports a
  // missing DATABASE_URL.
  for (const name of ["DATABASE_URL", "CONTROL_PLANE_DATABASE_URL"]) checkDatabaseUrl(check, name);
  if (settings.BASE_TENANT_DOMAIN) checkTenantCredentials(check);
  checkSignInOrigins(check);
}

function checkDatabaseUrl({ environment, issues }: Check, name: string): void {
  const text = environment[name];
  if (!text) return;
  const url = parseUrl(text);
  // Null for an address that can't be parsed as well as for a user name with broken percent signs,
  // such as "%zz". An empty name stays "" and goes on to the next checks.
  const account = url && decode(url.username);
  if (!url || account === null) {
    issues.push(`${name} is invalid.`);
    return;
  }
  // The name is decoded first, so "ro%6ft" is recognised as root.
  if (account.toLowerCase() === "root" || !url.password) {
    issues.push(`${name} requires a non-root database identity with a password.`);
  }
  // Either source of a CA is enough: the file named in the environment or sslcert in the address
  // itself.
  if (!environment.KELO_DB_TLS_CA_FILE?.trim() && !url.searchParams.get("sslcert")) {
    issues.push(`${name} requires a trusted database CA certificate in production.`);
  }
  if (url.searchParams.get("sslaccept") === "accept_invalid_certs") {
    issues.push(`${name} must verify the database certificate.`);
  }
}

/** The hosted service keeps each company's database apart, with an account that reaches no other. */
function checkTenantCredentials({ settings, environment, issues }: Check): void {
  if (environment.KELO_TENANT_CREDENTIAL_MODE !== "isolated") {
    issues.push("Hosted production requires isolated tenant database credentials.");
  }
  for (const name of ["TENANT_RUNTIME_DB_KEY", "KELO_TENANT_PROVISIONER_TOKEN"]) {
    if ((environment[name] ?? "").length < shortestSecret) issues.push(`${name} must contain at least 32 characters.`);
  }
  if (!isHttpsOrigin(environment.KELO_TENANT_PROVISIONER_URL ?? "")) {
    issues.push("KELO_TENANT_PROVISIONER_URL must be the verified HTTPS maintenance origin.");
  }
  // A single one of the four is too much here, whereas checkProduction asks for all four when
  // sign-up runs without isolated credentials.
  if (tenantDatabaseCredentials(settings).some(Boolean)) {
    issues.push("Privileged or shared tenant database credentials must not enter the hosted API environment.");
  }
}

function checkSignInOrigins({ settings, issues }: Check): void {
  const domain = settings.WEBAUTHN_RP_ID;
  // At least one dot is needed, so "localhost" fails. Capitals don't matter, since sanitizeEnv has
  // already made the text small.
  if (!/^[a-z0-9-]+(\.[a-z0-9-]+)+$/.test(domain)) issues.push("WEBAUTHN_RP_ID must be a bare production domain.");
  // Empty pieces are dropped, so a trailing comma does not count as a bad origin.
  const origins = settings.WEBAUTHN_ORIGINS.split(",")
    .map((origin) => origin.trim())
    .filter(Boolean);
  if (origins.length === 0) issues.push("WEBAUTHN_ORIGINS must list approved HTTPS origins in production.");
  // The dot put before both names makes the comparison go by whole steps: ".books.example.com" and
  // ".example.com" end in ".example.com", ".notexample.com" does not.
  for (const origin of origins) {
    const url = parseUrl(origin);
    // The usual port is left out when a URL is read.
    const isApproved = url && isHttpsOrigin(origin) && !url.port && `.${url.hostname}`.endsWith(`.${domain}`);
    if (!isApproved) issues.push(`Invalid production WebAuthn origin: ${origin}`);
  }
  for (const name of ["SSO_CALLBACK_BASE_URL", "SSO_FRONTEND_REDIRECT_BASE"] as const) {
    // A parsed origin never ends in a slash, so slashes at the end are taken off before the two
    // are compared.
    const value = settings[name].replace(/\/+$/, "");
    // The text must equal its own origin letter by letter. That refuses what parsing would tidy
    // up, such as capitals in the host or a written-out port 443.
    if (!isHttpsOrigin(value) || parseUrl(value)?.origin !== value) {
      issues.push(`${name} must be an explicit HTTPS origin in production.`);
    }
  }
}

function checkProduction({ settings, environment, issues }: Check): void {
  if (settings.SEED_DEFAULT_USERS === "1") issues.push("SEED_DEFAULT_USERS must be disabled in production.");
  if (settings.DEVELOPER_PASSWORD) issues.push("DEVELOPER_PASSWORD must not be set in production.");
  if (settings.OWNER_PASSWORD) issues.push("OWNER_PASSWORD must not be set in production.");
  // Everything below concerns public sign-up alone.
  if (settings.KELO_PUBLIC_SIGNUP !== "1") return;
  if (!settings.BASE_TENANT_DOMAIN || settings.BASE_TENANT_DOMAIN.includes("://")) {
    issues.push("BASE_TENANT_DOMAIN must be a bare domain when public signup is enabled.");
  }
  const isIsolated = environment.KELO_TENANT_CREDENTIAL_MODE === "isolated";
  // Without isolated credentials, creating a company's database needs both accounts, each with
  // name and password, so one gap among the four is an issue.
  if (!isIsolated && !tenantDatabaseCredentials(settings).every(Boolean)) {
    issues.push("Tenant provisioner and runtime database credentials are required when public signup is enabled.");
  }
  // Both are called only to see whether they throw. If the key fails, the second is not reached,
  // so one start reports one e-mail problem at most.
  try {
    encryptionKey(environment);
    assertPlatformReady(environment);
  } catch (error) {
    // The code comes first, as in EMAIL_DOMAIN_NOT_VERIFIED; the message serves only errors that
    // have none.
    const reason = field(error, "code") || errorMessage(error) || "configuration error";
    issues.push(`Public signup email is not ready: ${reason}`);
  }
}

/**
 * Runs wherever a database address is set. The same finding is an issue in production and a
 * warning elsewhere, so a developer may work as root without a password.
 */
function checkDatabaseAccount({ settings, issues, warnings }: Check, production: boolean): void {
  const url = parseUrl(settings.DATABASE_URL);
  const account = url && decode(url.username);
  const password = url && decode(url.password);
  // Compared with null and not just tested for emptiness, because an empty password must reach the
  // check below.
  if (account === null || password === null) {
    warnings.push("DATABASE_URL could not be parsed for additional security checks.");
    return;
  }
  if (account.trim().toLowerCase() === "root") {
    if (production) issues.push("DATABASE_URL must not use the MySQL root account in production.");
    else {
      warnings.push("DATABASE_URL is using the MySQL root account. Prefer a dedicated least-privilege app user.");
    }
  }
  if (!password) {
    if (production) issues.push("DATABASE_URL must not use a blank database password in production.");
    else warnings.push("DATABASE_URL is using a blank database password.");
  }
}

/**
 * The callers ask only whether some or all are filled, so the order carries no meaning.
 */
function tenantDatabaseCredentials(settings: Settings): string[] {
  return [
    settings.TENANT_PROVISIONER_DB_USER,
    settings.TENANT_PROVISIONER_DB_PASSWORD,
    settings.TENANT_RUNTIME_DB_USER,
    settings.TENANT_RUNTIME_DB_PASSWORD,
  ];
}

/** Scheme, host and perhaps a port: nothing that could smuggle in an account or lead to one page of a host. */
function isHttpsOrigin(text: string): boolean {
  // The path reads "/" whether or not the text ends in a slash, so both spellings pass. A text
  // that can't be parsed has no protocol and gives false.
  const url = parseUrl(text);
  return (
    url?.protocol === "https:" && !url.username && !url.password && url.pathname === "/" && !url.search && !url.hash
  );
}

function parseUrl(text: string): URL | null {
  // Asking first spares the callers an exception; null stands for every text that is no URL, the
  // empty one included.
  return URL.canParse(text) ? new URL(text) : null;
}

/**
 * decodeURIComponent throws on a broken sequence. Null keeps that case apart from "", which means
 * that the part was left blank.
 */
function decode(text: string): string | null {
  try {
    return decodeURIComponent(text);
  } catch {
    return null;
  }
}
