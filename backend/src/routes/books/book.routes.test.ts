// The list from which everybody chooses the book to work in, and the parallel books that an administrator keeps.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { requestsIn } from "../../testing/requests.js";

// Each test works in a new company and sends requests as users with chosen privileges, changing
// the database directly only where a state has to be set up. The first follows one book through
// the views of the open list, the second takes a parallel book through its whole life.
test("whoever is signed in sees the books that can be opened, and never their passwords", () =>
  inNewCompany({}, async (company) => {
    const { ask } = await requestsIn(company, { privileges: [] });
    const parallel = { legalEntityId: company.legalEntityId, code: "TAX", name: "Tax" };
    await database.accountingBook.create({ data: parallel });
    // The hash is a word that can be searched for: its absence from the whole answer shows that no
    // field carries it out.
    await database.accountingBook.update({ where: { id: company.bookId }, data: { passwordHash: "secret" } });
    const list = async (view: string) => {
      const { status, body } = await ask("get", `/accounting-books${view}`);
      expect(status).toBe(200);
      expect(JSON.stringify(body)).not.toContain("secret");
      // Only this company's books are compared, so that others in the list cannot upset the
      // result.
      return body.filter(({ legalEntityId }: { legalEntityId: number }) => legalEntityId === company.legalEntityId);
    };
    // An array must match in length too, so this also proves that the parallel book TAX is left
    // out.
    expect(await list("")).toMatchObject([
      { id: company.bookId, passwordProtected: true, unlocked: false, baseCurrency: { code: "USD" } },
    ]);

    await database.accountingBook.update({
      where: { id: company.bookId },
      data: { status: "pendingDeletion", passwordHash: null },
    });
    // A book awaiting deletion leaves the usual list but stays in the other two views. With its
    // password gone it counts as unlocked.
    expect([await list(""), await list("?view=deleted"), await list("?view=all")]).toMatchObject([
      [],
      [{ unlocked: true }],
      [{}],
    ]);
    expect((await ask("get", "/books")).status).toBe(403);
  }));

test("an administrator adds a parallel book, renames it and takes it away again", () =>
  inNewCompany({}, async (company) => {
    const { ask } = await requestsIn(company, { privileges: ["settings.manage"] });
    const { status, body: book } = await ask("post", "/books", { code: "tax", name: "Tax", basis: "tax" });
    expect([status, book]).toMatchObject([200, { code: "TAX", name: "Tax", basis: "tax", isPrimary: false }]);
    const outcome = async (...request: Parameters<typeof ask>) => {
      // Shrinks an answer to what matters: the name of the book, or the plain ok of a deletion,
      // and for a refusal its status and both texts.
      const { status, body } = await ask(...request);
      return status === 200 ? (body.name ?? body.ok) : [status, body.error, body.message];
    };
    // The code was sent as "tax" and kept as "TAX", so this second one collides with it.
    expect(await outcome("post", "/books", { code: "TAX", name: "Again" })).toEqual([
      409,
      "Create book failed",
      "A book with this code already exists",
    ]);
    expect(await outcome("put", `/books/${book.id}`, { name: "Tax office" })).toBe("Tax office");
    expect(await outcome("put", `/books/${company.bookId}`, { basis: "ifrs" })).toEqual([
      400,
      "Update book failed",
      "The primary book basis cannot be changed",
    ]);
    expect(await outcome("delete", `/books/${book.id}`)).toBe(true);
    // Deleting twice is not silently accepted: the second request no longer finds the book.
    expect(await outcome("delete", `/books/${book.id}`)).toEqual([
      404,
      "Delete book failed",
      "Accounting book not found",
    ]);

    const reader = await requestsIn(company, { privileges: ["reports.view"] });
    // The privilege that opens the list of parallel books does not allow adding to it.
    expect((await reader.ask("post", "/books", { code: "X", name: "X" })).status).toBe(403);
  }));
