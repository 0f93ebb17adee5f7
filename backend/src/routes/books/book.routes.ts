// What can be asked about the books of a company, and who may ask it.
import * as books from "../../controllers/books/book.controller.js";
import { routeTable } from "../routeTable.js";

export const bookRoutes = routeTable([
  { method: "get", path: "/books", privilege: "reports.view", handler: books.parallelBooks },
  { method: "post", path: "/books", privilege: "settings.manage", handler: books.addParallelBook },
  { method: "put", path: "/books/:id", privilege: "settings.manage", handler: books.changeParallelBook },
  { method: "delete", path: "/books/:id", privilege: "settings.manage", handler: books.removeParallelBook },
  // The client asks this before it can name a book in any other request, so no privilege stands before it.
  { method: "get", path: "/accounting-books", handler: books.standaloneBooks },
]);
