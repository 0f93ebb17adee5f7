// The control accounts against their sub-ledgers: what belongs together agrees to the cent, and what does not shows.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { accountId, inNewCompany, type TestCompany } from "../../testing/company.js";
import { writeJournal } from "../../testing/journals.js";
import { createJournalWithAutoReverse, triggerAutoReversals } from "./autoReversal.service.js";
import { createAccount } from "./chartOfAccounts.service.js";
import { getFinanceKpis } from "./financeKpis.service.js";
import { getSubledgerReconciliation } from "./subledgerReconciliation.service.js";
import { getSuspenseBalances } from "./suspenseBalances.service.js";

/**
 * One amount on both sides keeps the entry balanced. Extra fields such as currency and rate go on
 * both lines, so it balances in the base currency too.
 */
const sale = (amount: string, more = {}) => [
  { code: "1100", debit: amount, ...more },
  { code: "4000", credit: amount, ...more },
];
/**
 * The mirror image of a sale, which takes the same amount off the control account again.
 */
const undone = (amount: string, more = {}) => [
  { code: "4000", debit: amount, ...more },
  { code: "1100", credit: amount, ...more },
];
/**
 * The reference type decides under which component the reconciliation counts an entry. The
 * document behind the number need not exist: this test file posts such entries without creating
 * any invoice, and their lines then count in the base currency unless they name another.
 */
const post = (
  company: TestCompany,
  referenceType: string,
  lines: Parameters<typeof writeJournal>[2],
  referenceId = 1,
  day = "2026-03-01",
) => writeJournal(company, day, lines, { referenceType, referenceId });

// Up to 31 March the documents make 100 + 14.29 - 100 + 120 + 5 - 5 = 134.29. The receipt takes
// off 20, which leaves 114.29.
test("documents, payments, corrections and revaluations make up the control accounts", () =>
  inNewCompany({}, async (company) => {
    const { AFN } = company.currencyIds;
    // 999.99 at this rate is 14.2856, which is posted as 14.29. The cents come out right only if
    // the line is rounded before it is added.
    const rated = { currencyId: AFN, fxRate: "0.014285714286" };
    await post(company, "arInvoice", sale("100"));
    await post(company, "arInvoice", sale("999.99", rated), 2);
    // The ending is cut off before the kind is looked up, so the reversal of a revision lowers the
    // documents just as the plain reversal further down does.
    await post(company, "arInvoiceRevisionReversal", undone("100"), 7);
    await post(company, "arInvoice", sale("120"));
    await post(company, "arInvoice", sale("5"), 3);
    await post(company, "arInvoiceReversal", undone("5"), 3);
    await post(company, "arReceipt", [
      { code: "1000", debit: "20" },
      { code: "1100", credit: "20" },
    ]);
    await post(company, "apBill", [
      { code: "6100", debit: "70" },
      { code: "2000", credit: "70" },
    ]);
    // Dated after both cut-offs, so this 1 must show up neither in the sub-ledger nor in the
    // control account.
    await post(company, "arInvoice", sale("1"), 9, "2026-04-01");
    // On 10 March the revaluation still stands and adds its 3: 134.29 - 20 + 3 = 117.29. Its
    // reversal is dated one day later.
    await createJournalWithAutoReverse({
      ...{ postingDate: "2026-03-10", autoReverseDate: "2026-03-11", postNow: true, referenceType: "fxRevaluation" },
      lines: [
        { accountId: await accountId("1100"), debit: 3 },
        { accountId: await accountId("7100"), credit: 3 },
      ],
    });
    const asOf = (day: string) => getSubledgerReconciliation({ asOf: day });
    expect((await asOf("2026-03-10")).ar).toMatchObject({
      subledger: 117.29,
      difference: 0,
      components: { revaluations: 3 },
    });
    // The reversals must be posted before the second reading. One counts under the kind of the
    // entry it undoes, so the revaluations return from 3 to 0 and the credit is not left over as a
    // difference.
    await triggerAutoReversals();
    const { ar, ap, isComplete } = await asOf("2026-03-31");
    expect(isComplete).toBe(true);
    expect(ar).toMatchObject({
      subledger: 114.29,
      glControl: 114.29,
      difference: 0,
      isReconciled: true,
      components: { documents: 134.29, settlements: -20, revaluations: 0 },
    });
    expect(ap).toMatchObject({ subledger: 70, glControl: 70, isReconciled: true });

    // An entry without a reference type reaches the control account but no component. The ledger
    // is then 114.31 against 114.29, and a difference of exactly 0.02 is still tolerated.
    await writeJournal(company, "2026-03-20", sale("0.02"));
    expect((await asOf("2026-03-31")).ar).toMatchObject({ difference: -0.02, isReconciled: true });
    // The sub-ledger stays where it was while the ledger grows by 100, so the two differences add
    // up to -100.02.
    await writeJournal(company, "2026-03-20", sale("100"));
    expect((await asOf("2026-03-31")).ar).toMatchObject({
      subledger: 114.29,
      difference: -100.02,
      isReconciled: false,
    });
  }));

