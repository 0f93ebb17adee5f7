// What open foreign invoices and bills have gained or lost since their day.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { accountBalance, accountId, inNewCompany, type TestCompany } from "../../testing/company.js";
import { previewRevaluation } from "./fxRevaluation.service.js";
import { postRevaluation } from "./fxRevaluationPosting.service.js";
import { postReversalForEntry } from "./journalReversal.service.js";

/** A company in Kabul with a customer and a supplier abroad; 1 dollar is worth 70 afghanis, and 72 from the end of March. */
const inKabul = (work: (documents: ReturnType<typeof documentsOf>, company: TestCompany) => Promise<void>) =>
  inNewCompany({ baseCurrency: "AFN" }, async (company) => {
    const {
      organizationId,
      currencyIds: { AFN, USD },
    } = company;
    const pair = { organizationId, baseCurrencyId: AFN, quoteCurrencyId: USD };
    // Documents dated 1 February find 70 as the newest rate up to their day, and a revaluation on
    // 31 March finds 72, a gain of 2 afghanis per dollar. The 99 of the next day would show up in
    // the totals if a later rate were ever taken.
    await database.exchangeRate.createMany({
      data: [
        { ...pair, rateDate: new Date("2026-01-01"), rate: 70 },
        { ...pair, rateDate: new Date("2026-03-31"), rate: 72 },
        { ...pair, rateDate: new Date("2026-04-01"), rate: 99 },
      ],
    });
    await work(documentsOf(company), company);
  });

function documentsOf({ legalEntityId, currencyIds }: TestCompany) {
  const party = { legalEntityId, name: "Abroad Ltd" };
  const document = { legalEntityId, currencyId: currencyIds.USD, issueDate: new Date("2026-02-01") };
  // One counter serves invoices, bills, receipts and payments, so no number repeats within a
  // company. It also makes numbers depend on call order.
  let number = 0;
  return {
    // The overrides are spread last, so a test can replace the status, day, currency or customer
    // of an otherwise open dollar invoice.
    invoice: async (
      totalAmount: number,
      other: { status?: string; issueDate?: Date; currencyId?: number; customerId?: null } = {},
    ) => {
      const customer = await database.customer.create({
        data: { ...party, companyName: "", defaultCurrencyId: currencyIds.USD },
      });
      number += 1;
      return database.aRInvoice.create({
        data: {
          ...document,
          customerId: customer.id,
          invoiceNumber: `I-${number}`,
          status: "sent",
          totalAmount,
          ...other,
        },
      });
    },
    // The cash paid is only a figure on the bill; no payment record comes with it. A test that
    // wants one as well has to call pay.
    bill: async (totalAmount: number, cashPaidAtBill = 0) => {
      const vendor = await database.vendor.create({ data: party });
      number += 1;
      return database.aPBill.create({
        data: {
          ...document,
          vendorId: vendor.id,
          billNumber: `B-${number}`,
          status: "received",
          subtotal: totalAmount,
          totalAmount,
          cashPaidAtBill,
        },
      });
    },
    // The allocation covers the whole amount, and the notes are what can mark a receipt as void.
    receive: async (arInvoiceId: number, amount: number, notes?: string) => {
      number += 1;
      await database.aRReceipt.create({
        data: {
          legalEntityId,
          receiptNumber: `R-${number}`,
          receiptDate: new Date("2026-02-10"),
          currencyId: currencyIds.USD,
          amount,
          notes,
          allocations: { create: { arInvoiceId, amount } },
        },
      });
    },
    pay: async (apBillId: number, amount: number, notes?: string) => {
      number += 1;
      await database.aPPayment.create({
        data: {
          legalEntityId,
          paymentNumber: `P-${number}`,
          method: "cash",
          paymentDate: new Date("2026-02-10"),
          currencyId: currencyIds.USD,
          amount,
          notes,
          allocations: { create: { apBillId, amount } },
        },
      });
    },
  };
}

