// Texts from which keys are derived. They can never change: every secret stored under them would become unreadable.

export const orgSecretLabel = "kelo:org-secret:v1";
export const mfaSecretLabel = "kelo:mfa-secret:v2";
/** The external witness knows each chain of events by a mark made with it: another text would begin every chain anew. */
export const auditScopeLabel = "kelo:audit-scope:v1:";
/** An approval that is open while it changes could no longer be used. */
export const approvalPayloadLabel = "kelo:approval-payload:v2";
/** What is encrypted in single columns: the first for values without a context, the second for those bound to their field. */
export const fieldEnvelopeSalt = "kelo:field-encryption:v1";
export const fieldContextLabel = "kelo:field-context:v2";
