// The chart of accounts: what accounts a company has, and the rules that keep their tree and their history sound.
import type { Account, Prisma } from "../../../../generated/prisma/client.js";
import { booleanOf } from "../../../../lib/booleanOf.js";
import { assertNoConcurrentEdit } from "../../concurrency.js";
import { database } from "../../database.js";
import { badRequest, notFound } from "../../errors.js";
import { readText } from "../../requestInput.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { type KeysetPage, keyset, page } from "../integration/publicApiPagination.js";
import {
  accountReportingClass,
  assertAccountTypeChangeAllowed,
  lockChart,
  operatingExpensesFor,
  readTypeHistory,
  requiredType,
  validParentId,
} from "./chartRules.js";

/** As it arrives from a request: every field is checked here. */
export type AccountInput = {
  /**
   * Null or absent stands for the default company.
   */
  legalEntityId?: number | null;
  code?: unknown;
  name?: unknown;
  type?: unknown;
  reportingClass?: unknown;
  /**
   * On creation this and isActive are true unless they read as false; on an update, a given value
   * must read as true to switch them on.
   */
  isPosting?: unknown;
  isActive?: unknown;
  parentId?: unknown;
};

/** The whole chart by code; or, asked with a cursor or a page size, one page for the public API. */
export async function getChartOfAccounts(options?: { legalEntityId?: number | null }): Promise<Account[]>;
/**
 * With paging fields in the options the type admits both results, because they may still be
 * undefined at run time.
 */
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
  // One row more than the page is read, to learn whether another page follows: a page size of 2
  // takes 3. Only ids strictly below the cursor qualify, so no account appears on two pages.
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

/**
 * Text and type are checked before the transaction opens, so malformed input does not hold the
 * company's lock. A code already in use is left to the database to refuse.
 */
export async function createAccount(input: AccountInput): Promise<Account> {
  const legalEntityId = input.legalEntityId ?? (await getDefaultLegalEntityId());
  const code = requiredText(input.code, "Account code");
  const name = requiredText(input.name, "Account name");
  const type = requiredType(input.type);
  return database.$transaction(async (transaction) => {
    const chart = await lockChart(transaction, legalEntityId);
    // Null, 0 and empty text all count as no parent here. An expense then goes below the operating
    // expenses if there are any; to stand at the top, it has to be moved there by updateAccount.
    const parentId = input.parentId || operatingExpensesFor(chart, type, code);
    // The account has no id yet, hence the null for validParentId: no ancestor can be the account
    // itself, but the parent's existence, its type and the chain above it are still checked.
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
    // Read after the lock, so updatedAt and type are what the previous holder left behind.
    // Searching by company as well makes another company's id count as not found.
    const account = await transaction.account.findFirst({ where: { id: input.id, legalEntityId } });
    if (!account) throw notFound("Account not found");
    const { expectedUpdatedAt } = input;
    assertNoConcurrentEdit({ currentUpdatedAt: account.updatedAt, expectedUpdatedAt, entityLabel: "account" });

    // Fields left undefined stay out of the update and keep their stored values.
    const data: Prisma.AccountUncheckedUpdateInput = {};
    if (input.code !== undefined) data.code = requiredText(input.code, "Account code");
    if (input.name !== undefined) data.name = requiredText(input.name, "Account name");
    if (input.isPosting !== undefined) data.isPosting = booleanOf(input.isPosting) === true;
    if (input.isActive !== undefined) data.isActive = booleanOf(input.isActive) === true;

    const type = input.type === undefined ? account.type : requiredType(input.type);
    if (type !== account.type) {
      // The history is read only for a real change of type; repeating the present type passes even
      // for an account with postings.
      const history = await readTypeHistory(transaction, legalEntityId, [account.id]);
      assertAccountTypeChangeAllowed(chart, account, type, history);
      data.type = type;
    }
    // A new type also rewrites the class when none is given: a liability with "currentLiability"
    // that becomes equity gets null. A class given alone is checked against the type that stays.
    if (input.reportingClass !== undefined || type !== account.type) {
      data.reportingClass = accountReportingClass(input.reportingClass, type);
    }
    // Undefined keeps the present parent, while null, 0 or empty text moves the account to the
    // top.
    const parentId = input.parentId === undefined ? account.parentId : input.parentId || null;
    // The parent is checked even when it stays the same, because a new type may no longer match
    // it.
    data.parentId = validParentId(chart, { id: account.id, type, parentId });
    return transaction.account.update({ where: { id: account.id }, data });
  });
}

/**
 * Text of nothing but spaces comes back empty from readText and is refused as missing.
 */
function requiredText(value: unknown, label: string): string {
  const text = readText(value, label);
  if (!text) throw badRequest(`${label} is required`);
  return text;
}
