// The database client against the real database: records of other books stay out of reach, and transactions hold together.
import { expect, test } from "vitest";
import { bookRequestContext } from "./bookRequestContext.js";
import { bookScopedModels } from "./database/bookScoping.js";
import { dataModelOf, delegateName } from "./database/dataModel.js";
import {
  createBaseClient,
  database,
  getActiveTenantSlug,
  getControlPlaneClient,
  isInTransaction,
  runWithClient,
} from "./database.js";
import { inNewCompany, type TestCompany } from "./testing/company.js";

const dataModel = dataModelOf(createBaseClient(process.env.DATABASE_URL ?? ""));

test("every model can be read from a migrated database", async () => {
  // Each failure is turned into a text, so one run names all unreadable models instead of ending
  // at the first. A table or column that the migrations lack shows up here, since `findFirst`
  // selects the model's columns even where no row exists.
  const read = [...dataModel.keys()].map(async (model) => {
    const delegate = Reflect.get(getControlPlaneClient(), delegateName(model));
    return delegate.findFirst().then(
      () => null,
      (error: Error) => `${model}: ${error.message}`,
    );
  });
  const unreadable = (await Promise.all(read)).filter(Boolean);
  expect(unreadable).toEqual([]);
});

/**
 * Has to stand in the order of `sort()`, which puts capitals before small letters: `ARReceipt`
 * comes before `AcademicCampus`. The pieces are joined by one space, so a name added at the end of
 * a line needs none after it. Details such as `JournalLine` are absent because they have no
 * company column and are confined through their owner.
 */
const intendedModels = [
  "APBill APPayment ARInvoice ARReceipt AcademicCampus AcademicClass AcademicProgram AcademicSection",
  "AcademicStudent AcademicTerm Account AccountingPeriod Activity ActivityComment ActivityDependency ActivityLink",
  "ActivityReminder ApiCredential AttendanceDay AttendanceRegisterDay BankAccount BankCashMovement BankDeposit",
  "BankFeedConnection BankTransfer Budget BusinessAttachment BusinessCommand BusinessCommandRequest BusinessEvent",
  "BusinessNotification Campaign CampaignMember CashCount ConnectedWebsite Contact ContactClassification",
  "ContactSourceIdentity CrmCustomFieldDefinition CrmLead CrmOpportunity CrmOpportunityProduct CrmPipeline",
  "CrmPipelineStage CrmSource CrmStageHistory CrmTag Customer CustomerCreditMemo CustomerEmailPreference",
  "CustomerStatement Department DepartmentAccessGrant DeveloperApplication DeveloperApplicationRequestLog",
  "DocumentAttachment EmailMessage EmailSchedule EmailSenderGrant EmailSendingIdentity Employee",
  "EmployeeCompensation ExpenseReport FileAttachment FiscalYear FixedAsset GoogleContactConnection",
  "GoogleContactOAuthState GoogleOAuthRevocation InventoryCostLayer InventoryReservation InventoryTxn JournalEntry",
  "Lease Location ManagementReport PackageBuild PartsBrand PartsCompatibility PartsVehicleModel PartsWarrantyClaim",
  "PartsZone Party PartyAddress PartyContactPoint PartyRelationship PartyRole PartySourceIdentity PartyTag",
  "PaymentRun PayrollAdjustment PayrollCompanySettings PayrollItem PayrollPayLine PayrollRun PettyCashExpense",
  "PrintLayoutState ProcurementInvitation ProcurementRfq Product ProductCategory ProductComponent ProductUnit",
  "Project PurchaseRequisition PurchaseReturn ReportSchedule ReportScheduleOccurrence SafeCashExchange",
  "SalesCommissionAccrual SalesCommissionRule SalesDelivery SalesDeliveryLine SalesEstimate SalesEstimateLine",
  "SalesOrderDoc SalesOrderLine SalesPriceList SalesPriceListLine SalesReturn SalesTarget ServiceOrder SpendingPlan",
  "StockLot StockLotMovement StudentEnrollment SupermarketAisle SupermarketInventoryBatch",
  "SupermarketProductPlacement SupermarketRegister SupermarketStockCount SupplierPriceAgreement SupplierQuotation",
  "SupplierReceiptInspection SupportCategory SupportMessage SupportTicket TaxCode TaxNexus Team TeamMember",
  "TimeEntry TimetableEntry TransactionComment UniversityDepartment UniversityInstructor Vendor VendorCreditDoc",
  "VendorItemReceipt VendorItemReceiptLine VendorPurchaseOrder Warehouse WarehouseBin WebhookDelivery",
  "WebhookDeliveryAttempt WorkflowApprovalEvent WorkflowPolicy WorkflowRequest WorkspaceListEntry ZakatAssessment",
  "ZakatHolding ZakatMetalPrice",
].join(" ");

