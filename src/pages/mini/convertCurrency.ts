// Converts an amount with whatever rates there are: the pair's own, the one for the other way, or two through a third.

/** Under "USD->AFN": how many units of the second one unit of the first buys. */
export type RateTable = Readonly<Record<string, number>>;

/** Null when no rate leads from one to the other. */
export function convertCurrency(
  amount: number,
  from: string,
  to: string,
  rates: RateTable,
  currencies: readonly { code: string }[],
): number | null {
  const rateOf = (first: string, second: string) => {
    if (first === second) return 1;
    const inverse = rates[`${second}->${first}`];
    return rates[`${first}->${second}`] || (inverse ? 1 / inverse : 0);
  };
  const between = rateOf(from, to) ? from : currencies.find(({ code }) => rateOf(from, code) && rateOf(code, to))?.code;
  return between ? Number((amount * rateOf(from, between) * rateOf(between, to)).toPrecision(14)) : null;
}
