// The organisation's currencies, asked for once and shared by every page.
import { useEffect, useState } from "react";
import { apiFetch } from "./apiRequest.js";

export type CurrencyRecord = { id: number; code: string; name: string; symbol?: string | null; precision?: number };

const changeEvent = "kelo:currencies-changed";

let catalog: CurrencyRecord[] | null = null;
let pending: Promise<CurrencyRecord[]> | null = null;
/**
 * Set when the last request failed: the old list is still handed out, but the next load asks
 * again.
 */
let isStale = false;

/** Never fails: without an answer it gives the last list, and asks again next time. */
export function loadCurrencyCatalog({ force = false }: { force?: boolean } = {}): Promise<CurrencyRecord[]> {
  if (!force && catalog && !isStale) return Promise.resolve(catalog);
  // Callers that arrive during a request share its promise, so many components mounting together
  // cause one request.
  if (!force && pending) return pending;
  const load = requestCatalog().finally(() => {
    // A forced load may have replaced `pending` meanwhile; an older request that ends must not
    // clear the newer one.
    if (pending === load) pending = null;
  });
  pending = load;
  return load;
}

/** After the currencies themselves were changed. */
export function refreshCurrencyCatalog(): Promise<CurrencyRecord[]> {
  // With the old list dropped, a failed refresh gives an empty list, not outdated currencies.
  catalog = null;
  isStale = false;
  return loadCurrencyCatalog({ force: true });
}

export function useCurrencyCatalog(): CurrencyRecord[] {
  const [currencies, setCurrencies] = useState(() => catalog ?? []);
  useEffect(() => {
    let isShown = true;
    // On focus or reconnect this requests only if there is no list yet or the last attempt failed.
    const load = () => void loadCurrencyCatalog().then((list) => isShown && setCurrencies(list));
    const take = () => setCurrencies(catalog ?? []);
    load();
    window.addEventListener(changeEvent, take);
    window.addEventListener("focus", load);
    window.addEventListener("online", load);
    return () => {
      isShown = false;
      window.removeEventListener(changeEvent, take);
      window.removeEventListener("focus", load);
      window.removeEventListener("online", load);
    };
  }, []);
  return currencies;
}

async function requestCatalog(): Promise<CurrencyRecord[]> {
  try {
    const answer = await apiFetch("/settings/currencies");
    if (!answer.ok) throw new Error(`${answer.status}`);
    const list: unknown = await answer.json();
    // Anything but an array counts as an empty list, which is kept like any other and not asked
    // for again.
    catalog = Array.isArray(list) ? list : [];
    isStale = false;
    // Sent after `catalog` is set, because mounted hooks read it from there.
    window.dispatchEvent(new CustomEvent(changeEvent));
  } catch {
    isStale = true;
  }
  return catalog ?? [];
}
