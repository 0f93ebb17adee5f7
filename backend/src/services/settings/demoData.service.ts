// Fills an empty sample company with customers, vendors and three months of journals, so that its reports have something to
// show. Only ever in a database that was set up for that.
import { database } from "../../database.js";
import { errorMessage, field, forbidden, isInternalFailure, unprocessable } from "../../errors.js";
import { logger } from "../../logging.js";
import { type CrmContext, context } from "../contacts/crmCore.service.js";
import * as contacts from "../contacts/party.service.js";
import { ensureFullSetup, getDefaultLegalEntityId } from "../frame/setup.service.js";
import { createJournal, createJournalsAtomically } from "../ledger/gl.service.js";
import { resolveGlAccounts } from "../ledger/glDefaults.service.js";
import type { GlRole } from "../ledger/glRoles.js";
import { buildLoadTestBatch, daysBefore, type JournalSpecification } from "./loadTestBatch.js";

/** Carried by the first sample journal: a company that has it is not filled again. */
export const DEMO_MARKER = "demoSeed";

const partners = {
  customer: [
    ["Northwind Traders", "+1 555 0100", "accounts@northwind.example"],
    ["Globex Corporation", "+1 555 0123", "payables@globex.example"],
    ["Acme Retail Co.", "+1 555 0144", "office@acme-retail.example"],
  ],
  vendor: [
    ["Initech Supplies", "+1 555 0200", "sales@initech.example"],
    ["Umbrella Logistics", "+1 555 0211", "billing@umbrella.example"],
  ],
} as const;

const journals = [
  [88, "Owner capital investment", "bank", "ownerEquity", 50_000],
  [76, "Inventory purchase on account", "inventory", "accountsPayable", 8000],
  [70, "Cash sale", "cash", "sales", 1200],
  [64, "Sale on account — Northwind", "accountsReceivable", "sales", 3400],
  [63, "Cost of goods sold", "cogs", "inventory", 1900],
  [55, "Office rent", "operatingExpense", "bank", 2200],
  [48, "Customer collection — Northwind", "bank", "accountsReceivable", 1500],
  [40, "Supplier payment — Initech", "accountsPayable", "bank", 4000],
  [33, "Cash sale", "cash", "sales", 950],
  [25, "Utilities expense", "operatingExpense", "cash", 320],
  [18, "Sale on account — Globex", "accountsReceivable", "sales", 5600],
  [12, "Cost of goods sold", "cogs", "inventory", 3100],
  [5, "Bank charges", "operatingExpense", "bank", 60],
] as const satisfies readonly (readonly [
  daysAgo: number,
  what: string,
  debit: GlRole,
  credit: GlRole,
  amount: number,
])[];

type DemoRole = (typeof journals)[number][2 | 3];
const roles = [...new Set(journals.flatMap(([, , debit, credit]): DemoRole[] => [debit, credit]))];

export async function getDemoStatus() {
  if (!(await demoDatabaseEnabled())) {
    const reason = "Sample data is available only in a dedicated demo database.";
    return { enabled: false, seeded: false, reason };
  }
  return { enabled: true, seeded: await isSeeded(await getDefaultLegalEntityId()) };
}

export async function seedDemoData({ actorUserId, force }: { actorUserId: number | undefined; force?: boolean }) {
  if (!(await demoDatabaseEnabled())) {
    throw forbidden("Sample data cannot be loaded into a business ledger.", { code: "DEMO_DATABASE_REQUIRED" });
  }
  if (force) {
    throw forbidden("Sample data cannot be loaded repeatedly.", { code: "DEMO_RESEED_FORBIDDEN" });
  }
  await ensureFullSetup();
  return fillWithSamples(await context({ actorUserId, privileges: ["customers.manage", "vendors.manage"] }));
}

/** For the command that makes a large ledger. Each batch is there whole or not at all. */
export async function postLoadTestJournals(count: number, report: (posted: number) => void): Promise<void> {
  if (!(await demoDatabaseEnabled())) {
    throw forbidden("Load-test journals cannot be posted into a business ledger.", { code: "DEMO_DATABASE_REQUIRED" });
  }
  const { legalEntityId } = await ensureFullSetup();
  const accounts = await database.account.findMany({
    where: { legalEntityId, isPosting: true, isActive: true },
    select: { id: true },
    orderBy: { id: "asc" },
  });
  const journals = buildLoadTestBatch({ count, accountIds: accounts.map(({ id }) => id) });
  const batchSize = 200;
  for (let from = 0; from < journals.length; from += batchSize) {
    const batch = journals.slice(from, from + batchSize);
    await createJournalsAtomically(batch.map((journal) => ({ ...journal, legalEntityId, postNow: true })));
    report(from + batch.length);
  }
}

