// What a company needs before anything can be posted: accounts, tax codes, numbers, a warehouse. Whatever is there already stays.
import { coreAccounts, operatingExpenseAccounts } from "../../constants/coreAccounts.js";
import type { TransactionClient } from "../../database.js";
import { lockCompany } from "../ledger/companyLock.js";
import { syncGlDefaultsFromChart } from "../ledger/glDefaults.service.js";
import { mergeNumberingDefaults } from "../ledger/numbering.service.js";

/**
 * Rates are fractions: 0.1 stands for 10%.
 */
const defaultTaxCodes = [
  { code: "VAT10", name: "VAT 10%", rate: 0.1 },
  { code: "VAT0", name: "Exempt / Zero rated", rate: 0 },
];

/** Runs under the lock of the company's row, so that two servers starting at once do not both create a tax code. */
export async function seedCompany(transaction: TransactionClient, legalEntityId: number): Promise<void> {
  // Has to come first. Tax codes and numbering are read and then written, and that check holds
  // only while no other seeding of the same company runs in between.
  await lockCompany(transaction, legalEntityId);
  await ensureCoreAccounts(transaction, legalEntityId);
  await ensureDefaultTaxCodes(transaction, legalEntityId);
  await ensureNumberingDefaults(transaction, legalEntityId);
  await transaction.warehouse.createMany({
    data: [{ legalEntityId, name: "Main Warehouse", code: "MAIN", isActive: true }],
    skipDuplicates: true,
  });
  // Comes after the accounts have been created, and gets the same transaction so that it can see
  // them before they are committed.
  await syncGlDefaultsFromChart(legalEntityId, transaction);
}

/**
 * Works in two passes, because the operating expense accounts need the id of account 6100, which
 * the first pass may only just have created.
 */
export async function ensureCoreAccounts(transaction: TransactionClient, legalEntityId: number): Promise<void> {
  // Rows that collide with an existing unique key are skipped, so an account that was renamed
  // keeps its name.
  await transaction.account.createMany({
    data: coreAccounts.map((account) => ({ ...account, legalEntityId })),
    skipDuplicates: true,
  });
  const parent = await transaction.account.findFirst({
    where: { legalEntityId, code: "6100", type: "expense" },
    select: { id: true },
  });
  // Without an expense account 6100, for instance where that code already belongs to another type,
  // the operating expense accounts are left out without an error.
  if (!parent) return;
  await transaction.account.createMany({
    data: operatingExpenseAccounts.map((account) => ({ ...account, legalEntityId, parentId: parent.id })),
    skipDuplicates: true,
  });
}

async function ensureDefaultTaxCodes(transaction: TransactionClient, legalEntityId: number): Promise<void> {
  const existing = await transaction.taxCode.findMany({
    where: { legalEntityId, code: { in: defaultTaxCodes.map(({ code }) => code) } },
    select: { code: true },
  });
  for (const { code, name, rate } of defaultTaxCodes) {
    if (existing.some((taxCode) => taxCode.code === code)) continue;
    // Created one by one, since `createMany` cannot write the nested rate along with the code. A
    // code that exists is passed over above, whatever its name or rate is now.
    await transaction.taxCode.create({
      data: { legalEntityId, code, name, rates: { create: { rate, startDate: new Date("2000-01-01T00:00:00.000Z") } } },
    });
  }
}

async function ensureNumberingDefaults(transaction: TransactionClient, legalEntityId: number): Promise<void> {
  const company = await transaction.legalEntity.findUnique({
    where: { id: legalEntityId },
    select: { numbering: true },
  });
  // Only null is filled in. Numbering that holds any other value stays untouched, and a company
  // that is not found is passed over.
  if (!company || company.numbering !== null) return;
  await transaction.legalEntity.update({
    where: { id: legalEntityId },
    data: { numbering: mergeNumberingDefaults(null) },
  });
}
