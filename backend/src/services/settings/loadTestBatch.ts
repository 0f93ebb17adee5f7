// Balanced journals in any number, to see how the program does with a large ledger. The same seed always gives the same ones.
import { round } from "../../../../lib/money.js";

export type JournalSpecification = {
  postingDate: Date;
  description: string;
  lines: { accountId: number; debit: number; credit: number }[];
};

type Batch = { count: number; accountIds: readonly number[]; asOf?: Date; spreadDays?: number; seed?: number };

export function buildLoadTestBatch(batch: Batch): JournalSpecification[] {
  const { count, asOf = new Date(), spreadDays = 365, seed = 1 } = batch;
  const accountIds = batch.accountIds.filter(Number.isFinite);
  if (accountIds.length < 2) throw new Error("buildLoadTestBatch needs at least 2 account ids");
  const draw = randomSource(seed);
  const pick = () => accountIds[Math.floor(draw() * accountIds.length)] ?? 0;
  return Array.from({ length: Math.max(0, Math.trunc(count)) }, (_, index) => {
    const amount = round(1 + draw() * 9999);
    const debited = pick();
    const drawn = pick();
    const next = accountIds[(accountIds.indexOf(debited) + 1) % accountIds.length] ?? 0;
    const postingDate = daysBefore(asOf, Math.floor(draw() * spreadDays));
    return {
      postingDate,
      description: `Load-test entry ${index + 1}`,
      lines: [
        { accountId: debited, debit: amount, credit: 0 },
        { accountId: drawn === debited ? next : drawn, debit: 0, credit: amount },
      ],
    };
  });
}

export function daysBefore(instant: Date, days: number): Date {
  const earlier = new Date(instant);
  earlier.setDate(earlier.getDate() - days);
  return earlier;
}

/** A linear congruential generator: poor as a secret, but the same everywhere. Numbers from 0 up to, but not, 1. */
function randomSource(seed: number): () => number {
  let state = seed >>> 0 || 1;
  return () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
}
