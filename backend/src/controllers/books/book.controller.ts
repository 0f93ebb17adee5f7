// The company's books over HTTP: those to work in, and the parallel ledgers of one.
import type { Request } from "express";
import { listStandaloneBooks } from "../../services/books/standaloneBook.service.js";
import { createBook, deleteBook, listBooks, updateBook } from "../../services/ledger/book.service.js";
import { answer, bodyOf } from "../_http.js";
import { audited } from "../audited.js";

/**
 * Serves the parallel ledgers and the standalone books. Reading goes directly to the services,
 * while creating, changing and deleting a parallel ledger pass through audited and leave an event
 * in the area gl. Changing and deleting share changeOf for that event; creating describes its own,
 * because the id exists only afterwards.
 */
const entityType = "accountingBook";

export const parallelBooks = answer("Load books failed", () => listBooks());

export const addParallelBook = answer("Create book failed", (request) => {
  const { code, name, basis } = bodyOf(request);
  return audited(
    request,
    {
      ...{ area: "gl", action: "createBook" },
      // After a failure book is undefined, and spreading undefined adds nothing, so the event
      // keeps just the entity type.
      describe: (book) => ({
        entityType,
        ...(book && { entityId: book.id, details: { id: book.id, code: book.code } }),
      }),
    },
    () => createBook({ code, name, basis }),
  );
});

export const changeParallelBook = answer("Update book failed", (request) => {
  const { name, basis } = bodyOf(request);
  return audited(request, changeOf("updateBook", request), () => updateBook({ id: request.params.id, name, basis }));
});

export const removeParallelBook = answer("Delete book failed", (request) =>
  audited(request, changeOf("deleteBook", request), () => deleteBook({ id: request.params.id })),
);

/**
 * A view other than deleted or all, a missing or repeated one included, falls back to current.
 */
export const standaloneBooks = answer("listAccountingBooks failed", ({ query, authUserId, authSession }) =>
  listStandaloneBooks(query.view === "deleted" || query.view === "all" ? query.view : "current", {
    userId: authUserId,
    sessionId: authSession?.sessionId,
  }),
);

/**
 * The id comes from the path and is known before the work starts, so a failed attempt names the
 * book too.
 */
function changeOf(action: string, { params }: Request) {
  const id = String(params.id);
  return { area: "gl", action, describe: () => ({ entityType, entityId: id, details: { id } }) };
}
