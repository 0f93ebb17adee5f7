// The parallel ledger that reports are drawn from: the primary one unless another was chosen.
import { useQuery } from "@tanstack/react-query";
import { createContext, type ReactNode, useContext, useState } from "react";
import { readPersonal, writePersonal } from "./accountStorage.js";
import { getJson } from "./apiRequest.js";

export type ReportBook = { id: number; code: string; name: string; basis: string; isPrimary: boolean };
export type BookSelection = {
  books: readonly ReportBook[];
  loading: boolean;
  selectedBook: ReportBook | null;
  /** The code to send with a report's request; null for the primary book. */
  bookParam: string | null;
  selectBook: (code: string) => void;
  hasMultipleBooks: boolean;
};

const storageKey = "accounting.selectedBook.v1";
const BookContext = createContext<BookSelection>({
  books: [],
  loading: false,
  selectedBook: null,
  bookParam: null,
  selectBook: () => {},
  hasMultipleBooks: false,
});

export function BookProvider({ children }: { children: ReactNode }) {
  const [code, setCode] = useState(() => readPersonal(storageKey) ?? "");
  const { data, isPending } = useQuery({
    queryKey: ["report-books"],
    // Who may not read reports has no books to choose from, and that is no fault.
    queryFn: () => getJson<unknown>("/books").catch(() => []),
  });
  const books: ReportBook[] = Array.isArray(data) ? data : [];
  const selectedBook = books.find((book) => book.code === code) ?? null;
  const selectBook = (next: string) => {
    setCode(next);
    writePersonal(storageKey, next || null);
  };
  const bookParam = selectedBook && !selectedBook.isPrimary ? selectedBook.code : null;
  const hasMultipleBooks = books.length > 1;
  return (
    <BookContext value={{ books, loading: isPending, selectedBook, bookParam, selectBook, hasMultipleBooks }}>
      {children}
    </BookContext>
  );
}

export function useBookSelection(): BookSelection {
  return useContext(BookContext);
}

export function withBookParam(url: string, code: string | null | undefined): string {
  return code ? `${url}${url.includes("?") ? "&" : "?"}book=${encodeURIComponent(code)}` : url;
}