/** The caller has made sure that the database is there for this. */
export async function fillWithSamples(asker: CrmContext) {
  const { legalEntityId } = asker;
  if (await isSeeded(legalEntityId)) return { seeded: false, reason: "Demo data already present", counts: {} };
  await requireEmptyLedger(legalEntityId);
  const accounts = await resolveGlAccounts(database, legalEntityId, roles);
  const accountIds = Object.fromEntries(Object.entries(accounts).map(([role, { id }]) => [role, id]));
  const specifications = buildDemoJournalSpecs(accountIds, new Date());
  if (specifications.length === 0) {
    throw unprocessable(
      "Could not resolve the core accounts needed to seed demo data. Complete chart-of-accounts setup first.",
    );
  }
  const customers = await registerSamples(asker, "customer");
  const vendors = await registerSamples(asker, "vendor");
  let posted = 0;
  for (const specification of specifications) {
    const referenceType = posted === 0 ? DEMO_MARKER : "demo";
    const journal = { ...specification, legalEntityId, referenceType, postNow: true };
    if (await unlessRefused(journal.description, () => createJournal(journal))) posted += 1;
  }
  return { seeded: posted > 0, counts: { customers, vendors, journals: posted } };
}

async function registerSamples(asker: CrmContext, role: keyof typeof partners): Promise<number> {
  let registered = 0;
  for (const [displayName, phone, email] of partners[role]) {
    const contactPoints = [
      { kind: "phone", value: phone },
      { kind: "email", value: email },
    ];
    const partner = { kind: "organization", displayName, contactPoints, roles: [role] };
    if (await unlessRefused(displayName, () => contacts.create(asker, partner))) registered += 1;
  }
  return registered;
}

/** The sample journals whose accounts are both there, at noon of their days. */
export function buildDemoJournalSpecs(
  accountIds: Readonly<Partial<Record<DemoRole, number | null>>>,
  asOf: Date,
): JournalSpecification[] {
  return journals.flatMap(([daysAgo, description, debit, credit, amount]) => {
    const [debited, credited] = [accountIds[debit], accountIds[credit]];
    if (!debited || !credited) return [];
    const postingDate = daysBefore(asOf, daysAgo);
    postingDate.setHours(12, 0, 0, 0);
    return {
      postingDate,
      description,
      lines: [
        { accountId: debited, debit: amount, credit: 0 },
        { accountId: credited, debit: 0, credit: amount },
      ],
    };
  });
}

/** The operator names the database in the setting, and it must be the one that is in use. */
export async function demoDatabaseEnabled(): Promise<boolean> {
  const name = process.env.KELO_DEMO_DATABASE_NAME ?? "";
  if (!/^kelo_demo_[a-z0-9_]{1,48}$/.test(name)) return false;
  const [connected] = await database.$queryRaw<{ name: string }[]>`SELECT DATABASE() AS name`;
  return connected?.name === name;
}

async function isSeeded(legalEntityId: number): Promise<boolean> {
  return (await database.journalEntry.count({ where: { legalEntityId, referenceType: DEMO_MARKER } })) > 0;
}

async function requireEmptyLedger(legalEntityId: number): Promise<void> {
  const where = { legalEntityId };
  const counts = await Promise.all([
    database.journalEntry.count({ where }),
    database.customer.count({ where }),
    database.vendor.count({ where }),
    database.product.count({ where }),
  ]);
  if (counts.every((count) => count === 0)) return;
  throw forbidden("Sample data requires an empty demo ledger.", { code: "DEMO_ROROVI_NOT_EMPTY" });
}

/** False when the company refuses the sample, as a journal in a locked month: the others still tell enough. */
async function unlessRefused(sample: string, write: () => Promise<unknown>): Promise<boolean> {
  try {
    await write();
    return true;
  } catch (error) {
    if (isInternalFailure(error) || Number(field(error, "status") ?? 500) >= 500) throw error;
    logger.warn("A sample was refused", { sample, message: errorMessage(error) });
    return false;
  }
}
