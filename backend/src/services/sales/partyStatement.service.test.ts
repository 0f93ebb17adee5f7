// The accounts of customers and vendors: what is open after which money, what a statement says, and what nobody may ask.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { newCustomer, newVendor } from "../../testing/contacts.js";
import { documentsIn } from "../../testing/documents.js";
import { setAfghaniRate } from "../../testing/journals.js";
import { requestsIn } from "../../testing/requests.js";
import { getPartyBalances, getPartyStatement } from "./partyStatement.service.js";

/**
 * What a case gets to write with: the document writers of the company, and a customer of its own
 * with two open invoices.
 */
type Account = ReturnType<typeof documentsIn> & {
  customerId: number;
  /** 100 dollars each, of January and February, both due at the end of March. */
  older: number;
  newer: number;
  AFN: number;
};

/**
 * More than one invoice of 100 and less than both, so that the rest has to go somewhere and the
 * order of settling shows.
 */
const march = { amount: 150, day: "2026-03-10" };
const returned = { amount: 40, day: "2026-03-05" };

/** What is open at the end of April: document, rest and days late. */
const cases: { money: string; write: (account: Account) => Promise<unknown>; open: [string, number, number][] }[] = [
  {
    money: "for no invoice in particular settles the oldest",
    // The older takes 100 of the 150 and the newer the other 50, which leaves 50 open. From the
    // end of March to the end of April it is 30 days late.
    write: ({ receipt, customerId }) => receipt({ customerId, ...march }),
    open: [["newer", 50, 30]],
  },
  {
    money: "for the newer settles that, and with the rest the older",
    // The same money as in the case before, but the named invoice goes first: 100 for the newer,
    // then 50 for the older, which keeps 50 open.
    write: ({ receipt, customerId, newer }) => receipt({ customerId, ...march, settles: [[newer, 100]] }),
    open: [["older", 50, 30]],
  },
  {
    money: "beyond what is owed is owed back",
    // The receipt names 120 for an invoice of 100. Both invoices together take 200 of the 250, and
    // the last 50 stay open as the receipt itself, 51 days after March 10.
    write: ({ receipt, customerId, older }) =>
      receipt({ customerId, day: "2026-03-10", amount: 250, settles: [[older, 120]] }),
    open: [["arReceipt", 50, 51]],
  },
  {
    money: "of May is not there yet",
    // Dated one day after the day asked for, so neither the receipt nor what it settles may count
    // yet.
    write: ({ receipt, customerId, newer }) =>
      receipt({ customerId, day: "2026-05-01", amount: 100, settles: [[newer, 100]] }),
    open: [
      ["older", 100, 30],
      ["newer", 100, 30],
    ],
  },
  {
    money: "that was voided never came",
    // The mark stands in the middle of the notes, so it has to be found there and not just at the
    // start or the end.
    write: ({ receipt, customerId, newer }) =>
      receipt({ customerId, ...march, notes: "Bounced [void] by the bank", settles: [[newer, 100]] }),
    open: [
      ["older", 100, 30],
      ["newer", 100, 30],
    ],
  },
  {
    money: "in afghanis for a dollar invoice does not pay for what was bought in afghanis",
    // The 7000 afghanis are worth 98 dollars but settle 100 of the newer invoice, which is closed
    // by the amount of the allocation. The later invoice of 5000 afghanis stays open in full and,
    // dated on the last day, is 0 days late.
    write: async ({ receipt, invoice, customerId, newer, AFN }) => {
      const afghanis = { customerId, currencyId: AFN, fxRate: 0.014 };
      await receipt({ ...afghanis, amount: 7000, day: "2026-03-10", settles: [[newer, 100]] });
      await invoice({ ...afghanis, amount: 5000, day: "2026-04-30" });
    },
    open: [
      ["older", 100, 30],
      ["arInvoice", 5000, 0],
    ],
  },
  {
    money: "comes after a return, which is for its own invoice",
    // The return takes 40 off the newer invoice, which it belongs to, and the receipt of 100 pays
    // the older one in full. That leaves 60.
    write: async ({ receipt, salesReturn, customerId, newer }) => {
      await salesReturn({ customerId, invoiceId: newer, ...returned });
      await receipt({ customerId, amount: 100, day: "2026-03-10" });
    },
    open: [["newer", 60, 30]],
  },
  {
    money: "is not a return that was taken back",
    // Taken back on the very day asked for, the return no longer counts, and both invoices are
    // open in full.
    write: ({ salesReturn, customerId, newer }) =>
      salesReturn({ customerId, invoiceId: newer, ...returned, voidedOn: "2026-04-30" }),
    open: [
      ["older", 100, 30],
      ["newer", 100, 30],
    ],
  },
  {
    money: "is a return that will be taken back",
    // Taken back one day later, the return still stands on the day asked for: 100 less 40 leaves
    // 60 on the newer. Together with the case before, this fixes the boundary to the day.
    write: ({ salesReturn, customerId, newer }) =>
      salesReturn({ customerId, invoiceId: newer, ...returned, voidedOn: "2026-05-01" }),
    open: [
      ["older", 100, 30],
      ["newer", 60, 30],
    ],
  },
  {
    money: "that the company owes counts too, less the cash paid at once",
    // The customer is a supplier here too. Of the bill of 100, 30 was paid in cash, and the
    // remaining 70 goes against the older invoice, which keeps 30 open.
    write: ({ bill, customerId }) => bill({ customerId, amount: 100, day: "2026-04-01", cashPaidAtBill: 30 }),
    open: [
      ["older", 30, 30],
      ["newer", 100, 30],
    ],
  },
];

