// How the workspace lock of the signed-in person is set up on this device, and where that is kept.
import { isRecord } from "../../../lib/isRecord.js";
import { textToTranslate, translate } from "../../i18n/useTranslate.js";
import { accountScopedStorageKey } from "../accountStorage.js";
import { readStored, readStoredRecord, writeStored } from "../browserStorage.js";
import { clientPlatform } from "../desktopBridge.js";
import { readStoredProfile, subscribeUserChanges } from "../session.js";
import { appLockKey, unlockedFlagKey } from "./appLockGate.js";

/**
 * Reads, writes and clears the record that describes the workspace lock, and tells listeners when
 * it has changed. On the desktop the secure store comes before browser storage; elsewhere the
 * record sits under a key of the account and counts only for the owner written into it. Whatever
 * was found passes through the same filling-in of defaults, so callers get a complete config even
 * from an empty or damaged record. Whether the session is open right now is a separate flag in
 * session storage, and changes to it go out through the same event.
 */
export type AppLockRetryState = { failedAttempts: number; blockedUntil: string | null; lastFailedAt: string | null };
export type BiometricEnrolment = {
  enabled: boolean;
  credentialId: string | null;
  provider: string | null;
  biometricType: "platform";
  createdAt: string | null;
  label: string;
};
export type AppLockConfig = {
  enabled: boolean;
  /**
   * Written anew at each save outside the desktop. Both the user and the origin must match on
   * reading, or the record is passed over.
   */
  owner: { userId: number | null; origin: string } | null;
  /** The server holds a PIN for the account. */
  serverPinConfigured: boolean;
  /** An older record of the whole device was found: the person signs in again to move on. */
  legacyRequiresReauthentication: boolean;
  salt: string | null;
  hash: string | null;
  /**
   * Kept beside the hash because the PIN can only be checked with the values it was hashed with.
   * An empty version sends verifyAppLockPin to the older hash.
   */
  kdf: { version: string; iterations: number; keyBits: number };
  idleMinutes: number;
  biometric: BiometricEnrolment;
  retry: AppLockRetryState;
};

/**
 * For new hashes, and for numbers that a record lacks. verifyAppLockPin compares only the version
 * and takes iterations and key length from the record, so those two can differ between records.
 * 256 bits come out as 64 hex characters.
 */
export const pinHashing = { version: "pbkdf2-sha256-v1", iterations: 250_000, keyBits: 256 };
/**
 * Enrolment stores this pair, and reading drops an enrolment with any other pair. Changing either
 * value therefore ends the enrolments already made.
 */
export const deviceCredential = { provider: "nativePlatform", credentialId: "kelo-device-unlock" };
export const noRetries: AppLockRetryState = { failedAttempts: 0, blockedUntil: null, lastFailedAt: null };
const changeEvent = "kelo:app-lock-changed";
const noBiometrics: BiometricEnrolment = {
  enabled: false,
  credentialId: null,
  provider: null,
  biometricType: "platform",
  createdAt: null,
  label: textToTranslate("Device biometrics"),
};

/** Never fails: what cannot be read counts as no lock. */
export function readAppLockConfig(): AppLockConfig {
  try {
    return clientPlatform() === "desktop" ? withDefaults(readDesktopRecord()) : readAccountRecord();
  } catch {
    return withDefaults(null);
  }
}

export function writeAppLockConfig(config: AppLockConfig): void {
  if (clientPlatform() === "desktop") {
    // The browser copy is given up only when the secure store answers exactly true. With a missing
    // bridge or any other answer the record goes to browser storage instead, so the setting is not
    // lost.
    const isSecure = isSecureStoreAvailable() && window.desktop?.saveSecureAppLockConfig?.(config) === true;
    writeStored(appLockKey, isSecure ? null : JSON.stringify(config));
  } else {
    // The owner of the passed config is replaced by the current one, since readAccountRecord would
    // ignore a record that names someone else. Without a user there is nobody to bind it to, so
    // nothing is written.
    const owner = currentOwner();
    if (owner.userId === null) throw new Error(translate("Sign in before changing workspace lock settings."));
    writeStored(accountScopedStorageKey(appLockKey), JSON.stringify({ ...config, owner }));
  }
  announceAppLockChange();
}

/** Removes the lock from this device. */
export function clearAppLockConfig(): void {
  // Every place is emptied whatever the platform: on the phone isDeviceLocked looks at both keys,
  // so a record left under one of them would go on locking.
  window.desktop?.clearSecureAppLockConfig?.();
  writeStored(appLockKey, null);
  writeStored(accountScopedStorageKey(appLockKey), null);
  announceAppLockChange();
}

/**
 * Being enabled is not enough; there must also be something to unlock with. In a browser no hash
 * is kept, so there serverPinConfigured carries the lock. A record with enabled true, no hash and
 * both flags false gives false.
 */
