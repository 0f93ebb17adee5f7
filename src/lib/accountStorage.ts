// What the program remembers for a person on this device, apart for each account and each accounting book.
import { readStored, writeStored } from "./browserStorage.js";
import { readStoredProfile, type StoredProfile } from "./session.js";

type AccountOptions = { user?: StoredProfile | null; allowAnonymous?: boolean };
/** "device" is for values that are the same for everyone at this machine. */
export type PersonalStorageOptions = { scope?: "device" | "account" };

const selectedBookKey = "kelo.selectedBook";

/** The key under which the account keeps its own value; null without an account, unless anonymous use is allowed. */
export function accountScopedStorageKey(baseKey: string, options: AccountOptions = {}): string | null {
  const user = options.user === undefined ? readStoredProfile() : options.user;
  if (user?.id !== undefined) return `${baseKey}:${user.organizationId ?? 0}.${user.id}`;
  return options.allowAnonymous ? `${baseKey}:anonymous` : null;
}

/** Changes with the account and the selected book: views that must start afresh with either use it as their key. */
export function accountStorageScope(): string {
  return `${accountScopedStorageKey("account", { allowAnonymous: true })}:${selectedBookId() ?? "none"}`;
}

/** The selected accounting book, known before the list of books has loaded: the first requests already need it. */
export function selectedBookId(): number | null {
  const id = Number(readStored(accountScopedStorageKey(selectedBookKey)));
  return Number.isSafeInteger(id) && id > 0 ? id : null;
}

export function keepSelectedBookId(id: number | null): void {
  writeStored(accountScopedStorageKey(selectedBookKey), id === null ? null : String(id));
}

export function readPersonal(key: string, options?: PersonalStorageOptions): string | null {
  return readStored(personalKey(key, options));
}

/** Null removes the value. False when it could not be kept. */
export function writePersonal(key: string, value: string | null, options?: PersonalStorageOptions): boolean {
  return writeStored(personalKey(key, options), value);
}

function personalKey(key: string, options: PersonalStorageOptions = {}): string | null {
  if (options.scope === "device") return key;
  const accountKey = accountScopedStorageKey(key);
  return accountKey && `${accountKey}:${selectedBookId() ?? "none"}`;
}
