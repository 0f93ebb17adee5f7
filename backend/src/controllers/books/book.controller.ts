// The company's books over HTTP: those to work in, and the parallel ledgers of one.
import { listStandaloneBooks } from "../../services/books/standaloneBook.service.js";
import { listBooks } from "../../services/ledger/book.service.js";
import { answer } from "../_http.js";

export const parallelBooks = answer("Load books failed", () => listBooks());

export const standaloneBooks = answer("listAccountingBooks failed", ({ query, authUserId, authSession }) =>
  listStandaloneBooks(query.view === "deleted" || query.view === "all" ? query.view : "current", {
    userId: authUserId,
    sessionId: authSession?.sessionId,
  }),
);
