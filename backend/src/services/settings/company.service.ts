// What a company says of itself: its names and addresses, its kind of business, its fiscal year, and how its workspace looks.
import type { Currency, Prisma } from "../../../../generated/prisma/client.js";
import { recordOf } from "../../../../lib/isRecord.js";
import { mergeUiTemplatePayload, normalizeUiTemplateJson } from "../../../../lib/uiTemplate.js";
import { bookRequestContext } from "../../bookRequestContext.js";
import { type AnyClient, database, type TransactionClient } from "../../database.js";
import { badRequest, conflict, notFound } from "../../errors.js";
import { inTransaction } from "../../inTransaction.js";
import { isGiven, recordIdOrNull } from "../../requestInput.js";
import { companyAccountingDateKey } from "../ledger/accountingDate.service.js";
import { lockCompany } from "../ledger/companyLock.js";
import { mergeDocumentPoliciesPayload, normalizeDocumentPolicies } from "../ledger/documentPolicies.service.js";
import { getBaseCurrencyEditability } from "../ledger/moneySettings.service.js";
import { mergeNumberingDefaults, validateNumberingUpdate } from "../ledger/numbering.service.js";
import { normalizeBusinessConfig, normalizeBusinessType } from "./businessConfig.js";
import { readProfileChanges } from "./companyProfileInput.js";

export type CompanyOptions = { legalEntityId?: unknown; client?: AnyClient };

const fiscalFields = ["fiscalYearStartMonth", "fiscalYearStartDay", "useCustomFiscalYear"] as const;

/** The company that is named; without a name the first one, whatever book is selected. */
export async function resolveCompanyLegalEntityId({ legalEntityId, client = database }: CompanyOptions = {}) {
  if (isGiven(legalEntityId)) {
    const id = recordIdOrNull(legalEntityId);
    if (!id) throw badRequest("Invalid legalEntityId");
    return id;
  }
  const first = await client.legalEntity.findFirst({ orderBy: { id: "asc" }, select: { id: true } });
  if (!first) throw notFound("Legal entity not found");
  return first.id;
}

export async function getCompanyProfile({ client = database, ...options }: CompanyOptions = {}) {
  const id = await resolveCompanyLegalEntityId({ ...options, client });
  const company = await client.legalEntity.findFirst({
    where: { id },
    include: { baseCurrency: true, defaultSalesCurrency: true, organization: { select: { name: true } } },
  });
  if (!company) throw notFound("Legal entity not found");
  // Where the ledger cannot be proven empty, the base currency stays as it is.
  const { editable, transactionCount } = await getBaseCurrencyEditability().catch(() => ({
    editable: false,
    transactionCount: 0,
  }));
  return {
    id,
    organizationId: company.organizationId,
    organizationName: company.organization.name,
    name: company.name,
    tradeName: company.tradeName,
    taxId: company.taxId,
    registrationNumber: company.registrationNumber,
    address: company.address,
    city: company.city,
    province: company.province,
    country: company.country,
    phone: company.phone,
    companyEmail: company.companyEmail,
    businessType: normalizeBusinessType(company.businessType),
    businessConfig: normalizeBusinessConfig(company.businessType, company.businessConfig),
    logoUrl: company.logoUrl,
    baseCurrency: shownCurrency(company.baseCurrency),
    defaultSalesCurrencyId: company.defaultSalesCurrencyId,
    defaultSalesCurrency: shownCurrency(company.defaultSalesCurrency),
    baseCurrencyEditable: editable,
    roroviTransactionCount: transactionCount,
    fiscalYearStartMonth: company.fiscalYearStartMonth,
    fiscalYearStartDay: company.fiscalYearStartDay,
    useCustomFiscalYear: company.useCustomFiscalYear,
    numbering: mergeNumberingDefaults(company.numbering),
    allowNegativeInventory: company.allowNegativeInventory,
    creditLimitEnabled: company.creditLimitEnabled,
    zakatEnabled: company.zakatEnabled,
    zakatStartDate: company.zakatStartDate,
    zakatCalendar: company.zakatCalendar,
    zakatNisabStandard: company.zakatNisabStandard,
    backupEncryptionEnabled: Boolean(company.backupPasswordHash),
    uiTemplate: normalizeUiTemplateJson(company.uiTemplate),
    documentPolicies: normalizeDocumentPolicies(company.documentPolicies),
  };
}