test("money settles what it is for, then the oldest, and the list of balances agrees with each statement", () =>
  inNewCompany({}, async (company) => {
    // Without a rate, balanceRow would leave the open afghani invoice out of its items, and that
    // case would fail.
    await setAfghaniRate(company, "2026-01-01", "0.014");
    const documents = documentsIn(company, company.currencyIds.USD);
    const names = new Map<number | null, string>();
    // All cases share one company, each with its own customer, so a single list of balances
    // answers them all and also shows that accounts do not mix.
    for (const { money, write } of cases) {
      const { id: customerId } = await newCustomer(company, { name: money });
      // Both invoices fall due on the same day, so only their issue dates tell which is the
      // oldest.
      const due = "2026-03-31";
      const { id: older } = await documents.invoice({ customerId, amount: 100, day: "2026-01-01", due });
      const { id: newer } = await documents.invoice({ customerId, amount: 100, day: "2026-02-01", due });
      names.set(older, "older").set(newer, "newer");
      await write({ ...documents, customerId, older, newer, AFN: company.currencyIds.AFN });
    }

    const day = "2026-04-30";
    const { rows } = await getPartyBalances("customer", { asOfDate: day });
    // Only invoices are looked up by id, because a receipt can have the same id as an invoice.
    // Whatever is not one of the two prepared invoices shows its kind.
    const found = rows.map(({ name, openItems }) => ({
      money: name,
      open: openItems.map(({ kind, sourceId, remaining, daysOverdue }) => [
        (kind === "arInvoice" && names.get(sourceId)) || kind,
        remaining,
        daysOverdue,
      ]),
    }));
    const expected = cases.map(({ money, open }) => ({ money, open }));
    // The list comes ordered by name, and the customers are named after their cases, so the
    // expected cases are put in that order as well.
    expect(found).toEqual(expected.toSorted((a, b) => (a.money < b.money ? -1 : 1)));

    // The list and the statement reach their figures through separate functions, so every row is
    // compared with a statement up to the same day. The list keeps receivable aging under "aging",
    // the statement under "receivableInDisplay".
    for (const row of rows) {
      const { totals, aging, balanceState } = await getPartyStatement("customer", row.id, { toDate: day });
      const { netByCurrency, netInDisplay } = totals;
      expect({ netByCurrency, netInDisplay, balanceState, aging: aging.receivableInDisplay }).toEqual({
        netByCurrency: row.netByCurrency,
        netInDisplay: row.netInDisplay,
        balanceState: row.balanceState,
        aging: row.aging,
      });
    }
  }));