test("the open part of each foreign document counts, once, at the rates of its day and of the day asked for", () =>
  inKabul(async ({ invoice, bill, receive, pay }, { currencyIds }) => {
    // The voided receipt of 100 does not reduce the invoice: 1000 - 250 leaves 750 open, and 750 ×
    // (72 - 70) gives the gain of 1500.
    const sold = await invoice(1000);
    await receive(sold.id, 250);
    await receive(sold.id, 100, "Cheque bounced [void]");
    // The 200 in cash is already on the bill, so the payment with the immediate-payment note must
    // not be subtracted again: 500 - 200 - 100 leaves 200 open, and 200 × 2 gives 400. Counting it
    // twice would leave nothing open.
    const bought = await bill(500, 200);
    await pay(bought.id, 200, "Immediate payment at bill B-2");
    await pay(bought.id, 100);
    // Issued a day before the first saved rate, so it has no booked rate and must be reported as
    // skipped instead of being valued at a guess.
    const early = await invoice(10, { issueDate: new Date("2025-12-31") });
    // This invoice and the next three each break one condition: already paid, without a customer,
    // issued after the day asked for, or in the base currency. They must appear neither in the
    // count nor among the skipped.
    await invoice(10, { status: "paid" });
    await invoice(10, { customerId: null });
    await invoice(10, { issueDate: new Date("2026-04-01") });
    await invoice(10, { currencyId: currencyIds.AFN });

    const preview = await previewRevaluation({ asOf: "2026-03-31" });
    // A higher dollar raises what is owed to the company and what it owes alike, so the net is
    // 1500 - 400 = 1100. The skipped invoice is left out of the document count.
    expect(preview).toMatchObject({
      baseCurrencyCode: "AFN",
      arDelta: 1500,
      apDelta: 400,
      netAdjustment: 1100,
      documentCount: 2,
      skipped: [{ kind: "ar", id: early.id, currency: "USD", reason: "missing exchange rate" }],
    });
    expect(preview.details).toMatchObject([
      { kind: "ar", id: sold.id, foreignBalance: 750, bookedRate: 70, currentRate: 72, bookedBase: 52500, delta: 1500 },
      { kind: "ap", id: bought.id, foreignBalance: 200, delta: 400 },
    ]);
    // In Kabul the day ends before it does in the ledger's own calendar.
    expect(preview.asOf.toISOString()).toBe("2026-03-31T19:29:59.999Z");
    await expect(previewRevaluation({ asOf: "someday" })).rejects.toMatchObject({ status: 400 });
  }));

test("a day is revalued once: a second run adds only what has changed, also after the reversal of the day after", () =>
  inKabul(async ({ invoice, bill }) => {
    await invoice(15);
    await bill(25);
    // Balances are debits less credits: receivables, payables, and the account that takes both the
    // gain and the loss.
    const balances = () =>
      Promise.all(["1100", "2000", "7200"].map(async (code) => accountBalance(await accountId(code))));
    const post = () => postRevaluation({ asOf: "2026-03-31" });
    // The two runs start together, so this also covers a race: exactly one may post, and the other
    // must find nothing left to add.
    const results = await Promise.all([post(), post()]);
    expect(results.map(({ posted }) => posted).sort()).toEqual([false, true]);
    // Receivables rise by 15 × 2 = 30 and payables by 25 × 2 = 50, shown negative as a credit. The
    // remaining account takes -30 + 50 = 20, a net loss.
    expect(await balances()).toEqual([30, -50, 20]);

    const journal = await database.journalEntry.findFirstOrThrow({ include: { lines: { orderBy: { id: "asc" } } } });
    expect(journal).toMatchObject({
      description: "Unrealized FX revaluation — 2026-03-31",
      referenceType: "fxRevaluation",
      lines: [
        { memo: "FX revaluation 2026-03-31" },
        { memo: "FX revaluation 2026-03-31 — AR gain" },
        { memo: "FX revaluation 2026-03-31" },
        { memo: "FX revaluation 2026-03-31 — AP loss" },
      ],
    });
    // The reversal is dated 1 April, outside the revalued day. If the next run took it into
    // account for 31 March, it would see the adjustment as undone and post it again.
    await database.$transaction((transaction) =>
      postReversalForEntry(transaction, journal, {
        legalEntityId: journal.legalEntityId,
        referenceType: "autoReversal",
        referenceId: journal.id,
        reversalDate: "2026-04-01",
      }),
    );
    expect((await post()).posted).toBe(false);
    // One more dollar is open, so the third posting carries only its 1 × 2 = 2, not the earlier
    // amounts.
    await invoice(1);
    expect(await post()).toMatchObject({ posted: true, netAdjustment: 2 });
  }));
