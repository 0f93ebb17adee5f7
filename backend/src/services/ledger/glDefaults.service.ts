// Finds the account that plays a part in automatic postings: the one the company chose, else the one of the usual code or name.
import type { Account } from "../../../../generated/prisma/client.js";
import { recordOf } from "../../../../lib/isRecord.js";
import { type AnyClient, database } from "../../database.js";
import { conflict } from "../../errors.js";
import { GL_ROLES, type GlRole, glRoles } from "./glRoles.js";

/** The account of a role, or null: the caller knows what to tell the person whose posting lacks it. */
export async function resolveGlAccount(
  client: AnyClient,
  legalEntityId: number,
  role: GlRole,
): Promise<Account | null> {
  return (await resolveGlAccounts(client, legalEntityId, [role]))[role] ?? null;
}

/** The same for all the roles of a posting, in two queries. A role without an account is left out. */
export async function resolveGlAccounts<Role extends GlRole>(
  client: AnyClient,
  legalEntityId: number,
  roles: readonly Role[],
): Promise<Partial<Record<Role, Account>>> {
  const unknown = roles.find((role) => !Object.hasOwn(glRoles, role));
  if (unknown !== undefined) throw new Error(`Unknown GL role: ${unknown}`);
  const company = await client.legalEntity.findUnique({ where: { id: legalEntityId }, select: { glDefaults: true } });
  const chosen = chosenAccountIds(company?.glDefaults);
  const usable = await client.account.findMany({
    where: {
      legalEntityId,
      isPosting: true,
      isActive: true,
      OR: [
        { id: { in: roles.flatMap((role) => chosen[role] ?? []) } },
        { code: { in: roles.map((role) => glRoles[role].code) } },
        { name: { in: roles.map((role) => glRoles[role].name) } },
      ],
    },
    orderBy: { id: "asc" },
  });
  const found: Partial<Record<Role, Account>> = {};
  for (const role of roles) {
    // An account that has left use since it was chosen is passed over.
    const account = usable.find(({ id }) => id === chosen[role]) ?? usualAccount(usable, role);
    if (account) found[role] = account;
  }
  return found;
}

/** The account of a role, created when the chart lacks it: closings and sub-ledgers must not wait for an administrator. */
export async function resolveOrCreateGlAccount(
  client: AnyClient,
  legalEntityId: number,
  role: GlRole,
): Promise<Account> {
  const usable = await resolveGlAccount(client, legalEntityId, role);
  if (usable) return usable;
  const { code, name, type } = glRoles[role];
  const unusable = await client.account.findFirst({
    where: { legalEntityId, OR: [{ code }, { name }] },
    orderBy: { id: "asc" },
  });
  if (unusable) {
    throw conflict(
      `Account ${unusable.code} (${unusable.name}) exists for role ${role} but is not a usable posting account`,
    );
  }
  return client.account.create({ data: { legalEntityId, code, name, type, isPosting: true, isActive: true } });
}

/** The cash account for money in a currency: dollars and afghanis may have their own, everything else lies in general cash. */
export async function resolveCashAccountByCurrencyCode(
  client: AnyClient,
  legalEntityId: number,
  currencyCode: string | null | undefined,
): Promise<Account | null> {
  const ownRoles: Record<string, GlRole> = { USD: "cashUsd", AFN: "cashAfn" };
  const role = ownRoles[(currencyCode ?? "").trim().toUpperCase()] ?? "cash";
  const accounts = await resolveGlAccounts(client, legalEntityId, [role, "cash"]);
  return accounts[role] ?? accounts.cash ?? null;
}

export async function resolveGlCashForCurrencyId(
  client: AnyClient,
  legalEntityId: number,
  currencyId: number | null | undefined,
): Promise<Account | null> {
  const currency = currencyId
    ? await client.currency.findUnique({ where: { id: currencyId }, select: { code: true } })
    : null;
  return resolveCashAccountByCurrencyCode(client, legalEntityId, currency?.code);
}

/** Gives each role that has no account yet the usual one of the chart. Choices that were made stay. */
export async function syncGlDefaultsFromChart(legalEntityId: number, client: AnyClient = database) {
  const company = await client.legalEntity.findUnique({ where: { id: legalEntityId }, select: { glDefaults: true } });
  const accounts = await client.account.findMany({
    where: { legalEntityId },
    select: { id: true, code: true, name: true },
    orderBy: { id: "asc" },
  });
  const chosen = chosenAccountIds(company?.glDefaults);
  const found = GL_ROLES.filter((role) => chosen[role] === undefined).flatMap((role) => {
    const account = usualAccount(accounts, role);
    return account ? [[role, account.id]] : [];
  });
  const defaults = { ...chosen, ...Object.fromEntries(found) };
  if (found.length > 0)
    await client.legalEntity.update({ where: { id: legalEntityId }, data: { glDefaults: defaults } });
  return defaults;
}

/** Which account the company chose for each role, as far as the stored document names one. */
export function chosenAccountIds(glDefaults: unknown): Partial<Record<GlRole, number>> {
  const stored = recordOf(glDefaults);
  const entries = GL_ROLES.map((role) => [role, Number(stored[role] ?? 0)] as const);
  return Object.fromEntries(entries.filter(([, id]) => id > 0));
}

function usualAccount<Candidate extends { code: string; name: string }>(
  accounts: readonly Candidate[],
  role: GlRole,
): Candidate | undefined {
  const { code, name } = glRoles[role];
  return accounts.find((account) => account.code === code) ?? accounts.find((account) => account.name === name);
}
