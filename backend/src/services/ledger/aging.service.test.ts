// What customers owe and vendors are owed, told by their documents and by the control accounts: to the cent, and on every day.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany, type TestCompany } from "../../testing/company.js";
import { newCustomer, newVendor } from "../../testing/contacts.js";
import { documentsIn } from "../../testing/documents.js";
import { setAfghaniRate } from "../../testing/journals.js";
import { requestsIn } from "../../testing/requests.js";
import { getPartyBalances } from "../sales/partyStatement.service.js";
import { type AgingSide, getAging } from "./aging.service.js";
import { getSubledgerReconciliation } from "./subledgerReconciliation.service.js";
import { getTrialBalance } from "./trialBalance.service.js";

/** A company in Kabul that also deals in dollars, and in euros, for which it has no rate of its own. */
async function fillBooks(company: TestCompany) {
  const { organizationId, currencyIds } = company;
  const { AFN, USD } = currencyIds;
  // The euro gets no exchange rate here. The rate of 77 on its invoice does not help the report,
  // which must list those 5 euros as unconverted.
  const euro = await database.currency.create({ data: { organizationId, code: "EUR", name: "Euro", symbol: "€" } });
  await database.exchangeRate.create({
    data: { organizationId, baseCurrencyId: AFN, quoteCurrencyId: USD, rateDate: new Date("2026-01-01"), rate: 70 },
  });
  const dollars = { currencyId: USD, fxRate: 70 };
  const euros = { currencyId: euro.id, fxRate: 77 };
  const { invoice, bill, receipt, payment, salesReturn } = documentsIn(company, AFN);
  const { id: customerId } = await newCustomer(company, { name: "Ahmad" });
  const { id: otherId } = await newCustomer(company, { name: "Baran" });
  const { id: vendorId } = await newVendor(company, { name: "Carpets" });

  // The order of the calls matters: the report test expects numbers such as INV-3, RCPT-12 and
  // BILL-15, so a document put in between would shift them.
  const first = await invoice({ customerId, amount: 1000.01, day: "2026-01-10", due: "2026-01-31" });
  // Without a due date the report shows the day of the document instead, here 10 January.
  await invoice({ customerId, amount: 0.01, day: "2026-01-10" });
  await invoice({ customerId, amount: 33.33, day: "2026-02-01", due: "2026-03-20", ...dollars });
  // 700 afghanis settle 10 dollars at 70, so the invoice paid with them must leave no row in the
  // report.
  const received = { amount: 700, worth: 10, currencyId: AFN, fxRate: 1 };
  await invoice({ customerId, amount: 10, day: "2026-02-01", received, ...dollars });
  await invoice({ customerId: otherId, amount: 5, day: "2026-02-02", ...euros });
  await invoice({ customerId, amount: 77, day: "2026-02-03", status: "voided" });
  await salesReturn({ customerId, invoiceId: first.id, amount: 100, day: "2026-02-05" });
  // The return is voided a month after it was made, so the balances are checked on days before and
  // after the voiding, and the report of 22 March must leave it out.
  await salesReturn({ customerId, invoiceId: first.id, amount: 50, day: "2026-02-06", voidedOn: "2026-03-05" });
  // The mark in the notes makes this receipt void, though it names an invoice. INV-1 stays at
  // 1000.01 - 100 - 300 = 600.01, without these 9.
  await receipt({ customerId, amount: 9, day: "2026-02-10", notes: "Wrong person\n[VOID]", settles: [[first.id, 9]] });
  // Half past one at night in Kabul, when London still has the day before.
  await receipt({ customerId, amount: 300, day: "2026-03-21T21:00:00Z" });
  const offset = `settlementTarget:offset\noffsetPartyKey:customer:${otherId}\noffsetPartyLabel:Baran`;
  // Money from the vendor that goes to Baran's account: the same 20 is then open on both sides, as
  // payable to Carpets and receivable from Baran.
  await receipt({ vendorId, amount: 20, day: "2026-03-22", notes: offset, passedOnTo: { customerId: otherId } });

  // Of the 400, 150 is paid with the bill and 60 by the later payment, which leaves the 190 that
  // the report expects.
  await bill({ vendorId, amount: 400, day: "2026-01-15", cashPaidAtBill: 150 });
  await bill({ vendorId, amount: 2.5, day: "2026-03-20", ...dollars });
  await payment({ vendorId, amount: 60, day: "2026-03-02" });
}

