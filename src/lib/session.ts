// Who is signed in at this window, and what they may do. The server checks every right again.
import { useSyncExternalStore } from "react";
import { isRecord } from "../../lib/isRecord.js";
import { parseJson, readStored, writeStored } from "./browserStorage.js";
import { clientPlatform } from "./desktopBridge.js";

/** The signed-in person, as the sign-in answer gave them. */
export type StoredProfile = {
  id?: number;
  organizationId?: number;
  legalEntityId?: number;
  name?: string;
  email?: string;
  username?: string;
  phoneNumber?: string;
  avatarDataUrl?: string | null;
  role?: string;
  privileges?: string[];
  preferences?: Record<string, unknown>;
  language?: string;
  mfaEnabled?: boolean;
  hasPassword?: boolean;
  appLockPinConfigured?: boolean;
  emailVerificationRequired?: boolean;
  passwordChangeRequired?: boolean;
  passwordChangeReason?: string | null;
  passwordPolicy?: unknown;
  passwordExpiresAt?: string | null;
};

/** The answer of a successful sign-in. A browser gets its session as a cookie and no token. */
export type SignedInPayload = StoredProfile & { token?: string; sessionTransport?: string };

const profileKey = "accounting.currentUser.v1";
/**
 * Written when a person signs out, so that other tabs of this browser end their session at once, and none takes it up again
 * with a cookie that the server could not be asked to end.
 */
const signedOutKey = "kelo.signedOutAt";

let bearerToken: string | null = null;
let sessionEnded = false;
let profileText: string | null | undefined;
let profile: StoredProfile | null = null;

export function readStoredProfile({ storage }: { storage?: Pick<Storage, "getItem"> } = {}): StoredProfile | null {
  if (storage) return parseProfile(safely(() => storage.getItem(profileKey)));
  const text = readStored(profileKey, "session");
  if (text !== profileText) {
    profileText = text;
    profile = parseProfile(text);
  }
  return profile;
}

/** Keeps the person and the session of a successful sign-in. */
export async function storeSignedInUser(payload: SignedInPayload): Promise<void> {
  const { token, sessionTransport: _, ...user } = payload;
  if (token) {
    if (clientPlatform() === "desktop") window.desktop?.setSessionAuthToken?.(token);
    else bearerToken = token;
  }
  sessionEnded = false;
  writeStored(signedOutKey, null);
  writeProfile(user);
}

/** Whether the last person at this browser has signed out, and nobody has signed in since. */
export function hasSignedOut(): boolean {
  return readStored(signedOutKey) !== null;
}

/** Changes some fields of the signed-in person; nothing when nobody is signed in. */
export function updateStoredUser(patch: Partial<StoredProfile>): void {
  const current = readStoredProfile();
  if (current) writeProfile({ ...current, ...patch });
}

/** Forgets the session on this device. Throws when the desktop could not forget its token. */
export function clearLocalSession(): void {
  bearerToken = null;
  sessionEnded = false;
  writeStored(profileKey, null, "session");
  writeStored(signedOutKey, String(Date.now()));
  announceUserChange();
  window.desktop?.clearSessionAuthToken?.();
}

/** The token for the `Authorization` header. The desktop keeps its own and adds it there. */
export function sessionToken(): string | null {
  return bearerToken;
}

/** The server no longer knows the session: the person signs in again, and finds their page as it was. */
export function markSessionEnded(): void {
  if (sessionEnded || !readStoredProfile()) return;
  sessionEnded = true;
  announceUserChange();
}

export function isSignedIn(): boolean {
  return readStoredProfile() !== null && !sessionEnded;
}

/** The signed-in person, or null. Views that use it follow every change. */
export function useCurrentUser(): StoredProfile | null {
  return useSyncExternalStore(subscribeUserChanges, readStoredProfile);
}

export function useIsSignedIn(): boolean {
  return useSyncExternalStore(subscribeUserChanges, isSignedIn);
}

export function userHasPrivilege(user: StoredProfile | null, privilege: string): boolean {
  return user?.privileges?.includes(privilege) ?? false;
}

export function subscribeUserChanges(listener: () => void): () => void {
  window.addEventListener("accounting:user:changed", listener);
  return () => window.removeEventListener("accounting:user:changed", listener);
}

/** Signing out in one tab ends the work in all others of this browser. */
export function followSignOutElsewhere(): void {
  window.addEventListener("storage", (event) => {
    if (event.key !== signedOutKey || event.newValue === null || !readStoredProfile()) return;
    bearerToken = null;
    writeStored(profileKey, null, "session");
    announceUserChange();
  });
}

function writeProfile(user: StoredProfile): void {
  writeStored(profileKey, JSON.stringify(user), "session");
  announceUserChange();
}

function announceUserChange(): void {
  window.dispatchEvent(new CustomEvent("accounting:user:changed"));
}

function parseProfile(text: string | null): StoredProfile | null {
  const parsed = parseJson(text);
  return isRecord(parsed) ? parsed : null;
}

function safely<T>(read: () => T): T | null {
  try {
    return read();
  } catch {
    return null;
  }
}
