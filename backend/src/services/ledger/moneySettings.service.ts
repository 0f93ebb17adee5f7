// The currency in which a company keeps its ledger, and the one in which its sales documents start.
import { decimalsFor } from "../../../../lib/money.js";
import { worldCurrencyByCode } from "../../../../lib/worldCurrencies.js";
import { database } from "../../database.js";
import { conflict } from "../../errors.js";
import { isGiven } from "../../requestInput.js";
import { currentCompany, readCurrencyCode, requireCurrency } from "./companyCurrencies.js";
import { lockCompany } from "./companyLock.js";
import { listCurrencies } from "./currency.service.js";
import { assertSupportedCurrencyPrecision } from "./currencyStorage.js";
import { countLedgerActivity } from "./ledgerActivity.js";

export async function getMoneySettings() {
  const company = await currentCompany();
  const [currencies, transactionCount] = await Promise.all([
    listCurrencies(),
    // Every currency picker depends on this answer. Without the count the base currency counts as locked.
    activityOf(database, company).catch(() => null),
  ]);
  return {
    legalEntityId: company.id,
    baseCurrency: company.baseCurrency,
    defaultSalesCurrency: company.defaultSalesCurrency,
    defaultSalesCurrencyId: company.defaultSalesCurrencyId,
    baseCurrencyEditable: transactionCount === 0,
    roroviTransactionCount: transactionCount ?? 0,
    currencies,
  };
}

/** Asked at every look at the company, which must not take longer as its ledger grows: it counts a thousand at most. */
export async function getBaseCurrencyEditability() {
  const transactionCount = await activityOf(database, await currentCompany(), 1000);
  return { editable: transactionCount === 0, transactionCount };
}

export async function setBaseCurrency({ code: given }: { code?: unknown }) {
  const company = await currentCompany();
  const code = readCurrencyCode(given);
  const known = worldCurrencyByCode(code);
  assertSupportedCurrencyPrecision({ code, precision: known?.precision ?? decimalsFor(code) });
  const { organizationId } = company;
  await database.$transaction(async (transaction) => {
    // A first posting at this moment waits, and then counts in the new currency.
    await lockCompany(transaction, company.id);
    const transactionCount = await activityOf(transaction, company);
    if (transactionCount > 0) {
      throw conflict("The functional currency cannot be changed after transactions have been posted.", {
        code: "BASE_CURRENCY_LOCKED",
        details: { transactionCount },
      });
    }
    const currency =
      (await transaction.currency.findFirst({ where: { organizationId, code } })) ??
      (await transaction.currency.create({
        data: { organizationId, ...(known ?? { code, name: code, symbol: null, precision: 2 }) },
      }));
    await transaction.legalEntity.update({ where: { id: company.id }, data: { baseCurrencyId: currency.id } });
  });
  return getMoneySettings();
}

/** Nothing given clears it: sales documents then start in the base currency. */
export async function setDefaultSalesCurrency({ currencyId }: { currencyId?: unknown }) {
  const company = await currentCompany();
  const isCleared = !isGiven(currencyId);
  const currency = isCleared ? null : await requireCurrency(database, company.organizationId, currencyId);
  if (currency) assertSupportedCurrencyPrecision(currency);
  await database.legalEntity.update({
    where: { id: company.id },
    data: { defaultSalesCurrencyId: currency?.id ?? null },
  });
  return getMoneySettings();
}

function activityOf(
  client: Parameters<typeof countLedgerActivity>[0],
  company: { id: number; organizationId: number },
  upTo?: number,
) {
  return countLedgerActivity(client, { legalEntityId: company.id, organizationId: company.organizationId, upTo });
}
