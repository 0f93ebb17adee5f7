// Accounts that money only passes through: what stays on them is waiting for somebody to clear it.
import { Decimal } from "../../../../lib/decimalArithmetic.js";
import { toMoneyNumber } from "../../../../lib/money.js";
import { type AnyClient, getActiveClient } from "../../database.js";
import { resolveLegalEntityId } from "./book.service.js";
import { getTrialBalance } from "./trialBalance.service.js";

/**
 * Matches anywhere in a name or code, in either case. A dot stands for exactly one character, so
 * "in-transit" and "in transit" fit but "intransit" does not; "intercompany" is listed apart for
 * the same reason.
 */
const passingThrough = /suspense|clearing|unallocated|in.transit|inter.company|intercompany|wash|float/i;

/** Those active accounts with their balances today, the largest first. */
export async function getSuspenseBalances(options: { legalEntityId?: number | null; client?: AnyClient } = {}) {
  const client = options.client ?? getActiveClient();
  const legalEntityId = await resolveLegalEntityId(options.legalEntityId, options.client);
  const accounts = await client.account.findMany({
    where: { legalEntityId, isActive: true },
    select: { id: true, code: true, name: true, type: true },
    orderBy: { code: "asc" },
  });
  const candidates = accounts.filter(({ code, name }) => passingThrough.test(name) || passingThrough.test(code));
  // Nothing to look up, so the trial balance is not computed.
  if (candidates.length === 0) return [];

  const { rowsInDefault } = await getTrialBalance({ legalEntityId, client });
  const balances = new Map(rowsInDefault.map((row) => [row.accountId, row]));
  const rows = candidates.map(({ id, code, name, type }) => {
    // An account that nothing was posted to has no row in the trial balance, and is kept with
    // zeros.
    const { debit, credit } = balances.get(id) ?? { debit: 0, credit: 0 };
    // Debit minus credit whatever the account type, so a liability with credits of 8 shows -8.
    const netBalance = toMoneyNumber(new Decimal(debit).minus(credit));
    return {
      accountId: id,
      accountCode: code,
      accountName: name,
      accountType: type,
      debit,
      credit,
      netBalance,
      hasBalance: Math.abs(netBalance) >= 0.01,
    };
  });
  // The sort is stable, so equal amounts stay in the order of their codes.
  return rows.sort((a, b) => Math.abs(b.netBalance) - Math.abs(a.netBalance));
}