export function isAppLockActive(): boolean {
  const config = readAppLockConfig();
  return (
    config.enabled && (config.serverPinConfigured || Boolean(config.hash) || config.legacyRequiresReauthentication)
  );
}

/** Tells of changes here, in other tabs, and of another person signing in. */
export function subscribeAppLockChanges(listener: () => void): () => void {
  const stopUser = subscribeUserChanges(listener);
  window.addEventListener(changeEvent, listener);
  // The browser sends this event only to other tabs, which is why changes made in this one need an
  // event of their own.
  window.addEventListener("storage", listener);
  return () => {
    stopUser();
    window.removeEventListener(changeEvent, listener);
    window.removeEventListener("storage", listener);
  };
}

/** The server, or another tab, has locked the session. */
export function markSessionLocked(): void {
  // A session that is already locked stays silent, so repeated reports of the lock do not wake the
  // listeners again.
  if (readStored(unlockedFlagKey, "session") === null) return;
  writeStored(unlockedFlagKey, null, "session");
  announceAppLockChange();
}

export function markSessionUnlocked(): void {
  writeStored(unlockedFlagKey, "1", "session");
  announceAppLockChange();
}

export function announceAppLockChange(): void {
  window.dispatchEvent(new CustomEvent(changeEvent));
}

function readAccountRecord(): AppLockConfig {
  const record = readStoredRecord(accountScopedStorageKey(appLockKey));
  const owner = currentOwner();
  // Both sides may hold a null userId, but writeAppLockConfig never saves such an owner.
  const isOwn = isRecord(record?.owner) && record.owner.userId === owner.userId && record.owner.origin === owner.origin;
  if (record && isOwn) return withDefaults(record);
  const serverPinConfigured = readStoredProfile()?.appLockPinConfigured === true;
  const older = readStoredRecord(appLockKey);
  // An older lock counts only with a hash and a salt. If the server has no PIN, the result is
  // enabled with legacyRequiresReauthentication; if it has one, the server's PIN takes precedence
  // and the flag stays false. The older hash and salt are not passed on in either case.
  const isOlderLock = older?.enabled === true && Boolean(older.hash) && Boolean(older.salt);
  return {
    ...withDefaults(null),
    enabled: serverPinConfigured || isOlderLock,
    serverPinConfigured,
    legacyRequiresReauthentication: isOlderLock && !serverPinConfigured,
  };
}

function readDesktopRecord(): unknown {
  const local = readStoredRecord(appLockKey);
  if (!isSecureStoreAvailable()) return local;
  const secure = window.desktop?.getSecureAppLockConfig?.();
  // A record in the secure store wins, and one in browser storage is then not looked at.
  if (secure) return secure;
  // From a time before the secure store: moved there, and removed here once that is confirmed.
  if (!local || window.desktop?.saveSecureAppLockConfig?.(local) === true) writeStored(appLockKey, null);
  return local;
}

function isSecureStoreAvailable(): boolean {
  return window.desktop?.isSecureAppLockStorageAvailable?.() === true;
}

function currentOwner() {
  return { userId: readStoredProfile()?.id ?? null, origin: window.location.origin };
}

function withDefaults(stored: unknown): AppLockConfig {
  const record = isRecord(stored) ? stored : {};
  const kdf = isRecord(record.kdf) ? record.kdf : { version: "" };
  // Takes numeric text too: "15" gives 15, while 0, -3, "abc" and a missing value give the
  // fallback, because NaN > 0 is false.
  const positive = (value: unknown, fallback: number) => (Number(value) > 0 ? Number(value) : fallback);
  const text = (value: unknown) => (typeof value === "string" && value ? value : null);
  const biometric = isRecord(record.biometric) ? record.biometric : {};
  const isOurCredential =
    biometric.provider === deviceCredential.provider && biometric.credentialId === deviceCredential.credentialId;
  return {
    enabled: record.enabled === true,
    owner: isRecord(record.owner) ? (record.owner as AppLockConfig["owner"]) : null,
    serverPinConfigured: record.serverPinConfigured === true,
    legacyRequiresReauthentication: record.legacyRequiresReauthentication === true,
    salt: text(record.salt),
    hash: text(record.hash),
    kdf: {
      version: text(kdf.version) ?? "",
      iterations: positive(kdf.iterations, pinHashing.iterations),
      keyBits: positive(kdf.keyBits, pinHashing.keyBits),
    },
    idleMinutes: positive(record.idleMinutes, 10),
    biometric: isOurCredential ? { ...noBiometrics, ...biometric } : noBiometrics,
    retry: { ...noRetries, ...(isRecord(record.retry) ? record.retry : {}) },
  };
}
