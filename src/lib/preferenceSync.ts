// Sends a person's preferences to the server in batches, and never those of one person under another's session.
import { isRecord } from "../../lib/isRecord.js";
import { accountScopedStorageKey } from "./accountStorage.js";
import { readApiErrorMessage } from "./apiErrors.js";
import { apiFetch } from "./apiRequest.js";
import { readStoredProfile, updateStoredUser } from "./session.js";

export type PreferenceChanges = Record<string, unknown>;
export type PreferenceSyncState = "saving" | "saved" | "pending" | "error";

const flushDelayMs = 800;

let pending: PreferenceChanges = {};
let owner: string | null = null;
let state: PreferenceSyncState = "saved";
let isSending = false;
let timer: ReturnType<typeof setTimeout> | undefined;

/** The change shows at once in the signed-in person's preferences and reaches the server with the next batch. */
export function queuePreferenceChanges(changes: PreferenceChanges): void {
  const user = signedInKey();
  if (!user) return;
  if (owner !== user) pending = {};
  owner = user;
  pending = mergePreferences(pending, changes);
  updateStoredUser({ preferences: mergePreferences(readStoredProfile()?.preferences ?? {}, changes) });
  state = "pending";
  clearTimeout(timer);
  timer = setTimeout(() => void flushPreferenceChanges(), flushDelayMs);
}

/** Sends what waits. Look at `getPreferenceSyncState` afterwards to learn whether it arrived. */
export async function flushPreferenceChanges(): Promise<void> {
  clearTimeout(timer);
  if (isSending || Object.keys(pending).length === 0) return;
  if (!owner || signedInKey() !== owner) {
    pending = {};
    owner = null;
    state = "saved";
    return;
  }
  const sender = owner;
  const changes = pending;
  pending = {};
  isSending = true;
  state = "saving";
  const succeeded = await send(changes, sender);
  isSending = false;
  if (Object.keys(pending).length > 0 && (succeeded || owner !== sender)) await flushPreferenceChanges();
}

export function getPreferenceSyncState(): PreferenceSyncState {
  return state;
}

/** Lays the newer preferences over the older ones, field by field within each section. */
function mergePreferences(older: PreferenceChanges, newer: PreferenceChanges): PreferenceChanges {
  const merged = { ...older };
  for (const [section, value] of Object.entries(newer)) {
    const before = merged[section];
    // Table views lie one level deeper, book by book.
    if (section === "workspaceViews" && isRecord(before) && isRecord(value)) {
      merged[section] = mergePreferences(before, value);
    } else merged[section] = isRecord(before) && isRecord(value) ? { ...before, ...value } : value;
  }
  return merged;
}

async function send(changes: PreferenceChanges, sender: string): Promise<boolean> {
  try {
    const answer = await apiFetch("/settings/me/preferences", {
      method: "PATCH",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(changes),
    });
    if (!answer.ok) throw new Error(await readApiErrorMessage(answer));
    const body: unknown = await answer.json();
    if (signedInKey() === sender && isRecord(body) && isRecord(body.preferences)) {
      updateStoredUser({ preferences: mergePreferences(body.preferences, pending) });
    }
    state = stateOfWaiting();
    return true;
  } catch {
    const isStillTheirs = signedInKey() === sender && owner === sender;
    if (isStillTheirs) pending = mergePreferences(changes, pending);
    state = isStillTheirs ? "error" : stateOfWaiting();
    return false;
  }
}

function stateOfWaiting(): PreferenceSyncState {
  return Object.keys(pending).length > 0 ? "pending" : "saved";
}

function signedInKey(): string | null {
  return accountScopedStorageKey("preferences");
}
