// Texts from which keys are derived. They can never change: every secret stored under them would become unreadable.

export const orgSecretLabel = "kelo:org-secret:v1";
export const mfaSecretLabel = "kelo:mfa-secret:v2";
