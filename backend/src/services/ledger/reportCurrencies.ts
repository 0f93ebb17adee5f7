// The currencies that a report of a company is drawn up in, and how precise it is in each.
import { decimalsFor } from "../../../../lib/money.js";
import type { AnyClient } from "../../database.js";
import { unprocessable } from "../../errors.js";

export type ReportCurrency = { id: number; code: string; name: string; symbol: string | null; precision: number };

export type ReportCurrencies = {
  organizationId: number;
  policySettings: unknown;
  base: ReportCurrency;
  /** What amounts are shown in unless a person chooses another: the currency of sales, else the base currency. */
  standard: ReportCurrency;
  /** All of the organisation's. */
  all: ReportCurrency[];
};

export async function readReportCurrencies(client: AnyClient, legalEntityId: number): Promise<ReportCurrencies> {
  const company = await client.legalEntity.findUnique({
    where: { id: legalEntityId },
    select: { organizationId: true, baseCurrencyId: true, defaultSalesCurrencyId: true, policySettings: true },
  });
  const { organizationId, policySettings } = company ?? {};
  const stored = organizationId
    ? await client.currency.findMany({
        where: { organizationId },
        select: { id: true, code: true, name: true, symbol: true, precision: true },
        orderBy: { id: "asc" },
      })
    : [];
  const all = stored.map((currency) => ({
    ...currency,
    code: currency.code.trim().toUpperCase(),
    precision: currency.precision ?? decimalsFor(currency.code),
  }));
  const base = all.find(({ id }) => id === company?.baseCurrencyId);
  if (!organizationId || !base) throw unprocessable("Legal entity currency setup is incomplete");
  const standard = all.find(({ id }) => id === company?.defaultSalesCurrencyId) ?? base;
  return { organizationId, policySettings, base, standard, all };
}
