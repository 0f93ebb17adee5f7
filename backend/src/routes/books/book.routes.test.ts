// The list from which everybody chooses the book to work in.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { requestsIn } from "../../testing/requests.js";

test("whoever is signed in sees the books that can be opened, and never their passwords", () =>
  inNewCompany({}, async (company) => {
    const { ask } = await requestsIn(company, { privileges: [] });
    const parallel = { legalEntityId: company.legalEntityId, code: "TAX", name: "Tax" };
    await database.accountingBook.create({ data: parallel });
    await database.accountingBook.update({ where: { id: company.bookId }, data: { passwordHash: "secret" } });
    const list = async (view: string) => {
      const { status, body } = await ask("get", `/accounting-books${view}`);
      expect(status).toBe(200);
      expect(JSON.stringify(body)).not.toContain("secret");
      return body.filter(({ legalEntityId }: { legalEntityId: number }) => legalEntityId === company.legalEntityId);
    };
    expect(await list("")).toMatchObject([
      { id: company.bookId, passwordProtected: true, unlocked: false, baseCurrency: { code: "USD" } },
    ]);

    await database.accountingBook.update({
      where: { id: company.bookId },
      data: { status: "pendingDeletion", passwordHash: null },
    });
    expect([await list(""), await list("?view=deleted"), await list("?view=all")]).toMatchObject([
      [],
      [{ unlocked: true }],
      [{}],
    ]);
    expect((await ask("get", "/books")).status).toBe(403);
  }));
