// Reads what an administrator sends to change the security policy. One refused field refuses the whole change.
import { isRecord } from "../../../../lib/isRecord.js";
import { badRequest } from "../../errors.js";
import { validateAllowedIpRanges } from "./approvedNetworks.js";
import { encryptOrgSecret, longestSecretBytes } from "./orgSecretCiphertext.js";
import { validatePasswordPolicyPatch } from "./passwordRules.js";
import type { SecurityPolicyPatch, TrustedDevicePolicy } from "./securityPolicy.js";

type Body = Record<string, unknown>;

/** Fields of another type than they should be are passed over; what a person could mean, and is out of bounds, is refused. */
export function securityPolicyPatchFrom(body: Body, clientAddress: unknown): SecurityPolicyPatch {
  // Fields that were not sent are left out rather than set to undefined, because
  // mergeSecurityPolicy spreads this object over the current policy. The `in` tests hand even a
  // null passwordPolicy or allowedIpRanges to its validator, whereas a trustedDevicePolicy that is
  // no record is skipped.
  const patch: SecurityPolicyPatch = {
    ...booleans(body, ["requireMfa", "ipChangeReauth"]),
    ...wholeNumbers(body, ["maxConcurrentSessions", "sessionIdleMinutes"]),
    ...(Number.isInteger(body.sessionLifetimeHours) ? { sessionLifetimeHours: Number(body.sessionLifetimeHours) } : {}),
    ...(isRecord(body.trustedDevicePolicy) ? { trustedDevicePolicy: trustedDevices(body.trustedDevicePolicy) } : {}),
    ...("passwordPolicy" in body ? { passwordPolicy: validatePasswordPolicyPatch(body.passwordPolicy) } : {}),
    ...("allowedIpRanges" in body
      ? { allowedIpRanges: validateAllowedIpRanges(body.allowedIpRanges, clientAddress) }
      : {}),
    ...booleans(body, ["exportRequiresStepUp", "maskSensitiveFields", "separationOfDutiesWarnings"]),
  };
  const sso = isRecord(body.sso) ? singleSignOn(body.sso) : {};
  // An `sso` in which nothing was usable adds no key to the patch.
  return Object.keys(sso).length > 0 ? { ...patch, sso } : patch;
}

/**
 * Stricter than the top-level switches: a key that is present with the wrong type is refused, not
 * passed over.
 */
function trustedDevices(given: Body): Partial<TrustedDevicePolicy> {
  const { enabled, lifetimeDays } = given;
  const refuse = (text: string) => badRequest(text, { code: "TRUSTED_DEVICE_POLICY_INVALID" });
  if ("enabled" in given && typeof enabled !== "boolean")
    throw refuse("Trusted-device policy enabled must be a boolean.");
  // The same 1 to 90 that normalizeSecurityPolicy applies. Without this check 91 would not fail
  // but quietly turn into the default of 30 when merged.
  if (
    "lifetimeDays" in given &&
    !(Number.isInteger(lifetimeDays) && Number(lifetimeDays) >= 1 && Number(lifetimeDays) <= 90)
  ) {
    throw refuse("Trusted-device lifetime must be an integer from 1 to 90 days.");
  }
  // After the checks above, these tests merely tell a sent field from an absent one; an absent one
  // keeps its current value in the merge.
  return {
    ...(typeof enabled === "boolean" ? { enabled } : {}),
    ...(typeof lifetimeDays === "number" ? { lifetimeDays } : {}),
  };
}

/** An empty secret means that the stored one stays. */
function singleSignOn(given: Body): NonNullable<SecurityPolicyPatch["sso"]> {
  const { protocol, clientSecret, saml } = given;
  // Measured in UTF-8 bytes, not characters, so "é" counts as two. The refusal comes before
  // anything is encrypted.
  if (typeof clientSecret === "string" && Buffer.byteLength(clientSecret) > longestSecretBytes) {
    throw badRequest("The client secret is too long.", { code: "SSO_SECRET_INVALID" });
  }
  const samlPatch = isRecord(saml) ? texts(saml, ["entryPoint", "idpIssuer", "idpCert"]) : {};
  // The plain secret leaves this function only as ciphertext, and a clientSecretCiphertext in the
  // request is ignored because no list names it. A null clientSecret is no text, so it too leaves
  // the stored secret in place.
  return {
    ...(protocol === "oidc" || protocol === "saml" ? { protocol } : {}),
    ...booleans(given, ["enabled", "enforced"]),
    ...texts(given, ["issuer", "clientId", "hostedDomain"]),
    ...(typeof clientSecret === "string" && clientSecret
      ? { clientSecretCiphertext: encryptOrgSecret(clientSecret) }
      : {}),
    ...(Object.keys(samlPatch).length > 0 ? { saml: samlPatch } : {}),
  };
}

function booleans<Name extends string>(given: Body, names: readonly Name[]) {
  return pick(given, names, (value) => typeof value === "boolean");
}

/**
 * Null passes, since it stands for "no limit"; a number sent as text is dropped.
 */
function wholeNumbers<Name extends string>(given: Body, names: readonly Name[]) {
  // The type predicate is written out because Number.isInteger does not narrow an unknown value,
  // and pick needs a predicate.
  return pick(given, names, (value): value is number | null => value === null || Number.isInteger(value));
}

/**
 * Null passes so that a field can be cleared; blank text ends as null too once the policy is
 * normalized.
 */
function texts<Name extends string>(given: Body, names: readonly Name[]) {
  return pick(given, names, (value) => value === null || typeof value === "string");
}

function pick<Name extends string, Value>(
  given: Body,
  names: readonly Name[],
  isWanted: (value: unknown) => value is Value,
): Partial<Record<Name, Value>> {
  const picked: Partial<Record<Name, Value>> = {};
  for (const name of names) {
    const value = given[name];
    // A name that was not sent reads as undefined, which all three tests above reject. A new test
    // must reject it as well, or absent fields would enter the patch and reset settings.
    if (isWanted(value)) picked[name] = value;
  }
  return picked;
}
