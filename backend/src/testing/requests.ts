// Sends requests through the whole chain, as a person of a test's company and in its book.
import request from "supertest";
import { createApp } from "../app.js";
import { bookRequestContext } from "../bookRequestContext.js";
import { database } from "../database.js";
import { ensureBootstrap } from "../services/frame/setup.service.js";
import type { TestCompany } from "./company.js";
import { type NewPersonOptions, newPerson, type TestPerson } from "./people.js";

export type Ask = (
  method: "get" | "post" | "put" | "patch" | "delete",
  path: string,
  body?: object,
  headers?: Record<string, string>,
) => Promise<request.Response>;

const app = createApp();

/** Headers given with a request come on top: another "X-Accounting-Book-Id" names another book. */
export async function requestsIn(
  { organizationId, legalEntityId, bookId }: TestCompany,
  person: NewPersonOptions,
): Promise<{ ask: Ask; person: TestPerson }> {
  // A server answers for one company and its further books, so this one becomes such a book of the database's first company.
  const { legalEntity: root } = await bookRequestContext.withoutScope(ensureBootstrap);
  if (legalEntityId !== root.id) {
    await database.legalEntity.update({ where: { id: legalEntityId }, data: { bookParentId: root.id } });
  }
  const asker = await newPerson({ organizationId, ...person });
  const ask: Ask = (method, path, body, headers = {}) =>
    // The server would take over the test's own book, which no real server starts in.
    bookRequestContext.withoutScope(async () =>
      request(app)
        [method](path)
        .set({ ...asker.authorization, "X-Accounting-Book-Id": String(bookId), ...headers })
        .send(body),
    );
  return { ask, person: asker };
}
