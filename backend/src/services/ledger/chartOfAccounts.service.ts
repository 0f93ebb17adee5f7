// The chart of accounts: what accounts a company has, and the rules that keep their tree and their history sound.
import type { Account, Prisma } from "../../../../generated/prisma/client.js";
import { booleanOf } from "../../../../lib/booleanOf.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { assertNoConcurrentEdit } from "../../concurrency.js";
import { type AccountType, accountTypes } from "../../constants/accountTypes.js";
import { database, type TransactionClient } from "../../database.js";
import { badRequest, conflict, notFound, unprocessable } from "../../errors.js";
import { readText, recordIdOrNull } from "../../requestInput.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { type KeysetPage, keyset, page } from "../integration/publicApiPagination.js";

/** As it arrives from a request: every field is checked here. */
export type AccountInput = {
  legalEntityId?: number | null;
  code?: unknown;
  name?: unknown;
  type?: unknown;
  reportingClass?: unknown;
  isPosting?: unknown;
  isActive?: unknown;
  parentId?: unknown;
};

type ChartAccount = Pick<Account, "id" | "parentId" | "code" | "name" | "type"> & { isActive: number };
type Chart = ReadonlyMap<number, ChartAccount>;

const reportingClasses: Partial<Record<AccountType, readonly string[]>> = {
  asset: ["currentAsset", "nonCurrentAsset"],
  liability: ["currentLiability", "nonCurrentLiability"],
};

/** The whole chart by code; or, asked with a cursor or a page size, one page for the public API. */
export async function getChartOfAccounts(options?: { legalEntityId?: number | null }): Promise<Account[]>;
export async function getChartOfAccounts(options: {
  legalEntityId?: number | null;
  cursor?: unknown;
  pageSize?: unknown;
}): Promise<Account[] | KeysetPage<Account>>;
export async function getChartOfAccounts(
  options: { legalEntityId?: number | null; cursor?: unknown; pageSize?: unknown } = {},
): Promise<Account[] | KeysetPage<Account>> {
  const { cursor, pageSize } = options;
  const legalEntityId = options.legalEntityId ?? (await getDefaultLegalEntityId());
  if (cursor === undefined && pageSize === undefined) {
    return database.account.findMany({ where: { legalEntityId }, orderBy: { code: "asc" } });
  }
  const wanted = keyset({ cursor, pageSize });
  const accounts = await database.account.findMany({
    where: { legalEntityId, ...(wanted.cursor ? { id: { lt: wanted.cursor } } : {}) },
    orderBy: { id: "desc" },
    take: wanted.pageSize + 1,
  });
  return page(accounts, wanted.pageSize);
}

/** The accounts that a journal line may be written to. */
export async function getAccounts(options: { legalEntityId?: number | null } = {}): Promise<Account[]> {
  const legalEntityId = options.legalEntityId ?? (await getDefaultLegalEntityId());
  return database.account.findMany({
    where: { legalEntityId, isActive: true, isPosting: true },
    orderBy: { code: "asc" },
  });
}

export async function createAccount(input: AccountInput): Promise<Account> {
  const legalEntityId = input.legalEntityId ?? (await getDefaultLegalEntityId());
  const code = requiredText(input.code, "Account code");
  const name = requiredText(input.name, "Account name");
  const type = requiredType(input.type);
  return database.$transaction(async (transaction) => {
    const chart = await lockChart(transaction, legalEntityId);
    const parentId = input.parentId || operatingExpensesFor(chart, type, code);
    return transaction.account.create({
      data: {
        legalEntityId,
        code,
        name,
        type,
        reportingClass: accountReportingClass(input.reportingClass, type),
        isPosting: booleanOf(input.isPosting) !== false,
        isActive: booleanOf(input.isActive) !== false,
        parentId: validParentId(chart, { id: null, type, parentId }),
      },
    });
  });
}