test("one side without a rate says so, and leaves the other alone", () =>
  inNewCompany({}, async (company) => {
    // The lines name a foreign currency but carry no rate. Only the first is on a control account,
    // so it is the only one reported; the revenue line is not read at all.
    const { lines } = await post(company, "arInvoice", sale("100", { currencyId: company.currencyIds.AFN }), 5);
    await post(company, "apBill", [
      { code: "6100", debit: "70" },
      { code: "2000", credit: "70" },
    ]);
    const { ar, ap, missingRates, isComplete } = await getSubledgerReconciliation();
    expect({ isComplete, missingRates }).toEqual({
      isComplete: false,
      missingRates: [
        {
          ...{ side: "ar", lineId: lines[0]?.id, referenceType: "arInvoice", referenceId: 5 },
          ...{
            currencyId: company.currencyIds.AFN,
            currencyCode: "AFN",
            reason: "missing historical functional-currency rate",
          },
        },
      ],
    });
    // With one line unvalued, a sum would look complete without being so. That side therefore
    // answers null and counts as not reconciled, while the bill of 70 still agrees on the other.
    expect([ar.subledger, ar.difference, ar.components, ar.isReconciled, ap.isReconciled]).toEqual([
      null,
      null,
      null,
      false,
      true,
    ]);
  }));

test("documents are counted in their own currencies, without what was voided or taken back", () =>
  inNewCompany({}, async ({ legalEntityId, currencyIds: { USD, AFN } }) => {
    const customer = await database.customer.create({
      data: { legalEntityId, name: "Acme", companyName: "", defaultCurrencyId: USD },
    });
    // The status is the only thing that takes an invoice out of the count; the voided one below is
    // otherwise like the rest.
    const invoice = (invoiceNumber: string, currencyId: number, totalAmount: number, status = "sent") =>
      database.aRInvoice.create({
        data: { legalEntityId, invoiceNumber, currencyId, totalAmount, status, issueDate: new Date("2026-03-01") },
      });
    // A receipt created without a direction is expected among the inbound ones.
    const receipt = (receiptNumber: string, amount: number, more = {}) =>
      database.aRReceipt.create({
        data: {
          legalEntityId,
          receiptNumber,
          amount,
          currencyId: USD,
          customerId: customer.id,
          receiptDate: new Date("2026-03-02"),
          ...more,
        },
      });
    const [first, second] = [await invoice("1", USD, 100), await invoice("2", AFN, 700)];
    await invoice("3", USD, 50, "voided");
    // Two of these count: 40 inbound and 5 outbound. The second is void by the mark in its notes,
    // though the mark is not on their first line.
    const [paid, voided, refund] = [
      await receipt("1", 40),
      await receipt("2", 10, { notes: "x\n[VOID]" }),
      await receipt("3", 5, { direction: "outbound" }),
    ];
    // Without a customer a receipt is not a settlement of this side, so the count stays at 2 and
    // the 9 appears nowhere.
    await receipt("4", 9, { customerId: null });
    const allocate = (arReceiptId: number, arInvoiceId: number, amount: number, reversedAt: Date | null = null) =>
      database.paymentAllocation.create({ data: { arReceiptId, arInvoiceId, amount, reversedAt } });
    // Of the three allocations to the first invoice only this 30 holds: the 3 is reversed and the
    // 10 comes from the void receipt. That leaves 100 - 30 = 70 open.
    await allocate(paid.id, first.id, 30);
    // The amount is in the currency of the invoice, AFN, although the receipt is in USD: 700 - 70
    // = 630 stays open.
    await allocate(paid.id, second.id, 70);
    await allocate(paid.id, first.id, 3, new Date());
    await allocate(voided.id, first.id, 10);
    expect(refund.direction).toBe("outbound");
    expect((await getSubledgerReconciliation()).ar.sourceCurrencies).toEqual({
      documents: [
        { currencyCode: "AFN", documentCount: 1, originalAmount: 700, allocatedAmount: 70, openAmount: 630 },
        { currencyCode: "USD", documentCount: 1, originalAmount: 100, allocatedAmount: 30, openAmount: 70 },
      ],
      settlements: [{ currencyCode: "USD", settlementCount: 2, inboundAmount: 40, outboundAmount: 5 }],
      allocationDocumentCurrencies: [
        { currencyCode: "AFN", amount: 70 },
        { currencyCode: "USD", amount: 30 },
      ],
    });
  }));

