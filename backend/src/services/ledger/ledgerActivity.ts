// Whether anything at all is recorded in a company's ledger: from then on its base currency gives every amount its meaning.
import type { AnyClient } from "../../database.js";

/**
 * Journals alone decide where there are any, and are counted as far as the caller needs. Every model that holds documents with amounts belongs in the second count: one left
 * out would let the base currency change under its amounts.
 */
export async function countLedgerActivity(
  client: AnyClient,
  { legalEntityId, organizationId, upTo }: { legalEntityId: number; organizationId: number; upTo?: number },
): Promise<number> {
  const journals = await client.journalEntry.count({ where: { legalEntityId }, take: upTo });
  if (journals > 0) return journals;
  const where = { legalEntityId };
  const counts = await Promise.all([
    client.exchangeRate.count({ where: { organizationId } }),
    client.aRInvoice.count({ where }),
    client.aPBill.count({ where }),
    client.aRReceipt.count({ where }),
    client.aPPayment.count({ where }),
    client.inventoryTxn.count({ where }),
    client.bankDeposit.count({ where }),
    client.bankTransfer.count({ where }),
    client.safeCashExchange.count({ where }),
    client.pettyCashExpense.count({ where }),
    client.cashCount.count({ where }),
    client.expenseReport.count({ where }),
    client.payrollRun.count({ where }),
  ]);
  return counts.reduce((total, count) => total + count, 0);
}
