// Answers "may this process be sent requests?" so that a burst of questions is never a burst of database probes.

type Outcome = { ok: boolean };

/** One probe runs at a time. Its outcome holds for `ttlMs`; nobody waits for it longer than `timeoutMs`. */
export function createReadinessProbe(
  probe: () => Promise<Outcome>,
  { ttlMs = 2000, timeoutMs = 3000 }: { ttlMs?: number; timeoutMs?: number } = {},
): () => Promise<Outcome> {
  let known: Outcome | undefined;
  let expiresAt = 0;
  let pending: Promise<Outcome> | undefined;

  const start = async (): Promise<Outcome> => {
    const ok = await probe().then(
      (outcome) => outcome.ok === true,
      () => false,
    );
    known = { ok };
    expiresAt = Date.now() + ttlMs;
    pending = undefined;
    return known;
  };

  return async () => {
    if (known && Date.now() < expiresAt) return known;
    pending ??= start();
    let timer: NodeJS.Timeout | undefined;
    const tooLate = new Promise<Outcome>((resolve) => {
      timer = setTimeout(() => resolve({ ok: false }), timeoutMs);
    });
    return Promise.race([pending, tooLate]).finally(() => clearTimeout(timer));
  };
}