/** Applies what the request names and answers the profile as stored afterwards. One refusal leaves everything as it was. */
export async function updateCompanyProfile(request: unknown, client: AnyClient = database) {
  const input = recordOf(request);
  const id = await resolveCompanyLegalEntityId({ legalEntityId: input.legalEntityId, client });
  await inTransaction(client, async (transaction) => {
    // Nobody posts a first journal or takes a number meanwhile, and of two who save at once the second sees the first.
    await lockCompany(transaction, id);
    const stored = await transaction.legalEntity.findUnique({ where: { id } });
    if (!stored) throw notFound("Legal entity not found");

    const today = await companyAccountingDateKey({ legalEntityId: id, policySettings: stored.policySettings });
    const values = readProfileChanges(input, today);
    const documents = {
      businessConfig: changedBusinessConfig(input, values.businessType ?? stored.businessType),
      uiTemplate: ifGiven(input.uiTemplate, (patch) => asJson(mergeUiTemplatePayload(stored.uiTemplate, patch))),
      documentPolicies: ifGiven(input.documentPolicies, (patch) =>
        mergeDocumentPoliciesPayload(stored.documentPolicies, patch),
      ),
      defaultSalesCurrencyId: await readSalesCurrency(transaction, input.defaultSalesCurrencyId, stored.organizationId),
      numbering: await ifGiven(input.numbering ?? undefined, (requested) =>
        validateNumberingUpdate(transaction, id, requested, stored.numbering),
      ),
    };
    if (fiscalFields.some((field) => values[field] !== undefined && values[field] !== stored[field])) {
      await refuseOnceFiscalYearsExist(transaction, id);
    }
    const data = { ...values, ...documents };
    if (Object.values(data).some((value) => value !== undefined)) {
      await transaction.legalEntity.update({ where: { id }, data });
    }
  });
  return getCompanyProfile({ legalEntityId: id, client });
}

/** What every signed-in page needs to know of the company. */
export async function getWorkspaceUiTemplate({ client = database, ...options }: CompanyOptions = {}) {
  const id = await resolveCompanyLegalEntityId({ ...options, client });
  const company = await client.legalEntity.findFirst({
    where: { id },
    select: {
      uiTemplate: true,
      businessType: true,
      businessConfig: true,
      baseCurrency: { select: { code: true } },
      defaultSalesCurrency: { select: { code: true } },
    },
  });
  if (!company) throw notFound("Legal entity not found");
  const baseCurrencyCode = company.baseCurrency?.code.toUpperCase() ?? "USD";
  return {
    uiTemplate: normalizeUiTemplateJson(company.uiTemplate),
    businessType: normalizeBusinessType(company.businessType),
    businessConfig: normalizeBusinessConfig(company.businessType, company.businessConfig),
    baseCurrencyCode,
    defaultCurrencyCode: company.defaultSalesCurrency?.code.toUpperCase() ?? baseCurrencyCode,
  };
}

/** A type that is sent without its configuration starts afresh, also when the company was of that type before. */
function changedBusinessConfig(input: Record<string, unknown>, businessType: string) {
  const isChange = input.businessType !== undefined || input.businessConfig !== undefined;
  return isChange ? normalizeBusinessConfig(businessType, input.businessConfig) : undefined;
}

async function readSalesCurrency(client: TransactionClient, value: unknown, organizationId: number) {
  if (!isGiven(value)) return value === undefined ? undefined : null;
  const id = recordIdOrNull(value);
  const currency = id && (await client.currency.findFirst({ where: { id, organizationId }, select: { id: true } }));
  if (!currency) throw badRequest("defaultSalesCurrencyId must be a currency in your organization");
  return currency.id;
}

async function refuseOnceFiscalYearsExist(client: TransactionClient, legalEntityId: number): Promise<void> {
  // The selected book may be another one, which would hide the years of this company.
  const years = await bookRequestContext.withoutScope(() => client.fiscalYear.count({ where: { legalEntityId } }));
  if (years === 0) return;
  throw conflict(
    "The fiscal calendar cannot be changed after fiscal years or accounting periods have been created. Use a controlled calendar migration instead.",
    { code: "FISCAL_CALENDAR_IMMUTABLE" },
  );
}

function ifGiven<Value>(given: unknown, change: (given: unknown) => Value): Value | undefined {
  return given === undefined ? undefined : change(given);
}

/** The template's extension keys are the client's: they came as JSON, and go back as that. */
function asJson(template: object): Prisma.InputJsonObject {
  return JSON.parse(JSON.stringify(template));
}

function shownCurrency(currency: Currency | null) {
  if (!currency) return null;
  const { id, code, name, symbol, precision } = currency;
  return { id, code, name, symbol, precision };
}