test("what should be cleared comes with the largest first, and the figures of the day from the control accounts", () =>
  inNewCompany({}, async (company) => {
    // The hyphen is matched by the dot in the pattern for such names. The next account has a
    // fitting name as well, but is inactive and must not be listed.
    await createAccount({ code: "1990", name: "Cash in-transit", type: "asset" });
    await createAccount({ code: "1991", name: "Old suspense", type: "asset", isActive: false });
    await writeJournal(company, "2026-03-01", [
      { code: "1990", debit: "5" },
      { code: "2220", credit: "5" },
    ]);
    await writeJournal(company, "2026-03-01", [
      { code: "2220", credit: "3" },
      { code: "1200", debit: "3" },
    ]);
    // Ordered by size without regard to sign, so -8 (credits of 5 and 3) comes before 5. An
    // account that nothing was posted to is listed too, with a balance of 0.
    expect(
      (await getSuspenseBalances()).map(({ accountCode, netBalance, hasBalance }) => [
        accountCode,
        netBalance,
        hasBalance,
      ]),
    ).toEqual([
      ["2220", -8, true],
      ["1990", 5, true],
      ["1230", 0, false],
    ]);

    // The receivables end up 50 in credit and are shown as 0 outstanding, not as a negative
    // amount. Working capital is then 3 + 0 - 7.5 = -4.5, the 3 being what was posted to 1200
    // above.
    await writeJournal(company, "2026-03-01", [
      { code: "1100", credit: "50" },
      { code: "2000", credit: "7.5" },
      { code: "1000", debit: "57.5" },
    ]);
    expect(await getFinanceKpis()).toEqual({
      ...{ inventoryValue: 3, arOutstanding: 0, apOutstanding: 7.5, netWorkingCapital: -4.5 },
      ...{ currencyCode: "USD", skippedFxLines: 0, counts: { products: 0 } },
    });
    // Without an active inventory account the figures are refused, instead of showing an inventory
    // of 0.
    await database.account.updateMany({ where: { code: "1200" }, data: { isActive: false } });
    await expect(getFinanceKpis()).rejects.toMatchObject({ status: 422, code: "INVENTORY_ACCOUNT_REQUIRED" });
    // The inventory account is still inactive here, so the expected code also shows that a line
    // without a rate is reported ahead of it.
    await writeJournal(company, "2026-03-01", sale("1", { currencyId: company.currencyIds.AFN }));
    await expect(getFinanceKpis()).rejects.toMatchObject({ status: 422, code: "REPORT_INCOMPLETE" });
  }));
