// The rules that keep a chart of accounts sound: the tree of its accounts, their types and their history.
import { type Account, Prisma } from "../../../../generated/prisma/client.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { type AccountType, accountTypes } from "../../constants/accountTypes.js";
import type { TransactionClient } from "../../database.js";
import { badRequest, conflict, notFound, unprocessable } from "../../errors.js";
import { isGiven, recordIdOrNull, textOf } from "../../requestInput.js";
import { lockCompany } from "./companyLock.js";

export type ChartAccount = Pick<Account, "id" | "parentId" | "code" | "name" | "type"> & { isActive: number };
export type Chart = ReadonlyMap<number, ChartAccount>;
/** Which accounts have posted lines, and which ones automatic postings go to. */
export type TypeHistory = { posted: ReadonlySet<number>; control: ReadonlySet<number> };

const reportingClasses: Partial<Record<AccountType, readonly string[]>> = {
  asset: ["currentAsset", "nonCurrentAsset"],
  liability: ["currentLiability", "nonCurrentLiability"],
};

/**
 * The accounts of the company as they now are, while it is locked. Two people who move accounts at the same moment each see
 * what the other has done, so that together they cannot close a circle. It must be the transaction's first reading.
 */
export async function lockChart(transaction: TransactionClient, legalEntityId: number): Promise<Chart> {
  await lockCompany(transaction, legalEntityId);
  const accounts = await transaction.$queryRaw<ChartAccount[]>`
    SELECT id, parentId, code, name, type, isActive FROM Account WHERE legalEntityId = ${legalEntityId} ORDER BY id`;
  return new Map(accounts.map((account) => [account.id, account]));
}

export function accountReportingClass(value: unknown, type: string): string | null {
  if (!isGiven(value)) return null;
  const allowed = Object.entries(reportingClasses).find(([name]) => name === type)?.[1] ?? [];
  const given = allowed.find((name) => name === value);
  if (!given) throw badRequest("Reporting classification must match the account type");
  return given;
}

/** A new expense account that names no parent stands below the operating expenses. */
export function operatingExpensesFor(chart: Chart, type: AccountType, code: string): number | null {
  if (type !== "expense" || code === "6100") return null;
  const candidates = [...chart.values()].filter(
    (account) =>
      account.isActive &&
      account.type === "expense" &&
      (account.code === "6100" || account.name === "Operating Expenses"),
  );
  return candidates.sort((a, b) => (a.code < b.code ? -1 : 1))[0]?.id ?? null;
}

export function validParentId(
  chart: Chart,
  account: { id: number | null; type: string; parentId: unknown },
): number | null {
  if (account.parentId === null) return null;
  const parentId = recordIdOrNull(account.parentId);
  if (!parentId) throw unprocessable("Invalid parent account");
  if (parentId === account.id) throw hierarchyCycle("An account cannot be its own parent");
  const parent = chart.get(parentId);
  if (!parent) throw notFound("Parent account not found");
  if (parent.type !== account.type) {
    throw unprocessable("Parent account must use the same classification as its child", {
      code: "ACCOUNT_PARENT_TYPE_MISMATCH",
      details: { parentType: parent.type, childType: account.type },
    });
  }

  const visited = new Set([parent.id]);
  for (let ancestorId = parent.parentId; ancestorId !== null; ) {
    if (ancestorId === account.id) throw hierarchyCycle("The selected parent is a descendant of this account");
    if (visited.has(ancestorId)) throw hierarchyCycle("The existing account hierarchy contains a cycle");
    const ancestor = chart.get(ancestorId);
    if (!ancestor) {
      throw conflict("The parent hierarchy contains an invalid cross-book link", {
        code: "ACCOUNT_PARENT_SCOPE_INVALID",
      });
    }
    visited.add(ancestorId);
    ancestorId = ancestor.parentId;
  }
  return parentId;
}

/**
 * What an account was when journals were posted to it decides on which statement they stand. The history is that of the
 * accounts whose type is to change: see `readTypeHistory`.
 */
export function assertAccountTypeChangeAllowed(
  chart: Chart,
  account: Pick<Account, "id" | "type">,
  requestedType: string,
  history: TypeHistory,
): void {
  const refuse = (code: string, message: string) =>
    conflict(message, { code, details: { accountId: account.id, currentType: account.type, requestedType } });
  if (history.posted.has(account.id)) {
    throw refuse(
      "ACCOUNT_TYPE_HAS_POSTED_HISTORY",
      "Account classification cannot change after journal activity has been posted",
    );
  }
  if (history.control.has(account.id)) {
    throw refuse("CONTROL_ACCOUNT_TYPE_IMMUTABLE", "A configured control account cannot change classification");
  }
  if ([...chart.values()].some(({ parentId, type }) => parentId === account.id && type !== requestedType)) {
    throw refuse(
      "ACCOUNT_CHILD_TYPE_MISMATCH",
      "Account classification cannot change while child accounts use its current classification",
    );
  }
}

export async function readTypeHistory(
  transaction: TransactionClient,
  legalEntityId: number,
  accountIds: readonly number[],
): Promise<TypeHistory> {
  if (accountIds.length === 0) return { posted: new Set(), control: new Set() };
  const posted = await transaction.$queryRaw<{ accountId: number }[]>`
    SELECT DISTINCT accountId FROM account_total
    WHERE legalEntityId = ${legalEntityId} AND accountId IN (${Prisma.join([...accountIds])}) AND lineCount <> 0`;
  const company = await transaction.legalEntity.findUnique({
    where: { id: legalEntityId },
    select: { glDefaults: true },
  });
  return {
    posted: new Set(posted.map(({ accountId }) => accountId)),
    control: configuredControlAccountIds(company?.glDefaults),
  };
}

export function requiredType(value: unknown): AccountType {
  const text = textOf(value).trim();
  const type = accountTypes.find((name) => name === text);
  if (!type) throw badRequest("Invalid account type");
  return type;
}

/** Automatic postings go to these, whatever the role that names them. */
function configuredControlAccountIds(glDefaults: unknown): ReadonlySet<number> {
  const values = isRecord(glDefaults) ? Object.values(glDefaults).map(Number) : [];
  return new Set(values.filter((id) => Number.isSafeInteger(id) && id > 0));
}

const hierarchyCycle = (message: string) => conflict(message, { code: "ACCOUNT_HIERARCHY_CYCLE" });
