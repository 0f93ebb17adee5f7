// The currencies that companies most often keep their books in. Others can be entered by their code.

export type WorldCurrency = { code: string; name: string; symbol: string; precision: number };

/**
 * Both lists must stand above the table: precisionOf reads them while the table is being built, as
 * the module loads.
 */
const withoutDecimals = ["JPY", "KRW"];
const withThreeDecimals = ["KWD", "BHD", "OMR"];

/**
 * The freeze covers the list, not the entries in it. `as const` keeps each row a tuple, so that
 * its three parts can be taken by position. The precision is worked out from the code and not
 * written in the row.
 */
export const WORLD_CURRENCIES: readonly WorldCurrency[] = Object.freeze(
  (
    [
      ["USD", "US Dollar", "$"],
      ["EUR", "Euro", "€"],
      ["GBP", "British Pound", "£"],
      ["JPY", "Japanese Yen", "¥"],
      ["CHF", "Swiss Franc", "Fr"],
      ["CAD", "Canadian Dollar", "CA$"],
      ["AUD", "Australian Dollar", "A$"],
      ["NZD", "New Zealand Dollar", "NZ$"],
      ["AFN", "Afghan Afghani", "؋"],
      ["AED", "UAE Dirham", "د.إ"],
      ["SAR", "Saudi Riyal", "﷼"],
      ["QAR", "Qatari Riyal", "﷼"],
      ["KWD", "Kuwaiti Dinar", "د.ك"],
      ["BHD", "Bahraini Dinar", ".د.ب"],
      ["OMR", "Omani Rial", "﷼"],
      ["TRY", "Turkish Lira", "₺"],
      ["PKR", "Pakistani Rupee", "₨"],
      ["INR", "Indian Rupee", "₹"],
      ["BDT", "Bangladeshi Taka", "৳"],
      ["LKR", "Sri Lankan Rupee", "₨"],
      ["IRR", "Iranian Rial", "﷼"],
      ["RUB", "Russian Ruble", "₽"],
      ["UAH", "Ukrainian Hryvnia", "₴"],
      ["ZAR", "South African Rand", "R"],
      ["NGN", "Nigerian Naira", "₦"],
      ["KES", "Kenyan Shilling", "KSh"],
      ["EGP", "Egyptian Pound", "£"],
      ["MAD", "Moroccan Dirham", "د.م."],
      ["SGD", "Singapore Dollar", "S$"],
      ["HKD", "Hong Kong Dollar", "HK$"],
      ["MYR", "Malaysian Ringgit", "RM"],
      ["IDR", "Indonesian Rupiah", "Rp"],
      ["THB", "Thai Baht", "฿"],
      ["PHP", "Philippine Peso", "₱"],
      ["KRW", "South Korean Won", "₩"],
      ["BRL", "Brazilian Real", "R$"],
      ["MXN", "Mexican Peso", "MX$"],
      ["SEK", "Swedish Krona", "kr"],
      ["NOK", "Norwegian Krone", "kr"],
      ["DKK", "Danish Krone", "kr"],
      ["PLN", "Polish Zloty", "zł"],
    ] as const
  ).map(([code, name, symbol]) => ({ code, name, symbol, precision: precisionOf(code) })),
);

export function worldCurrencyByCode(code: string | null | undefined): WorldCurrency | null {
  // " usd " finds USD. null and undefined become an empty text, which matches no code and so gives
  // null.
  const wanted = (code ?? "").trim().toUpperCase();
  // Hands out the entry of the shared table itself, not a copy, so a change to it would be seen by
  // every other reader.
  return WORLD_CURRENCIES.find((currency) => currency.code === wanted) ?? null;
}

function precisionOf(code: string): number {
  // Two decimals are the rule and the lists hold the exceptions: JPY gives 0, KWD 3 and EUR 2. A
  // new currency with another precision needs its code in one of them.
  if (withoutDecimals.includes(code)) return 0;
  return withThreeDecimals.includes(code) ? 3 : 2;
}