test("a statement carries its opening balance on, and says who had a part in each movement", () =>
  inNewCompany({}, async (company) => {
    const { invoice, receipt, bill, payment } = documentsIn(company, company.currencyIds.USD);
    const { id: customerId } = await newCustomer(company, { name: "Ahmad", companyName: "Ahmad & Sons" });
    const { id: vendorId } = await newVendor(company, { name: "Carpets" });
    const day = "2026-03-01";
    // One day before the period, so it must show up in the opening balance of 80 and not as a row.
    await invoice({ customerId, amount: 80, day: "2026-02-28" });
    // Paid on the spot, one invoice makes two rows: the balance goes from 80 to 110 and back to
    // 80.
    await invoice({ customerId, amount: 30, day, received: { amount: 30, worth: 30 } });
    // The first line of the notes is for the program; just the second may appear in the
    // description.
    await receipt({ customerId, amount: 10, day: "2026-03-02", notes: "settlementTarget:safe\nFor the roof" });
    const offset = `settlementTarget:offset\noffsetPartyKey:customer:${customerId}\noffsetPartyLabel:Ahmad`;
    // One receipt, two accounts: the vendor's goes down by 5 and the customer's, to whom the money
    // was passed on, goes up by 5.
    await receipt({ vendorId, amount: 5, day: "2026-03-03", notes: offset, passedOnTo: { customerId } });
    const transfer = (from: string) => `paymentType:persontoperson\ntransferFromKey:customer:${from}\nFor the door`;
    // The customer handed over the money for this payment, so 7 comes off the customer's account
    // and goes onto the vendor's.
    await payment({ vendorId, amount: 7, day: "2026-03-04", notes: transfer(String(customerId)), from: "1100" });
    // The key is the customer's id with a 1 behind it, say 51 for customer 5. A text search for
    // customer:5 finds it too, so this payment must be missing from the customer's rows, while the
    // vendor's row shows the bare number for want of a name.
    await payment({ vendorId, amount: 9, day: "2026-03-05", notes: transfer(`${customerId}1`), from: "1100" });
    await bill({ vendorId, amount: 100, day: "2026-03-06", cashPaidAtBill: 30 });
    // The notes point to a bill that does not exist; the payment must still count and say that its
    // bill is unavailable.
    await payment({ vendorId, amount: 3, day: "2026-03-07", notes: "Immediate payment at bill (lost)" });

    const rowsOf = async (type: "customer" | "vendor", id: number) => {
      const { opening, rows } = await getPartyStatement(type, id, { fromDate: day, toDate: "2026-03-31" });
      // Debit less credit gives one signed figure: above zero the party owes the company more,
      // below zero less.
      const shown = rows.map((row) => [row.typeLabel, row.description, row.debit - row.credit, row.balance]);
      return [opening.inDisplay, ...shown];
    };
    expect(await rowsOf("customer", customerId)).toEqual([
      80,
      ["Invoice", "", 30, 110],
      ["Received with invoice", "Received with invoice INV-2", -30, 80],
      ["Receipt", "For the roof", -10, 70],
      ["Transfer in", "Transfer from Carpets", 5, 75],
      ["Transfer out", "Transfer to Carpets · For the door", -7, 68],
    ]);
    // The vendor's balance runs the same way, so the final -56 is what the company owes: -5 + 7 +
    // 9 - 100 + 30 + 3.
    expect(await rowsOf("vendor", vendorId)).toEqual([
      0,
      ["Receipt", "", -5, -5],
      ["Payment", "Transfer from Ahmad & Sons · For the door", 7, 2],
      ["Payment", `Transfer from Customer #${customerId}1 · For the door`, 9, 11],
      ["Bill", "", -100, -89],
      ["Paid with bill", "Paid at bill", 30, -59],
      ["Paid with bill", "Paid with bill (source bill unavailable)", 3, -56],
    ]);
  }));

test("what cannot be shown is refused with a reason", () =>
  inNewCompany({}, async (company) => {
    // With the privilege for customers alone, the request for vendor balances below has to be
    // refused.
    const { ask } = await requestsIn(company, { privileges: ["customers.manage"] });
    const { id } = await newCustomer(company, { name: "Ahmad" });
    // The id exists, but in another company, and must be answered like one that does not exist.
    const foreign = await inNewCompany({}, (other) => newCustomer(other, { name: "Somebody else's" }));
    const outcome = async (path: string) => {
      const { status, body } = await ask("get", path);
      return `${status} ${body.message ?? ""}`.trim();
    };
    // No afghani rate is set in this test. Asking for dollars, in small letters, fails on the
    // other currency, and asking for afghanis fails on the display currency itself; without a wish
    // the gap is accepted and the answer is 200.
    const answers = {
      [`/customers/${id}/statement?displayCurrencyCode=usd`]: "422 Missing exchange rate for AFN",
      [`/customers/${id}/statement?displayCurrencyCode=AFN`]:
        "422 Missing exchange rate for the selected display currency",
      "/customers/balances?displayCurrencyCode=XYZ": "400 Display currency XYZ is not available",
      [`/customers/${id}/statement?fromDate=2026-02-02&toDate=2026-02-01`]: "400 fromDate must be on or before toDate",
      [`/customers/${id}/statement?toDate=soon`]: "400 toDate must be a valid date",
      [`/customers/${foreign.id}/statement`]: "404 Customer not found",
      "/customers/0/statement": "400 A valid id is required.",
      "/vendors/balances": '403 This action requires the "vendors.manage" privilege.',
      "/customers/balances": "200",
    };
    // The path stands on both sides of the comparison so that a failure names the request it
    // belongs to.
    for (const [path, expected] of Object.entries(answers))
      expect([path, await outcome(path)]).toEqual([path, expected]);
    // Comes last because it breaks the currency setup with which the same request was just
    // answered by 200.
    await database.legalEntity.update({ where: { id: company.legalEntityId }, data: { baseCurrencyId: null } });
    expect(await outcome("/customers/balances")).toBe("422 Legal entity currency setup is incomplete");
  }));