/** A model that names its company is confined to it. One that is missing here was not meant to, or has yet to be thought about. */
test("the models that are confined to a book are the intended ones", () => {
  expect(bookScopedModels(dataModel).join(" ")).toBe(intendedModels);
});

/**
 * The other company is made first and encloses the own one, so the own book is the selected one
 * while `work` runs.
 */
async function inTwoCompanies(work: (own: TestCompany, other: TestCompany & { recordId: number }) => Promise<void>) {
  await inNewCompany({}, async (other) => {
    const { legalEntityId } = other;
    // Written while the other company's book is still selected; from within the own book this
    // creation would be refused.
    const { id } = await database.department.create({ data: { name: "Theirs", legalEntityId } });
    await inNewCompany({}, (own) => work(own, { ...other, recordId: id }));
  });
}

test("records of another book can be neither read nor changed, nor taken over", () =>
  inTwoCompanies(async (own, other) => {
    const departments = database.department;
    // Without its company: the selected book completes it.
    const ours = await departments.create({ data: JSON.parse('{ "name": "Ours" }') });
    expect(ours.legalEntityId).toBe(own.legalEntityId);

    const theirs = { id: other.recordId };
    const { legalEntityId } = other;
    // The same company given as a relation, since a row may name it by column or by `connect` and
    // both ways have to be guarded.
    const legalEntity = { connect: { id: legalEntityId } };
    // Both texts must match what the book scoping throws, letter for letter.
    const foreign = "Record belongs to a different accounting book";
    const moved = "Cannot move a record between accounting books";
    // Reads and bulk changes simply find nothing, while a single update or delete fails with
    // P2025, Prisma's code for a record that was not found. Rows that name the other company are
    // refused before they reach the database. The search uses OR to show that a caller's own
    // condition cannot widen the confinement.
    const cases: [string, Promise<unknown>, unknown][] = [
      ["read", departments.findUnique({ where: theirs }), null],
      ["search", departments.findMany({ where: { OR: [theirs, { name: "Theirs" }] } }), []],
      ["count", departments.count({ where: theirs }), 0],
      ["update", departments.update({ where: theirs, data: { name: "Taken" } }), "P2025"],
      ["bulk update", departments.updateMany({ where: theirs, data: { name: "Taken" } }), { count: 0 }],
      ["delete", departments.delete({ where: theirs }), "P2025"],
      [
        "upsert",
        departments.upsert({ where: theirs, create: { ...theirs, name: "", legalEntityId }, update: {} }),
        foreign,
      ],
      ["create", departments.create({ data: { name: "", legalEntityId } }), foreign],
      ["create by relation", departments.create({ data: { name: "", legalEntity } }), foreign],
      ["bulk create", departments.createMany({ data: [{ name: "", legalEntityId }] }), foreign],
      ["move", departments.update({ where: { id: ours.id }, data: { legalEntityId: { set: legalEntityId } } }), moved],
      ["move by relation", departments.update({ where: { id: ours.id }, data: { legalEntity } }), moved],
    ];
    // Prisma's errors are told by their code, those of the scoping by their message, as they have
    // no code. A query that succeeds gives its result. All run together, which works because none
    // of them is expected to change a row.
    const outcomes = cases.map(async ([name, query]) => [
      name,
      await query.catch((error) => error.code ?? error.message),
    ]);
    // The name stays beside each outcome, so a failing comparison shows which case went wrong.
    expect(await Promise.all(outcomes)).toEqual(cases.map(([name, , expected]) => [name, expected]));
  }));

