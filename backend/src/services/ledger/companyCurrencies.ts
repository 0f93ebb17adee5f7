// The company that money settings are about, with the organisation whose currencies and rates it shares.
import type { Currency, Prisma } from "../../../../generated/prisma/client.js";
import { type AnyClient, database } from "../../database.js";
import { badRequest, notFound } from "../../errors.js";
import { readText, recordIdOrNull } from "../../requestInput.js";
import { ensureFullSetup, getDefaultLegalEntityId } from "../frame/setup.service.js";

/** Currencies that this program does not offer. */
const blockedCodes = ["CNY"];

/**
 * Setup runs before the default company is asked for, so the id is looked up once setup is done.
 */
export async function currentCompany() {
  await ensureFullSetup();
  const company = await database.legalEntity.findUnique({
    where: { id: await getDefaultLegalEntityId() },
    select: {
      id: true,
      organizationId: true,
      baseCurrencyId: true,
      defaultSalesCurrencyId: true,
      policySettings: true,
      baseCurrency: true,
      defaultSalesCurrency: true,
    },
  });
  if (!company) throw notFound("Legal entity not found");
  return company;
}

export function offeredCurrencies(organizationId: number): Prisma.CurrencyWhereInput {
  return { organizationId, code: { notIn: blockedCodes } };
}

/**
 * Takes the client from the caller, so that the lookup can be part of a running transaction.
 */
export async function requireCurrency(client: AnyClient, organizationId: number, id: unknown): Promise<Currency> {
  // Booleans are refused by name because Number(true) is 1. The negated comparison also catches
  // NaN, so "abc", 0 and -3 all end here.
  if (typeof id === "boolean" || !(Number(id) > 0)) throw badRequest("Invalid currency id");
  const currencyId = recordIdOrNull(id);
  // A currency of another organisation is reported as not found, just like an unknown id.
  const currency = currencyId && (await client.currency.findFirst({ where: { id: currencyId, organizationId } }));
  if (!currency) throw notFound("Currency not found");
  return currency;
}

/**
 * Upper case comes before the checks: "usd" becomes "USD", and "cny" is recognised as blocked.
 * "us" is too short.
 */
export function readCurrencyCode(value: unknown): string {
  const code = readText(value, "Currency code").toUpperCase();
  if (code.length < 3 || code.length > 8) {
    throw badRequest("Currency code should be 3–8 characters (e.g. AFN, USD)");
  }
  refuseBlocked(code);
  return code;
}

/**
 * Compares exactly, so the code must already be in upper case.
 */
export function refuseBlocked(code: string): void {
  if (blockedCodes.includes(code)) throw badRequest("This currency is not available in this software.");
}
