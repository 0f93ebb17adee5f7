// What currencies trade at, for looking at only: asked of a public service once an hour at most, whoever reads them.
import { hourMilliseconds } from "../../../../lib/durations.js";
import { recordOf } from "../../../../lib/isRecord.js";
import { errorMessage } from "../../errors.js";
import { logger } from "../../logging.js";

/**
 * Reads dollar quotes and keeps the last good answer in the closure of each reader. For an hour
 * after a good refresh, reads are served from that snapshot; after that one request goes out,
 * shared by the reads that arrive meanwhile. A failed refresh leaves the snapshot in place, marks
 * it stale and holds off further requests for an hour. With no snapshot to show, the read throws
 * instead.
 */
export type MarketRates = {
  /** Units of each currency for one US dollar. */
  rates: Record<string, number>;
  /**
   * In milliseconds and by the service's clock, whereas `refreshedAt` is by ours.
   */
  updatedAt: number;
  nextUpdateAt: number;
  refreshedAt: number;
  provider: string;
  stale: boolean;
  error: string | null;
};

type Snapshot = Omit<MarketRates, "stale" | "error">;

const url = "https://open.er-api.com/v6/latest/USD";
const staleAfter = 48 * hourMilliseconds;
const clockTolerance = 300_000;
const unavailable = "Market rates temporarily unavailable";

export function createMarketRateReader({
  fetch: request = fetch,
  now = Date.now,
  timeoutMs = 10_000,
}: {
  fetch?: (url: string, options: { signal: AbortSignal }) => Promise<Response>;
  now?: () => number;
  timeoutMs?: number;
} = {}): () => Promise<MarketRates> {
  let snapshot: Snapshot | null = null;
  let freshUntil = 0;
  let quietUntil = 0;
  let failure: string | null = null;
  let refreshing: Promise<MarketRates> | null = null;

  return async () => {
    if (snapshot && now() < freshUntil) return copyOf(snapshot);
    if (now() < quietUntil) return lastKnown();
    // Cleared on failure too, or later reads would keep getting the same settled promise.
    refreshing ??= refresh().finally(() => {
      refreshing = null;
    });
    return refreshing;
  };

  async function refresh(): Promise<MarketRates> {
    const startedAt = now();
    try {
      const response = await request(url, { signal: AbortSignal.timeout(timeoutMs) });
      if (!response.ok) throw new Error("Market rate provider unavailable");
      // An invalid document throws before the assignment, so the previous snapshot survives.
      snapshot = { ...readDocument(await response.json(), startedAt), refreshedAt: now() };
      failure = null;
      freshUntil = startedAt + hourMilliseconds;
      return copyOf(snapshot);
    } catch (error) {
      logger.warn("Market rates could not be refreshed", { message: errorMessage(error) });
      failure = "Market refresh failed. Last available quotes are shown.";
      quietUntil = startedAt + hourMilliseconds;
      return lastKnown();
    }
  }

  function lastKnown(): MarketRates {
    if (!snapshot) throw new Error(unavailable);
    return copyOf(snapshot);
  }

  function copyOf(known: Snapshot): MarketRates {
    // Quotes can be old within the fresh hour too, once the service's own next update is due.
    const isOld = now() >= known.nextUpdateAt || now() - known.updatedAt > staleAfter;
    // The rates are copied so that a caller who changes them does not alter the snapshot.
    return { ...known, rates: { ...known.rates }, stale: failure !== null || isOld, error: failure };
  }
}

export const readMarketRates = createMarketRateReader();

function readDocument(document: unknown, readAt: number): Omit<Snapshot, "refreshedAt"> {
  const answer = recordOf(document);
  const updatedAt = Number(answer.time_last_update_unix) * 1000;
  const nextUpdateAt = Number(answer.time_next_update_unix) * 1000;
  const quotes = recordOf(answer.rates);
  // A missing time becomes NaN, which fails every comparison, so the document is refused.
  const isValid =
    answer.result === "success" &&
    answer.base_code === "USD" &&
    quotes.USD === 1 &&
    updatedAt > 0 &&
    updatedAt <= readAt + clockTolerance &&
    nextUpdateAt > updatedAt;
  if (!isValid) throw new Error("Market rate response is invalid");
  // A bad quote is left out by itself; the others stay usable.
  const usable = Object.entries(quotes).filter(
    (quote): quote is [string, number] =>
      /^[A-Z]{3}$/.test(quote[0]) && Number.isFinite(quote[1]) && Number(quote[1]) > 0,
  );
  return { rates: Object.fromEntries(usable), updatedAt, nextUpdateAt, provider: "ExchangeRate-API" };
}