test("a row given by its relations is completed by one", () =>
  inNewCompany({}, async ({ legalEntityId, organizationId }) => {
    // A nested `create` is a relation, and Prisma does not take relations and plain foreign key
    // columns in one row. The scoping therefore has to add the company as `legalEntity.connect`
    // here, not as `legalEntityId`.
    const jurisdiction = { create: { organizationId, code: "KBL", name: "Kabul", country: "AF" } };
    // `JSON.parse` returns `any`, which lets a row without its company past the type checker.
    const data = JSON.parse(JSON.stringify({ code: "VAT", name: "VAT", jurisdiction }));
    expect(await database.taxCode.create({ data })).toMatchObject({ legalEntityId });
  }));

test("details belong to the book of the record that they are part of, also when the query is only awaited elsewhere", () =>
  inTwoCompanies(async (_own, { legalEntityId }) => {
    // A `TaxRate` has no company of its own, so what confines it is the company of its tax code.
    const data = { code: "VAT", name: "VAT", legalEntityId, rates: { create: { rate: 0.1, startDate: new Date() } } };
    // The query is made inside `run` but awaited outside it, where the own book is selected again.
    // Were the book looked up at that later moment, the row would be refused as another company's.
    const { id } = await bookRequestContext.run({ legalEntityId }, () => database.taxCode.create({ data }));
    // A function, so that each call makes a new query under the book selected at that time: none
    // in the own book, one in the other, one without any confinement.
    const count = () => database.taxRate.count({ where: { taxCodeId: id } });
    expect([
      await count(),
      await bookRequestContext.run({ legalEntityId }, count),
      await bookRequestContext.withoutScope(count),
    ]).toEqual([0, 1, 1]);
  }));

test("work bound to a transaction is undone with it, and offers no further transaction", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    // `runWithClient` makes `database` mean the transaction's client. Without it the department
    // would be written over another connection and outlast the rollback.
    const failure = database.$transaction((transaction) =>
      runWithClient(transaction, async () => {
        await database.department.create({ data: { name: "Undone", legalEntityId } });
        // Inside, `database` looks its properties up on the transaction client, which has no
        // `$transaction`; `isInTransaction` goes by that same absence. The slug is null because
        // none was passed on.
        expect([isInTransaction(), getActiveTenantSlug(), database.$transaction]).toEqual([true, null, undefined]);
        throw new Error("Too late");
      }),
    );
    await expect(failure).rejects.toThrow("Too late");
    // Back outside, the binding is gone, and the count covers the new company's book, where the
    // undone department would have been the sole one.
    expect([isInTransaction(), await database.department.count()]).toEqual([false, 0]);
  }));

test("prepared queries are run together or not at all, journals too", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    // Returns the query without awaiting it; `$transaction` needs it unstarted to run it with the
    // others.
    const draft = (entryNumber: string) =>
      database.journalEntry.create({ data: { legalEntityId, entryNumber, postingDate: new Date() } });
    // The third draft repeats number 1 and breaks the unique key, which Prisma reports as P2002.
    // The two before it must vanish as well, hence the count of 0.
    await expect(database.$transaction([draft("1"), draft("2"), draft("1")])).rejects.toMatchObject({ code: "P2002" });
    expect(await database.journalEntry.count()).toBe(0);
    // Number 1 is free again after the rollback. The count runs after the draft in the same
    // transaction and so already sees 1 entry.
    expect(await database.$transaction([draft("1"), database.journalEntry.count()])).toMatchObject([
      { legalEntityId },
      1,
    ]);
  }));

test("a cached currency is read anew inside a transaction and after any change of currencies", () =>
  inNewCompany({}, async ({ currencyIds }) => {
    const where = { id: currencyIds.USD };
    const symbol = () => database.currency.findUnique({ where }).then((currency) => currency?.symbol);
    expect(await symbol()).toBe("$");
    // Raw SQL changes the row without the cache noticing, so the next read still gives "$", which
    // proves that it came from the cache.
    await database.$executeRaw`UPDATE Currency SET symbol = 'US$' WHERE id = ${where.id}`;
    expect(await symbol()).toBe("$");
    // Within a transaction the row itself is read, and the symbol set by SQL appears.
    expect(await database.$transaction((transaction) => transaction.currency.findUnique({ where }))).toMatchObject({
      symbol: "US$",
    });
    // A change through the client drops the cached currency, so the read after it gives "USD" and
    // not the old "$".
    await database.currency.update({ where, data: { symbol: "USD" } });
    expect(await symbol()).toBe("USD");
  }));