test("the accounts of customers and vendors come to what their control accounts hold, on every day", () =>
  inNewCompany({ baseCurrency: "AFN" }, async (company) => {
    await fillBooks(company);
    // 21 and 22 March stand on either side of the receipt made after midnight in Kabul: a day cut
    // in UTC would count it too early.
    for (const day of ["2026-01-12", "2026-02-05", "2026-02-28", "2026-03-21", "2026-03-22", "2026-12-31"]) {
      const [customers, vendors, trialBalance, reconciliation] = [
        await getPartyBalances("customer", { asOfDate: day }),
        await getPartyBalances("vendor", { asOfDate: day }),
        await getTrialBalance({ toDate: day }),
        await getSubledgerReconciliation({ asOf: day }),
      ];
      // A currency turns up once for each party that has it, so the amounts must be added;
      // building an object straight from the pairs would keep the last one alone.
      const accounts = sumByCurrency(
        [...customers.rows, ...vendors.rows].flatMap(({ netByCurrency }) => Object.entries(netByCurrency)),
      );
      const controls = trialBalance.rows.filter(({ code }) => ["1100", "2000"].includes(code));
      const held = sumByCurrency(controls.map(({ currencyCode, balance }) => [currencyCode, balance]));
      // The day stands on both sides so that a failure shows which one it was.
      expect({ day, ...accounts }).toEqual({ day, ...held });
      expect([day, reconciliation.ar.difference, reconciliation.ap.difference]).toEqual([day, 0, 0]);
    }
  }));

test("the report has a row for each open document, and its buckets are the sums of them", () =>
  inNewCompany({ baseCurrency: "AFN" }, async (company) => {
    await fillBooks(company);
    const { ask } = await requestsIn(company, { privileges: ["reports.view"] });
    const { body } = await ask("get", "/gl/aging?asOfDate=2026-03-22");
    // The day ends at 19:29:59.999 UTC, the last millisecond before midnight in Kabul. The total
    // of 2953.12 is 20 + 2333.10 + 600.01 + 0.01; the 5 euros are not in it.
    expect(body).toMatchObject({
      ...{ asOfDate: "2026-03-22T19:29:59.999Z", timezone: "Asia/Kabul", currencyCode: "AFN" },
      unconvertedCurrencies: ["EUR"],
      ar: {
        total: 2953.12,
        buckets: { current: 20, d1_30: 2333.1, d31_60: 600.01, d61_90: 0.01, d90_plus: 0 },
        unconvertedNative: [{ currencyCode: "EUR", amount: 5 }],
      },
      ap: { total: 385, buckets: { current: 20, d1_30: 175, d61_90: 190 }, unconvertedNative: [] },
    });
    const rows = (side: AgingSide) =>
      side.rows.map((row) => [row.partyName, row.documentNumber, row.dueDate, row.openBalance, row.sourceCurrencyCode]);
    // The order counts too. INV-1 is 50 days past due on 22 March and INV-2 is 71, hence their
    // different buckets; INV-3 is 33.33 dollars at 70.
    expect(rows(body.ar)).toEqual([
      ["Ahmad", "INV-1", "2026-01-31", 600.01, "AFN"],
      ["Ahmad", "INV-2", "2026-01-10", 0.01, "AFN"],
      ["Ahmad", "INV-3", "2026-03-20", 2333.1, "USD"],
      ["Baran", "RCPT-12", "2026-03-22", 20, "AFN"],
    ]);
    expect(rows(body.ap)).toEqual([
      ["Carpets", "BILL-13", "2026-01-15", 190, "AFN"],
      ["Carpets", "BILL-15", "2026-03-20", 175, "USD"],
      ["Carpets", "RCPT-12", "2026-03-22", 20, "AFN"],
    ]);
    // 30 February has the form of a day but is not one, and the message must name the parameter
    // that was asked with.
    const refused = await ask("get", "/gl/aging?asOfDate=2026-02-30");
    expect([refused.status, refused.body.message]).toEqual([
      400,
      "asOfDate must be a valid YYYY-MM-DD accounting date",
    ]);
  }));

test("the largest row takes the cent by which converted rows miss their bucket", () =>
  inNewCompany({}, async (company) => {
    const { invoice } = documentsIn(company, company.currencyIds.USD);
    const { id: customerId } = await newCustomer(company, { name: "Ahmad" });
    await setAfghaniRate(company, "2026-01-01", "2.002");
    const afghanis = { currencyId: company.currencyIds.AFN, fxRate: 2.002 };
    // Each invoice is worth 2.5 × 2.002 = 5.005, together 10.01, while the rows come to 5 each.
    // Both are one or two days late and share a bucket, so one row must take the missing cent; as
    // they are equal, it is the first.
    for (const day of ["2026-03-01", "2026-03-02"]) await invoice({ customerId, amount: 2.5, day, ...afghanis });
    const { ar } = await getAging({ asOfDate: "2026-03-03" });
    expect([ar.total, ar.rows.map(({ openBalance }) => openBalance)]).toEqual([10.01, [5.01, 5]]);
  }));

function sumByCurrency(amounts: readonly [string, number][]): Record<string, number> {
  const cents: Record<string, number> = {};
  // Rounded to whole cents before adding, so that binary fractions cannot pile up and spoil an
  // exact comparison.
  for (const [code, amount] of amounts) cents[code] = (cents[code] ?? 0) + Math.round(amount * 100);
  // A currency that cancels out is dropped, since one side may list it with zero where the other
  // does not have it at all.
  return Object.fromEntries(Object.entries(cents).filter(([, sum]) => sum !== 0));
}
