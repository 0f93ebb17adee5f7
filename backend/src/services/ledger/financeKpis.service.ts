// What stands in stock, what is owed to the company and by it, and what is left to work with: read from the control accounts.
import { round, sumExact } from "../../../../lib/money.js";
import { database } from "../../database.js";
import { unprocessable } from "../../errors.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { resolveGlAccounts } from "./glDefaults.service.js";
import { reportCurrencyRows } from "./reportCurrencyRows.js";
import { getTrialBalance, type TrialBalance } from "./trialBalance.service.js";

/** A page that shows more figures hands over its trial balance, even while it is still being drawn up. */
export async function getFinanceKpis(
  options: { legalEntityId?: number | null; trialBalance?: TrialBalance | Promise<TrialBalance> } = {},
) {
  const legalEntityId = options.legalEntityId ?? (await getDefaultLegalEntityId());
  const [accounts, products, trialBalance] = await Promise.all([
    resolveGlAccounts(database, legalEntityId, ["accountsReceivable", "accountsPayable", "inventory"]),
    database.product.count({ where: { legalEntityId } }),
    options.trialBalance ?? getTrialBalance({ legalEntityId }),
  ]);
  const rows = reportCurrencyRows(trialBalance);
  const { accountsReceivable, accountsPayable, inventory } = accounts;
  if (!inventory) {
    throw unprocessable("Configure an active inventory control account before displaying finance totals.", {
      code: "INVENTORY_ACCOUNT_REQUIRED",
    });
  }
  const balanceOf = (account: { id: number } | undefined) =>
    sumExact(rows.filter(({ accountId }) => accountId === account?.id).map(({ balance }) => balance));
  const inventoryValue = balanceOf(inventory);
  // Credit with customers and advances to vendors are no outstanding amounts.
  const arOutstanding = Math.max(0, balanceOf(accountsReceivable));
  const apOutstanding = Math.max(0, -balanceOf(accountsPayable));
  return {
    inventoryValue,
    arOutstanding,
    apOutstanding,
    netWorkingCapital: round(sumExact([inventoryValue, arOutstanding, -apOutstanding])),
    currencyCode: trialBalance.totalsInDefault.currencyCode,
    skippedFxLines: trialBalance.totalsInDefault.skippedLineCount,
    counts: { products },
  };
}
