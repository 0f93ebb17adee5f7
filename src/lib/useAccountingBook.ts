// The accounting book that the whole workspace works in, and how to change, open and lock it.
import { useQuery } from "@tanstack/react-query";
import { useEffect, useSyncExternalStore } from "react";
import { keepSelectedBookId, selectedBookId } from "./accountStorage.js";
import { bookLockedEvent, getJson, sendJson } from "./apiRequest.js";
import { queryClient } from "./queryClient.js";
import { subscribeUserChanges } from "./session.js";

export type AccountingBook = {
  id: number;
  legalEntityId: number;
  /** The company whose book it is. */
  legalEntityName?: string;
  name: string;
  code: string;
  isPrimary: boolean;
  isCompanyPrimary?: boolean;
  status: "opening" | "active" | "closed" | "archived";
  passwordProtected: boolean;
  /** True when it has no password, or this session has given it. */
  unlocked: boolean;
  baseCurrency?: { id: number; code: string; name: string } | null;
  accountingTimezone?: string;
  /** Today in the book's company, "YYYY-MM-DD". */
  accountingDate?: string;
};

const booksKey = ["accounting-books"];
const changeEvent = "kelo:book-changed";

// The list says what is open, and a refusal that it says so no longer.
window.addEventListener(bookLockedEvent, () => void queryClient.invalidateQueries({ queryKey: booksKey }));

export function useAccountingBook() {
  const { data: books = [], isPending, error } = useQuery({ queryKey: booksKey, queryFn: readBooks });
  const selectedId = useSyncExternalStore(subscribeBookChanges, selectedBookId);
  const selectedBook = books.find(({ id }) => id === selectedId) ?? null;
  const firstBook = books.find((book) => book.isCompanyPrimary) ?? books.find((book) => book.isPrimary) ?? books[0];
  useEffect(() => {
    // Nothing was chosen yet, or the chosen book is gone.
    if (!selectedBook && firstBook) switchBook(firstBook.id);
  }, [selectedBook, firstBook]);
  return { books, selectedBook, loading: isPending, error, switchBook, lockBook, unlockBook };
}

/** Everything on screen belongs to the book before, so it is forgotten and asked for anew. */
export function switchBook(id: number): void {
  if (id === selectedBookId()) return;
  keepSelectedBookId(id);
  window.dispatchEvent(new CustomEvent(changeEvent));
  forgetRecords();
}

export async function lockBook(id: number): Promise<void> {
  await sendJson("POST", `/accounting-books/${id}/lock`);
  forgetRecords();
}

/** Fails with the server's sentence when the password is wrong. */
export async function unlockBook(id: number, password: string): Promise<void> {
  await sendJson("POST", `/accounting-books/${id}/unlock`, { password });
}

function readBooks(): Promise<AccountingBook[]> {
  return getJson("/accounting-books");
}

function forgetRecords(): void {
  void queryClient.resetQueries({ predicate: ({ queryKey }) => queryKey[0] !== booksKey[0] });
}

function subscribeBookChanges(listener: () => void): () => void {
  const stopUser = subscribeUserChanges(listener);
  window.addEventListener(changeEvent, listener);
  return () => {
    stopUser();
    window.removeEventListener(changeEvent, listener);
  };
}
