// What a person gets to see of what is known about them, and what is left once they asked to be forgotten.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany, type TestCompany } from "../../testing/company.js";
import { withSecurityPolicy } from "../../testing/people.js";
import { requestsIn } from "../../testing/requests.js";

/**
 * Creates a customer with all these fields filled in and sends export and erase requests for it,
 * first as an officer of the same company, then from another company and as a cashier. The object
 * serves twice: as the data to store, and as the list of fields that must be emptied by the
 * erasure.
 */
const known = {
  ...{
    name: "Laila",
    companyName: "Laila & Sons",
    fatherName: "Karim",
    nationalId: "1400-1",
    taxId: "77",
    email: "l@example.com",
  },
  ...{ phone1: "1", phone2: "2", phone3: "3", phone4: "4", whatsapp: "5", address: "Street", city: "Kabul" },
  ...{ province: "Kabul", country: "AF", postalCode: "1001", notes: "Likes tea" },
};

/**
 * Runs the work in a new company that has this customer. The credit limit is kept out of known
 * because it has to survive the erasure.
 */
async function withCustomer(work: (company: TestCompany, customerId: number) => Promise<void>) {
  await inNewCompany({}, async (company) => {
    const { legalEntityId, currencyIds } = company;
    const data = { ...known, legalEntityId, defaultCurrencyId: currencyIds.AFN, creditLimit: 500 };
    const { id } = await database.customer.create({ data });
    await withSecurityPolicy({ exportRequiresStepUp: false }, () => work(company, id));
  });
}

const officer = { privileges: ["system.configure", "customers.manage"] };

test("a customer's data is exported whole, and erased but for what the books need", () =>
  withCustomer(async (company, customerId) => {
    const { legalEntityId, currencyIds } = company;
    // The amount goes in as the decimal text 12.30 and is expected back as the number 12.3.
    const invoice = { invoiceNumber: "INV-1", issueDate: new Date("2026-01-02"), totalAmount: "12.30", status: "sent" };
    await database.aRInvoice.create({ data: { ...invoice, legalEntityId, customerId, currencyId: currencyIds.AFN } });
    const { ask } = await requestsIn(company, officer);
    const exported = (await ask("get", `/admin/gdpr/export?customerId=${customerId}`)).body;
    expect(exported).toMatchObject({ legalEntityId, customer: known, vendor: null, bills: [] });
    // toEqual lets no further field through, so an invoice in the export shows these five and
    // nothing else.
    expect(exported.invoices).toEqual([
      {
        id: expect.any(Number),
        invoiceNumber: "INV-1",
        issueDate: "2026-01-02T00:00:00.000Z",
        totalAmount: 12.3,
        status: "sent",
      },
    ]);

    // The leading zero shows that the id is read as a number: 07 means customer 7, and the
    // confirmation has to name it without the zero.
    const erase = (confirmation: unknown) =>
      ask("post", "/admin/gdpr/erase", { customerId: `0${customerId}`, confirmation });
    // Lower case does not count as a confirmation, and the answer spells out the sentence to type.
    expect((await erase(`erase customer ${customerId}`)).body).toMatchObject({
      code: "GDPR_ERASURE_CONFIRMATION_REQUIRED",
      message: `Type "ERASE CUSTOMER ${customerId}" to confirm irreversible erasure`,
    });
    // Spaces around the sentence are forgiven.
    expect((await erase(` ERASE CUSTOMER ${customerId} `)).body).toEqual({
      ...{ ok: true, kind: "customer", id: customerId, legalEntityId, confirmed: true },
    });
    const left = await database.customer.findUnique({ where: { id: customerId } });
    // Every field of known is expected to be null, and the two names are then overridden below, as
    // they hold Redacted instead.
    const emptied = Object.fromEntries(Object.keys(known).map((name) => [name, null]));
    expect(left).toMatchObject({ ...emptied, name: "Redacted", companyName: "Redacted", isActive: true });
    // The customer row stays with its credit limit, and so does the invoice that refers to it. The
    // limit is read back as a decimal, hence the Number.
    expect([Number(left?.creditLimit), await database.aRInvoice.count({ where: { customerId } })]).toEqual([500, 1]);
  }));

test("other companies' people, wrong numbers and other users get nothing", () =>
  withCustomer(async (_company, customerId) =>
    inNewCompany({}, async (company) => {
      // This officer belongs to the inner company, while the customer belongs to the outer one.
      const { ask } = await requestsIn(company, officer);
      const { ask: askAsCashier } = await requestsIn(company, { role: "cashier" });
      // The sentence fits the customer, so it cannot be the reason for a refusal below.
      const confirmation = `ERASE CUSTOMER ${customerId}`;
      const answers = [
        await ask("get", `/admin/gdpr/export?customerId=${customerId}`),
        await ask("post", "/admin/gdpr/erase", { customerId, confirmation }),
        await ask("post", "/admin/gdpr/erase", { confirmation }),
        await ask("get", "/admin/gdpr/export?vendorId=1%20OR%201"),
        await ask("post", "/admin/gdpr/erase", { customerId: { gt: 0 }, confirmation }),
        await askAsCashier("get", `/admin/gdpr/export?customerId=${customerId}`),
      ];
      // From another company the customer looks as if it did not exist, hence 404. The next three
      // give no id, more than a number, and an object in place of one. The cashier lacks the
      // privileges, so even a well-formed request gets 403.
      expect(answers.map(({ status }) => status)).toEqual([404, 404, 400, 400, 400, 403]);
    }),
  ));
