// The inbox of what this program told the signed-in person. The same notice again folds into one entry with a count.
import { useSyncExternalStore } from "react";
import { isRecord } from "../../lib/isRecord.js";
import { accountScopedStorageKey } from "./accountStorage.js";
import { parseJson, readStored, writeStored } from "./browserStorage.js";
import { subscribeUserChanges } from "./session.js";
import type { Toast, ToastTone } from "./toasts.js";

/**
 * Two notices count as the same when their `fingerprint` is equal. A repeat keeps `id` and
 * `createdAt` of the first showing but takes the newer `updatedAt`, so the time allowed for
 * folding starts afresh with each repeat.
 */
export type Notice = {
  id: string;
  title: string;
  message: string;
  tone: Exclude<ToastTone, "progress">;
  category: string;
  dedupeKey: string;
  fingerprint: string;
  priority: number;
  read: boolean;
  repeatCount: number;
  source: string;
  createdAt: string;
  updatedAt: string;
};

const inboxKey = "kelo.notices.v1";
const changeEvent = "kelo:notices-changed";
/**
 * New notices are put in front and `saveNotices` cuts from the end, so the 101st entry pushes out
 * the last in the list.
 */
const inboxLimit = 100;
const foldWithinMs = 60_000;

export function noticeId(): string {
  // The padding keeps the random part at six characters: 0.5 is "0.i" in base 36, which leaves "i"
  // and becomes "i00000".
  return `${Date.now()}-${Math.random().toString(36).slice(2, 8).padEnd(6, "0")}`;
}

/**
 * Serves new toasts and stored entries alike, so an entry that lacks fields still comes out
 * complete. A missing `updatedAt` takes the value of `createdAt`, and a repeat count below 1
 * becomes 1.
 */
export function normaliseNotice(given: Partial<Notice>): Notice {
  const text = (value: unknown) => (typeof value === "string" ? value.trim() : "");
  const createdAt = given.createdAt ?? new Date().toISOString();
  const notice = {
    id: text(given.id) || noticeId(),
    title: text(given.title) || "Notice",
    message: text(given.message),
    tone: given.tone ?? "info",
    category: text(given.category),
    dedupeKey: text(given.dedupeKey),
    priority: given.priority ?? 1,
    read: given.read === true,
    repeatCount: Math.max(1, given.repeatCount ?? 1),
    source: text(given.source) || "toast",
    createdAt,
    updatedAt: given.updatedAt ?? createdAt,
  };
  const content = notice.dedupeKey || `${notice.title}\n${notice.message}`;
  // An "error" without category or key, titled "Save" with the message "Failed", gives
  // "error||Save", a line break and "Failed". A `dedupeKey` takes the place of title and message,
  // so notices with different wording can fold together.
  return { ...notice, fingerprint: given.fingerprint || `${notice.tone}|${notice.category}|${content}` };
}

export function recordToastNotice(toast: Toast): void {
  if (toast.tone === "progress") return;
  const now = new Date().toISOString();
  // The toast's own id is dropped, so `normaliseNotice` gives the entry a new one.
  const { id: _, ...content } = toast;
  const notice = normaliseNotice({ ...content, tone: toast.tone, source: "toast", createdAt: now, updatedAt: now });
  const inbox = readNotices();
  // A gap of exactly 60,000 ms still folds. An `updatedAt` that is no date parses to NaN, fails
  // the comparison and leads to a separate entry.
  const repeated = inbox.find(
    (earlier) =>
      earlier.fingerprint === notice.fingerprint && Date.now() - Date.parse(earlier.updatedAt) <= foldWithinMs,
  );
  if (!repeated) {
    saveNotices([notice, ...inbox]);
    return;
  }
  const { id, createdAt, repeatCount } = repeated;
  // Everything but these three fields comes from the new notice, so an entry already read turns
  // unread again unless the toast itself carries `read: true`. A count of 2 becomes 3, and the
  // entry keeps its place in the list.
  const folded = { ...notice, id, createdAt, repeatCount: repeatCount + 1 };
  saveNotices(inbox.map((earlier) => (earlier === repeated ? folded : earlier)));
}

export function markNoticesRead(): void {
  saveNotices(readNotices().map((notice) => ({ ...notice, read: true })));
}

export function clearNotices(): void {
  saveNotices([]);
}

/** Calls the listener now and whenever the inbox changes, also in another tab or with another person. */
export function subscribeNotices(listener: (notices: Notice[]) => void): () => void {
  if (typeof window === "undefined") return () => {};
  const tell = () => listener(readNotices());
  const stopUser = subscribeUserChanges(tell);
  window.addEventListener(changeEvent, tell);
  window.addEventListener("storage", tell);
  tell();
  return () => {
    stopUser();
    window.removeEventListener(changeEvent, tell);
    window.removeEventListener("storage", tell);
  };
}

export function useNotices(): Notice[] {
  return useSyncExternalStore(subscribeNotices, readNotices);
}

/**
 * `useSyncExternalStore` compares snapshots by identity, so `readNotices` must return the same
 * array while the stored text is unchanged; a new array at each call would make React render
 * without end. Callers share that array and must not alter it.
 */
let readText: string | null = null;
let readInbox: Notice[] = [];

function readNotices(): Notice[] {
  const text = readStored(accountScopedStorageKey(inboxKey));
  if (text !== readText) {
    const stored = parseJson(text);
    readText = text;
    readInbox = Array.isArray(stored) ? stored.filter(isRecord).map((entry) => normaliseNotice(entry)) : [];
  }
  return readInbox;
}

function saveNotices(notices: Notice[]): void {
  writeStored(accountScopedStorageKey(inboxKey), JSON.stringify(notices.slice(0, inboxLimit)));
  // The browser sends "storage" only to other tabs, so this tab needs an event of its own to learn
  // of the change.
  window.dispatchEvent(new CustomEvent(changeEvent));
}
