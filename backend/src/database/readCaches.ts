// Keeps what every posting asks for again and again: companies, currencies and rates, for seconds and for one database alone.

const seconds = 1000;
const cachedReads: Readonly<Record<string, { operations: readonly string[]; lifeMilliseconds: number }>> = {
  ExchangeRate: { operations: ["findFirst"], lifeMilliseconds: 5 * seconds },
  LegalEntity: { operations: ["findUnique"], lifeMilliseconds: 10 * seconds },
  Currency: { operations: ["findFirst", "findUnique"], lifeMilliseconds: 10 * seconds },
};

/** Whoever changes one of these may change what any of the caches holds. */
const changing = new Set(["Organization", "LegalEntity", "Currency", "ExchangeRate"]);

export function createReadCaches() {
  const entries = new Map<string, { readAt: number; result: Promise<unknown> }>();

  return {
    clear: () => entries.clear(),
    holds: (model: string, operation: string) => cachedReads[model]?.operations.includes(operation) === true,
    isChangedBy: (model: string) => changing.has(model),
    /** One read for all who ask the same within its life; a failed one is forgotten. */
    read(model: string, args: unknown, read: () => Promise<unknown>): Promise<unknown> {
      const key = `${model} ${JSON.stringify(args)}`;
      const known = entries.get(key);
      if (known && Date.now() - known.readAt < (cachedReads[model]?.lifeMilliseconds ?? 0)) return known.result;
      const entry = { readAt: Date.now(), result: read() };
      entries.set(key, entry);
      entry.result.catch(() => {
        if (entries.get(key) === entry) entries.delete(key);
      });
      return entry.result;
    },
  };
}
