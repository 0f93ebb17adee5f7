// Guards against saving the same money twice when an answer got lost on the way.

export type SubmissionAttempt = { key: string; fingerprint: string };

/**
 * The attempt whose `key` goes out as `Idempotency-Key`. Hand the last one back after a failure: the same values keep
 * their key, so the server recognises them, and changed values get a new one. Drop it after a success.
 */
export function keepSubmissionAttempt(
  previous: SubmissionAttempt | null | undefined,
  scope: string,
  payload: unknown,
): SubmissionAttempt {
  const fingerprint = `${scope}\n${JSON.stringify(payload)}`;
  return previous?.fingerprint === fingerprint ? previous : { key: newId(), fingerprint };
}

/** `crypto.randomUUID` is missing on company networks without a certificate; random bytes are not. */
function newId(): string {
  if (typeof crypto.randomUUID === "function") return crypto.randomUUID();
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  bytes[6] = ((bytes[6] ?? 0) & 0x0f) | 0x40;
  bytes[8] = ((bytes[8] ?? 0) & 0x3f) | 0x80;
  const hex = [...bytes].map((byte) => byte.toString(16).padStart(2, "0")).join("");
  return [hex.slice(0, 8), hex.slice(8, 12), hex.slice(12, 16), hex.slice(16, 20), hex.slice(20)].join("-");
}
