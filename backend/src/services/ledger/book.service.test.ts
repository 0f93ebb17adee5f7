// The books of a company, found and kept apart from those of others.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { createBook, deleteBook, listBooks, resolveBook } from "./book.service.js";

test("books are found by id or code within their company, and stay while journals name them", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    // Turns a promise into text, "done" when it succeeds and the error's message when it fails, so
    // a refusal can be compared word for word.
    const outcome = (work: Promise<unknown>) =>
      work.then(
        () => "done",
        (error) => error.message,
      );
    // The known bases are in lower case, so "TAX" is not one of them and createBook falls back to
    // "gaap" instead of refusing.
    const tax = await createBook({ code: "tax", name: " Tax ", basis: "TAX" });
    expect(tax).toMatchObject({ code: "TAX", name: "Tax", basis: "gaap" });
    expect(await outcome(createBook({ code: "TAX ", name: "Again" }))).toBe("A book with this code already exists");
    // Nobody created PRIMARY here: listBooks makes it when it is absent, and sorts it first.
    expect((await listBooks()).map(({ code }) => code)).toEqual(["PRIMARY", "TAX"]);
    expect((await resolveBook(null, String(tax.id))).id).toBe(tax.id);
    expect((await resolveBook(null, " tax ")).id).toBe(tax.id);
    // The same id, asked for from inside another company, must look as if it did not exist.
    await inNewCompany({}, async () => {
      expect(await outcome(resolveBook(null, tax.id))).toBe("Accounting book not found");
    });

    await database.journalEntry.create({
      data: { legalEntityId, bookId: tax.id, entryNumber: "JE-1", postingDate: new Date() },
    });
    expect(await outcome(deleteBook({ id: tax.id }))).toBe("This book has journal entries and cannot be deleted");
  }));
