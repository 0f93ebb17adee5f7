// In which book a request works, and what a book that is closed, locked or somebody else's keeps from it.
import { expect, test } from "vitest";
import { database } from "../database.js";
import { createBook } from "../services/ledger/book.service.js";
import { inNewCompany } from "../testing/company.js";
import { requestsIn } from "../testing/requests.js";

// Takes one company's book through its states and checks after each change what a request may
// still do. The steps share one database row and depend on their order, since what change writes
// stays until it is overwritten. An answer is reduced to its code, else its error, else its
// status; as /x has no route, ROUTE_NOT_FOUND means that the book checks let the request through.
test("a request works in the book that it names, as far as that book's state allows", () =>
  inNewCompany({}, async (company) => {
    const { legalEntityId, bookId } = company;
    const { ask, person } = await requestsIn(company, { privileges: ["settings.manage"] });
    const foreign = await inNewCompany({}, async (other) => other);
    const parallel = await createBook({ code: "TAX", name: "Tax" });
    const send = async (...request: Parameters<typeof ask>) => {
      const { body, status } = await ask(...request);
      return body.code ?? body.error ?? status;
    };
    const change = (data: object) => database.accountingBook.update({ where: { id: bookId }, data });

    for (const header of ["0", "-1", "1.5", "abc"]) {
      expect(await send("get", "/x", {}, { "X-Accounting-Book-Id": header })).toBe("Invalid accounting book");
    }
    // All three get the same answer, so it does not reveal whether such a book exists. 2 ** 40 is
    // more than a 32-bit integer holds.
    for (const id of [foreign.bookId, parallel.id, 2 ** 40]) {
      expect(await send("get", "/x", {}, { "X-Accounting-Book-Id": String(id) })).toBe("Accounting book not found");
    }
    expect(await send("get", "/x")).toBe("ROUTE_NOT_FOUND");
    for (const [path, body] of [
      ["/x", { legalEntityId: foreign.legalEntityId }],
      [`/x?legalEntityId=${legalEntityId + 1}`, {}],
    ] as const) {
      expect(await send("post", path, body)).toBe("Record belongs to a different accounting book");
    }
    expect(await send("post", "/treasury/funding-transfers/")).toMatch(/^Cross-entity transfers/);

    await change({ status: "opening" });
    expect(await send("post", "/x")).toBe("Book is opening; finalize or reopen it before posting.");
    // Failing validation shows that the request got past the book check: settings can be changed
    // while posting is held back.
    expect(await send("put", "/settings/currencies/0")).toBe("VALIDATION_FAILED");
    await change({ status: "closed" });
    expect(await send("get", "/x")).toBe("ROUTE_NOT_FOUND");
    // A backup export is let through on a closed book although it is a POST.
    expect(await send("post", "/admin/backup-export/x")).toBe("ROUTE_NOT_FOUND");
    await change({ status: "pendingDeletion" });
    expect(await send("get", "/x")).toBe("BOOK_PENDING_DELETION");

    await change({ status: "active", passwordHash: "$2b$12$hash", autoLockMinutes: 10 });
    expect(await send("get", "/x")).toBe("BOOK_LOCKED");
    const unlock = {
      bookId,
      userId: person.id,
      sessionId: person.sessionId,
      unlockedAt: new Date(),
      lastActivityAt: new Date(),
    };
    // Valid for one minute only, so that the extension checked below can be told from the original
    // expiry.
    await database.bookUnlockSession.create({ data: { ...unlock, expiresAt: new Date(Date.now() + 60_000) } });
    expect(await send("get", "/x")).toBe("ROUTE_NOT_FOUND");
    const slid = await database.bookUnlockSession.findFirstOrThrow({ where: { bookId } });
    // The request moved the expiry to the book's 10 minutes from now; asking for more than 9
    // leaves room for the time the test takes.
    expect(slid.expiresAt.getTime()).toBeGreaterThan(Date.now() + 9 * 60_000);
  }));
