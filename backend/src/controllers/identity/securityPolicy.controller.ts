// The rules for everybody in the organisation, and help for a member who is locked out.
import type { Request } from "express";
import { badRequest } from "../../errors.js";
import { consumeMfaAdminResetToken, createMfaAdminResetToken } from "../../services/identity/mfaReset.service.js";
import { getSettings, updateSettings } from "../../services/identity/organizationSettings.service.js";
import { listCredentialsForUser } from "../../services/identity/passkeyAssertion.service.js";
import { getDashboard } from "../../services/identity/securityDashboard.service.js";
import type { SecurityPolicy, SecurityPolicyPatch } from "../../services/identity/securityPolicy.js";
import { securityPolicyPatchFrom } from "../../services/identity/securityPolicyPatch.js";
import { clearAllSessionTrust } from "../../services/identity/sessionList.service.js";
import { answer, bodyOf } from "../_http.js";
import { recordSecurityEvent } from "../audited.js";
import { userIdOf } from "./session.controller.js";
import { requireStepUp } from "./stepUp.js";

/**
 * Reads and changes the organization's security policy, and issues and redeems links that reset a
 * member's second factor. Changing the policy and issuing a link need a step-up. Policies pass
 * through withoutSecrets on their way out, and patches through withoutClientSecret on their way to
 * the log.
 */
const badRequestByDefault = { defaultStatus: 400 };

export const getSecurityPolicy = answer("Could not load security policy", async () =>
  withoutSecrets(await getSettings()),
);

export const updateSecurityPolicy = answer(
  "Could not update security policy",
  async (request, response) => {
    if (!(await requireStepUp(request, response, "securityPolicyUpdate"))) return;
    const body = bodyOf(request);
    // Checked before anything is stored, so a refusal leaves the policy as it was.
    if (body.requireMfa === true) await assertHasSecondFactor(request);
    const patch = securityPolicyPatchFrom(body, request.ip);
    const policy = await updateSettings(patch);
    // A missing or empty trustedDevicePolicy counts as no change: {} has zero keys, and people
    // keep their trusted sessions.
    const changesTrust = Object.keys(patch.trustedDevicePolicy ?? {}).length > 0;
    // Runs after the new policy is stored; if updateSettings throws, no trust is cleared.
    const clearedTrustedSessions = changesTrust ? await clearAllSessionTrust() : 0;
    recordSecurityEvent(request, "securityPolicyUpdated", {
      patch: withoutClientSecret(patch),
      clearedTrustedSessions,
    });
    return withoutSecrets(policy);
  },
  badRequestByDefault,
);

export const createUserMfaResetLink = answer(
  "Could not create an MFA reset link",
  async (request, response) => {
    // Without the step-up no link is created, and so none is logged as issued.
    if (!(await requireStepUp(request, response, "mfaAdminResetLinkIssued"))) return;
    const link = await createMfaAdminResetToken(request.params.id, request.authUser);
    recordSecurityEvent(request, "mfaAdminResetLinkIssued", { targetUserId: Number(request.params.id) });
    return link;
  },
  badRequestByDefault,
);

export const consumeUserMfaResetLink = answer(
  "Could not reset MFA with this link",
  async (request) => {
    // No step-up and no user id here: the token alone decides whose second factor is reset, as the
    // person is locked out.
    const { email } = await consumeMfaAdminResetToken(bodyOf(request).token);
    recordSecurityEvent(request, "mfaAdminResetConsumed", { email });
    return { email };
  },
  badRequestByDefault,
);

export const getSecurityDashboard = answer("Could not load the security dashboard", (request) =>
  getDashboard(request.authUser),
);

/** Whoever asks everybody for a second factor must have one: nobody could take it back otherwise. */
async function assertHasSecondFactor(request: Request): Promise<void> {
  // An authenticator app or a single passkey is enough. The passkeys are looked up only when the
  // session's user has no app.
  if (request.authUser?.mfaEnabled || (await listCredentialsForUser(userIdOf(request))).length > 0) return;
  const text = "Set up an authenticator app or passkey on your own account before requiring MFA for the organization.";
  throw badRequest(text, { code: "MFA_POLICY_ADMIN_LOCKOUT" });
}

/** Of secrets, only whether there are any. */
function withoutSecrets({ scimTokenHash, sso, ...policy }: SecurityPolicy) {
  // The ciphertext is taken out of the sso part and comes back as a yes or no, so a settings page
  // can show that a secret is set. The token hash of the outer policy is treated the same way.
  const { clientSecretCiphertext, ...publicSso } = sso;
  return {
    ...policy,
    sso: { ...publicSso, hasClientSecret: Boolean(clientSecretCiphertext) },
    hasScimToken: scimTokenHash !== null,
  };
}

function withoutClientSecret({ sso, ...patch }: SecurityPolicyPatch) {
  // A patch that doesn't touch sso is logged as it is, without an empty sso that would look like a
  // change.
  if (!sso) return patch;
  // The other sso fields stay in the log; a patch that sets nothing but the secret is shown as an
  // empty sso.
  const { clientSecretCiphertext: _secret, ...shown } = sso;
  return { ...patch, sso: shown };
}
