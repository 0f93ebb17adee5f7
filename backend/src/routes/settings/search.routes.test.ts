// What the quick search shows, and to whom.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { ensureFullSetup } from "../../services/frame/setup.service.js";
import { createBook, resolveBook } from "../../services/ledger/book.service.js";
import { clientAt } from "../../testing/clients.js";
import { inNewCompany } from "../../testing/company.js";
import { writeJournal } from "../../testing/journals.js";
import { newPerson } from "../../testing/people.js";
import { requestsIn } from "../../testing/requests.js";

// Sets up records that share a word and searches for them as people with different privileges,
// since the answer depends on who asks. The first test covers accounts, invoices, receipts and
// journals, together with the search text itself. The second covers contacts, and the third a book
// locked by a password. The first two work in a new company; the last uses the full setup and its
// primary book.
test("each record is found by those whose pages show it, newest first", () =>
  inNewCompany({}, async (company) => {
    const { legalEntityId, organizationId, currencyIds } = company;
    // The yen has no decimals, so its invoice must read 1,234,567, while the receipt in AFN reads
    // 1,000.50.
    const yen = await database.currency.create({ data: { organizationId, code: "JPY", name: "Yen", precision: 0 } });
    const customer = await database.customer.create({
      data: { legalEntityId, name: "Zarghona", companyName: "", defaultCurrencyId: currencyIds.USD },
    });
    await database.aRInvoice.create({
      data: {
        ...{ legalEntityId, customerId: customer.id, invoiceNumber: "INV-1", status: "sent", currencyId: yen.id },
        ...{ issueDate: new Date(), totalAmount: "1234567" },
      },
    });
    await database.aRReceipt.create({
      data: {
        ...{ legalEntityId, customerId: customer.id, receiptNumber: "RCPT-1", currencyId: currencyIds.AFN },
        ...{ receiptDate: new Date(), method: "cash", amount: "1000.5" },
      },
    });
    // Six accounts match but five are shown. Newest first, that is 9006 down to 9002, and 9001
    // falls away.
    const codes = ["9001", "9002", "9003", "9004", "9005", "9006"];
    await database.account.createMany({
      data: codes.map((code) => ({ legalEntityId, code, name: "100% zarghona", type: "asset" })),
    });
    const lines = [
      { code: "1000", debit: "5" },
      { code: "4000", credit: "5" },
    ];
    // The same journal goes into a second book and into the company's usual one. The search for
    // "T-" further down expects one result, not two.
    const parallel = await createBook({ code: "TAX", name: "Tax" });
    await writeJournal(company, "2026-01-01", lines, { bookId: parallel.id });
    await writeJournal(company, "2026-01-01", lines);

    // Each call searches as a new person with just these privileges. A refusal is no array, so its
    // code is given back in place of the list.
    const found = async (privileges: string[], text: string) => {
      const { ask } = await requestsIn(company, { privileges });
      const { body } = await ask("get", `/search?q=${encodeURIComponent(text)}`);
      return Array.isArray(body) ? body.map(({ label, sublabel }) => `${label}: ${sublabel}`) : body.code;
    };
    const everything = ["reports.view", "customers.manage", "ar.invoices.manage", "ar.receipts.manage"];
    expect(await found(everything, " zarghona ")).toEqual([
      ...codes
        .slice(1)
        .reverse()
        .map((code) => `${code} — 100% zarghona: asset`),
      "Zarghona: Customer",
      "Invoice INV-1: JPY · 1,234,567 · sent",
      "Receipt RCPT-1: AFN · 1,000.50",
    ]);
    expect(await found(["ar.invoices.manage"], "zarghona")).toEqual(["Invoice INV-1: JPY · 1,234,567 · sent"]);
    // This person may use the search but sees none of the records, and gets an empty list. The
    // next one holds no privilege that opens the search, and is refused.
    expect(await found(["dashboard.view"], "zarghona")).toEqual([]);
    expect(await found(["banking.manage"], "zarghona")).toBe("AUTH_MISSING_ANY_PRIVILEGE");
    // A percent sign is searched for as a plain character. Taken as a wildcard, "%%" would match
    // everything, whereas "0% z" must find the accounts named "100% zarghona".
    expect(await found(everything, "%%")).toEqual([]);
    expect(await found(everything, "0% z")).toHaveLength(5);
    expect(await found(["reports.view"], "T-")).toHaveLength(1);
    // Once trimmed, a single letter is left, which is too little to search for: the answer is
    // empty and no error. A text of 161 characters does get one.
    expect(await found(everything, " z ")).toEqual([]);
    expect(await found(everything, "z".repeat(161))).toBe("SEARCH_QUERY_TOO_LONG");
  }));

test("contacts are found as their list shows them: all, or those one looks after", () =>
  inNewCompany({}, async (company) => {
    // With crm.read one finds the contacts one looks after; with customers.manage, those of others
    // too.
    const { ask, person } = await requestsIn(company, { privileges: ["crm.read"] });
    const manager = await requestsIn(company, { privileges: ["customers.manage"] });
    const newContact = (
      displayName: string,
      values: { legalName?: string; isActive?: boolean; ownerUserId?: number },
    ) =>
      database.party.create({ data: { legalEntityId: company.legalEntityId, kind: "person", displayName, ...values } });
    const { id } = await newContact("Parwana", { ownerUserId: person.id });
    // Nobody is set to look after this contact, and only its legal name holds the word, though the
    // result is labelled with its display name.
    await newContact("Bazaar", { legalName: "Parwana & Sons" });
    // An inactive contact stays hidden, even from the person who looks after it.
    await newContact("Parwana of old", { ownerUserId: person.id, isActive: false });

    const found = { type: "contact", id, label: "Parwana", sublabel: "person", to: `/crm/contacts?partyId=${id}` };
    expect((await ask("get", "/search?q=parwana")).body).toEqual([found]);
    // Bazaar was created after Parwana, so it comes first.
    expect((await manager.ask("get", "/search?q=parwana")).body).toMatchObject([{ label: "Bazaar" }, found]);
  }));

test("a book under a password is not searched past its lock", async () => {
  const { legalEntityId } = await ensureFullSetup();
  const { id } = await resolveBook(legalEntityId, "PRIMARY");
  const setPassword = (passwordHash: string | null) =>
    database.accountingBook.update({ where: { id }, data: { passwordHash } });
  // Even an owner is stopped by the lock, as the client has not given the book's password.
  const client = clientAt((await newPerson({ role: "owner" })).authorization);
  await setPassword("$2b$12$hash");
  // Both paths lead to the search, so the lock has to hold on each.
  for (const path of ["/search", "/desktop/search"]) {
    expect((await client.get(`${path}?q=cash`)).body.code, path).toBe("BOOK_LOCKED");
  }
  // With the password gone the same client gets its answer, which shows that nothing but the lock
  // was in the way.
  await setPassword(null);
  expect((await client.get("/search?q=cash")).status).toBe(200);
});