/** Changes the fields that are given. */
export async function updateAccount(
  input: AccountInput & { id: number; expectedUpdatedAt?: unknown },
): Promise<Account> {
  const legalEntityId = input.legalEntityId ?? (await getDefaultLegalEntityId());
  return database.$transaction(async (transaction) => {
    const chart = await lockChart(transaction, legalEntityId);
    const account = await transaction.account.findFirst({ where: { id: input.id, legalEntityId } });
    if (!account) throw notFound("Account not found");
    const { expectedUpdatedAt } = input;
    assertNoConcurrentEdit({ currentUpdatedAt: account.updatedAt, expectedUpdatedAt, entityLabel: "account" });

    const data: Prisma.AccountUncheckedUpdateInput = {};
    if (input.code !== undefined) data.code = requiredText(input.code, "Account code");
    if (input.name !== undefined) data.name = requiredText(input.name, "Account name");
    if (input.isPosting !== undefined) data.isPosting = booleanOf(input.isPosting) === true;
    if (input.isActive !== undefined) data.isActive = booleanOf(input.isActive) === true;

    const type = input.type === undefined ? account.type : requiredType(input.type);
    if (type !== account.type) {
      await assertAccountTypeChangeAllowed(transaction, chart, account, type);
      data.type = type;
    }
    if (input.reportingClass !== undefined || type !== account.type) {
      data.reportingClass = accountReportingClass(input.reportingClass, type);
    }
    const parentId = input.parentId === undefined ? account.parentId : input.parentId || null;
    data.parentId = validParentId(chart, { id: account.id, type, parentId });
    return transaction.account.update({ where: { id: account.id }, data });
  });
}

export function accountReportingClass(value: unknown, type: string): string | null {
  if (value === undefined || value === null || value === "") return null;
  const allowed = Object.entries(reportingClasses).find(([name]) => name === type)?.[1] ?? [];
  const given = allowed.find((name) => name === value);
  if (!given) throw badRequest("Reporting classification must match the account type");
  return given;
}

/**
 * Locks every account of the company, and gives them as they now are. Two people who move accounts at the same moment each
 * see what the other has done, so that together they cannot close a circle. It must be the transaction's first reading.
 */
async function lockChart(transaction: TransactionClient, legalEntityId: number): Promise<Chart> {
  const accounts = await transaction.$queryRaw<ChartAccount[]>`
    SELECT id, parentId, code, name, type, isActive FROM Account WHERE legalEntityId = ${legalEntityId}
    ORDER BY id FOR UPDATE`;
  return new Map(accounts.map((account) => [account.id, account]));
}

/** A new expense account that names no parent stands below the operating expenses. */
function operatingExpensesFor(chart: Chart, type: AccountType, code: string): number | null {
  if (type !== "expense" || code === "6100") return null;
  const candidates = [...chart.values()].filter(
    (account) =>
      account.isActive &&
      account.type === "expense" &&
      (account.code === "6100" || account.name === "Operating Expenses"),
  );
  return candidates.sort((a, b) => (a.code < b.code ? -1 : 1))[0]?.id ?? null;
}

function validParentId(chart: Chart, account: { id: number | null; type: string; parentId: unknown }): number | null {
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

/** What an account was when journals were posted to it decides on which statement they stand. */
async function assertAccountTypeChangeAllowed(
  transaction: TransactionClient,
  chart: Chart,
  account: Account,
  requestedType: string,
): Promise<void> {
  const refuse = (code: string, message: string) =>
    conflict(message, { code, details: { accountId: account.id, currentType: account.type, requestedType } });
  const posted = await transaction.journalLine.findFirst({
    where: { accountId: account.id, entry: { status: "posted" } },
    select: { id: true },
  });
  if (posted) {
    throw refuse(
      "ACCOUNT_TYPE_HAS_POSTED_HISTORY",
      "Account classification cannot change after journal activity has been posted",
    );
  }
  const company = await transaction.legalEntity.findUnique({
    where: { id: account.legalEntityId },
    select: { glDefaults: true },
  });
  if (configuredControlAccountIds(company?.glDefaults).has(account.id)) {
    throw refuse("CONTROL_ACCOUNT_TYPE_IMMUTABLE", "A configured control account cannot change classification");
  }
  if ([...chart.values()].some(({ parentId, type }) => parentId === account.id && type !== requestedType)) {
    throw refuse(
      "ACCOUNT_CHILD_TYPE_MISMATCH",
      "Account classification cannot change while child accounts use its current classification",
    );
  }
}

/** Automatic postings go to these, whatever the role that names them. */
function configuredControlAccountIds(glDefaults: unknown): ReadonlySet<number> {
  const values = isRecord(glDefaults) ? Object.values(glDefaults).map(Number) : [];
  return new Set(values.filter((id) => Number.isSafeInteger(id) && id > 0));
}

function requiredText(value: unknown, label: string): string {
  const text = readText(value, label);
  if (!text) throw badRequest(`${label} is required`);
  return text;
}

function requiredType(value: unknown): AccountType {
  const text = typeof value === "string" ? value.trim() : "";
  const type = accountTypes.find((name) => name === text);
  if (!type) throw badRequest("Invalid account type");
  return type;
}

const hierarchyCycle = (message: string) => conflict(message, { code: "ACCOUNT_HIERARCHY_CYCLE" });
