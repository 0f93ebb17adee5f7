// The organisation's security policy as one whole document. Whatever is stored or sent, every reader gets all of its
// fields, each within its bounds.
import { recordOf } from "../../../../lib/isRecord.js";

/**
 * After normalizing, minLength lies from 12 to 72, requiredCharacterClasses is 3 or 4, and
 * expiryDays runs from 0 to 3650 with 0 as its default.
 */
export type PasswordPolicy = { minLength: number; requiredCharacterClasses: number; expiryDays: number };
export type TrustedDevicePolicy = { enabled: boolean; lifetimeDays: number };
export type SsoPolicy = {
  protocol: "oidc" | "saml";
  enabled: boolean;
  issuer: string | null;
  clientId: string | null;
  /**
   * Kept exactly as stored, without trimming. A change fills it with the result of
   * encryptOrgSecret, so the plain secret has no field here.
   */
  clientSecretCiphertext: string | null;
  hostedDomain: string | null;
  /** Kept and answered; sign-in does not act on it. */
  enforced: boolean;
  saml: { entryPoint: string | null; idpIssuer: string | null; idpCert: string | null };
};

export type SecurityPolicy = {
  requireMfa: boolean;
  ipChangeReauth: boolean;
  /**
   * Null means no limit. A stored 0 fails the range test and becomes null as well.
   */
  maxConcurrentSessions: number | null;
  sessionLifetimeHours: number;
  sessionIdleMinutes: number | null;
  trustedDevicePolicy: TrustedDevicePolicy;
  passwordPolicy: PasswordPolicy;
  allowedIpRanges: string[];
  exportRequiresStepUp: boolean;
  maskSensitiveFields: boolean;
  separationOfDutiesWarnings: boolean;
  sso: SsoPolicy;
  scimTokenHash: string | null;
};

/** A change names only what it changes; `null` stands where "no limit" or "none" is meant. */
export type SecurityPolicyPatch = Omit<
  Partial<SecurityPolicy>,
  "sso" | "passwordPolicy" | "trustedDevicePolicy" | "allowedIpRanges"
> & {
  /**
   * Partial at both levels, so one SAML field can change while its neighbours and the rest of
   * `sso` stay.
   */
  sso?: Partial<Omit<SsoPolicy, "saml">> & { saml?: Partial<SsoPolicy["saml"]> };
  passwordPolicy?: Partial<PasswordPolicy>;
  trustedDevicePolicy?: Partial<TrustedDevicePolicy>;
  allowedIpRanges?: string[];
};

/**
 * Builds a fresh document field by field: unknown keys fall away, and a value of the wrong type
 * gives a default instead of an error.
 */
export function normalizeSecurityPolicy(stored: unknown): SecurityPolicy {
  const policy = recordOf(stored);
  const trust = recordOf(policy.trustedDevicePolicy);
  const password = recordOf(policy.passwordPolicy);
  // Missing switches do not all fall the same way: requireMfa and ipChangeReauth are off when
  // absent, while the three compared with `!== false` stay on unless false itself is stored. For
  // minLength, 8 gives 12 and 100 is cut to 72; for requiredCharacterClasses, 2 is raised to 3 and
  // 5 falls back to 3.
  return {
    requireMfa: Boolean(policy.requireMfa),
    ipChangeReauth: Boolean(policy.ipChangeReauth),
    maxConcurrentSessions: wholeNumber(policy.maxConcurrentSessions, 1, Number.MAX_SAFE_INTEGER, null),
    sessionLifetimeHours: wholeNumber(policy.sessionLifetimeHours, 1, 720, 8),
    sessionIdleMinutes: wholeNumber(policy.sessionIdleMinutes, 1, 1440, null),
    trustedDevicePolicy: {
      enabled: trust.enabled === true,
      lifetimeDays: wholeNumber(trust.lifetimeDays, 1, 90, 30),
    },
    passwordPolicy: {
      minLength: Math.min(wholeNumber(password.minLength, 12, Number.MAX_SAFE_INTEGER, 12), 72),
      requiredCharacterClasses: Math.max(wholeNumber(password.requiredCharacterClasses, 1, 4, 3), 3),
      expiryDays: wholeNumber(password.expiryDays, 0, 3650, 0),
    },
    allowedIpRanges: networkEntries(policy.allowedIpRanges).slice(0, 100),
    exportRequiresStepUp: policy.exportRequiresStepUp !== false,
    maskSensitiveFields: policy.maskSensitiveFields !== false,
    separationOfDutiesWarnings: policy.separationOfDutiesWarnings !== false,
    sso: normalizeSso(recordOf(policy.sso)),
    scimTokenHash: storedText(policy.scimTokenHash) || null,
  };
}

/**
 * Runs while the module loads, which works because the helpers below are hoisted function
 * declarations; as `const` arrows they would not be ready yet.
 */
export const DEFAULT_SETTINGS: SecurityPolicy = normalizeSecurityPolicy(null);

/** Lays the change over the present policy. A value out of bounds gives the field's default, not its earlier value. */
export function mergeSecurityPolicy(current: SecurityPolicy, patch: SecurityPolicyPatch): SecurityPolicy {
  // A top-level key present with the value undefined still overwrites the current one and ends as
  // the default, so a patch must leave out what it does not change.
  const merged = { ...current, ...patch };
  const sso = recordOf(patch.sso);
  // The nested groups must come after `...merged`, which holds the patch's partial groups. With
  // expiryDays at 90, a patch of minLength 16 alone keeps the 90; without these lines it would
  // drop to 0. allowedIpRanges has no such line, so a new list replaces the old one whole.
  return normalizeSecurityPolicy({
    ...merged,
    sso: { ...current.sso, ...sso, saml: { ...current.sso.saml, ...recordOf(sso.saml) } },
    passwordPolicy: { ...current.passwordPolicy, ...recordOf(patch.passwordPolicy) },
    trustedDevicePolicy: { ...current.trustedDevicePolicy, ...recordOf(patch.trustedDevicePolicy) },
  });
}

function normalizeSso(sso: Record<string, unknown>): SsoPolicy {
  const saml = recordOf(sso.saml);
  return {
    protocol: sso.protocol === "saml" ? "saml" : "oidc",
    enabled: Boolean(sso.enabled),
    issuer: trimmedText(sso.issuer),
    clientId: trimmedText(sso.clientId),
    clientSecretCiphertext: storedText(sso.clientSecretCiphertext),
    hostedDomain: domainName(sso.hostedDomain),
    enforced: Boolean(sso.enforced),
    saml: {
      entryPoint: trimmedText(saml.entryPoint),
      idpIssuer: trimmedText(saml.idpIssuer),
      idpCert: trimmedText(saml.idpCert),
    },
  };
}

/**
 * Lower-cases, drops one trailing dot, then asks for at least two labels of 1 to 63 characters:
 * "Example.COM." gives "example.com", while "localhost" gives null.
 */
function domainName(value: unknown): string | null {
  const domain = (trimmedText(value) ?? "").toLowerCase().replace(/\.$/, "");
  const isDomain = /^(?=.{1,253}$)[a-z0-9]([a-z0-9-]{0,61}[a-z0-9])?(\.[a-z0-9]([a-z0-9-]{0,61}[a-z0-9])?)+$/;
  return isDomain.test(domain) ? domain : null;
}

/**
 * Blank and null entries go before the caller cuts the list to 100, so they use up no places.
 * Order and duplicates stay.
 */
function networkEntries(value: unknown): string[] {
  if (!Array.isArray(value)) return [];
  return value.map((entry: unknown) => String(entry ?? "").trim()).filter(Boolean);
}

function trimmedText(value: unknown): string | null {
  return storedText(value)?.trim() || null;
}

function storedText(value: unknown): string | null {
  return typeof value === "string" ? value : null;
}

/**
 * Both bounds are inclusive, and nothing is converted or clamped: for sessionLifetimeHours, 720
 * stays, while 721 and the text "24" both give 8.
 */
function wholeNumber<Fallback>(value: unknown, least: number, most: number, fallback: Fallback): number | Fallback {
  return typeof value === "number" && Number.isInteger(value) && value >= least && value <= most ? value : fallback;
}
