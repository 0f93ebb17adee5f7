// The PIN of the workspace lock: setting it, and checking it where no server does.
import { readApiErrorMessage } from "../apiErrors.js";
import { apiFetch } from "../apiRequest.js";
import { clientPlatform } from "../desktopBridge.js";
import type { StepUpCredentials } from "../exportStepUp.js";
import { type AppLockConfig, noRetries, pinHashing, readAppLockConfig, writeAppLockConfig } from "./appLockConfig.js";
import { unlockWithServerPin } from "./serverPin.js";

export type PinCheck = {
  ok: boolean;
  reason?: "pin_not_configured" | "temporarily_blocked" | "incorrect_pin";
  blocked: boolean;
  retryAfterMs: number;
  failedAttempts?: number;
  migrated?: boolean;
  sessionUnlocked?: boolean;
};

/** Never change it: every PIN already set was hashed with it, here and in the desktop application. */
const pinLabel = "vbnq-pin-seal:";

/** Sets or replaces the PIN. The server and this device ask for six digits and a fresh proof of who it is. */
export async function configureAppLockPin(pin: string, credentials: StepUpCredentials | object = {}): Promise<void> {
  const isDesktop = clientPlatform() === "desktop";
  const salt = hex(crypto.getRandomValues(new Uint8Array(16)));
  // In a browser the server alone checks the PIN, so nothing that could be guessed from is left on the device.
  const isCheckedHere = clientPlatform() !== "web";
  const hash = isCheckedHere ? await deriveAppLockPinHash(pin, salt, pinHashing) : null;
  if (!isDesktop) {
    const answer = await apiFetch("/auth/app-lock/configure", {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify({ ...credentials, pin }),
    });
    if (!answer.ok) throw new Error(await readApiErrorMessage(answer));
  }
  writeAppLockConfig({
    ...readAppLockConfig(),
    enabled: true,
    serverPinConfigured: !isDesktop,
    legacyRequiresReauthentication: false,
    salt: isCheckedHere ? salt : null,
    hash,
    kdf: pinHashing,
    retry: noRetries,
  });
}

export async function deriveAppLockPinHash(
  pin: string,
  salt: string,
  { iterations = pinHashing.iterations, keyBits = pinHashing.keyBits } = {},
): Promise<string> {
  const bytes = new TextEncoder();
  const key = await crypto.subtle.importKey("raw", bytes.encode(pin), "PBKDF2", false, ["deriveBits"]);
  const algorithm = { name: "PBKDF2", hash: "SHA-256", salt: bytes.encode(pinLabel + salt), iterations };
  return hex(new Uint8Array(await crypto.subtle.deriveBits(algorithm, key, keyBits)));
}

export async function verifyAppLockPin(pin: string): Promise<PinCheck> {
  if (clientPlatform() !== "desktop") {
    await unlockWithServerPin(pin);
    return { ok: true, blocked: false, retryAfterMs: 0, sessionUnlocked: true };
  }
  const config = readAppLockConfig();
  const waitMs = blockedForMs(config);
  if (!config.salt || !config.hash) return { ok: false, reason: "pin_not_configured", blocked: false, retryAfterMs: 0 };
  if (waitMs > 0) return { ok: false, reason: "temporarily_blocked", blocked: true, retryAfterMs: waitMs };
  const isModern = config.kdf.version === pinHashing.version;
  const hash = isModern ? await deriveAppLockPinHash(pin, config.salt, config.kdf) : await legacyHash(pin, config.salt);
  if (hash !== config.hash) return countFailedAttempt(config);
  if (isModern) writeAppLockConfig({ ...config, retry: noRetries });
  else await configureAppLockPin(pin);
  return { ok: true, blocked: false, retryAfterMs: 0, migrated: !isModern };
}

/** As the desktop does: four tries, then a wait that doubles from half a minute to a quarter of an hour. */
export function countFailedAttempt(config: AppLockConfig): PinCheck {
  const failedAttempts = config.retry.failedAttempts + 1;
  const retryAfterMs = failedAttempts > 4 ? Math.min(900_000, 30_000 * 2 ** (failedAttempts - 5)) : 0;
  const now = Date.now();
  const blockedUntil = retryAfterMs > 0 ? new Date(now + retryAfterMs).toISOString() : null;
  writeAppLockConfig({ ...config, retry: { failedAttempts, blockedUntil, lastFailedAt: new Date(now).toISOString() } });
  const reason = retryAfterMs > 0 ? "temporarily_blocked" : "incorrect_pin";
  return { ok: false, reason, blocked: retryAfterMs > 0, retryAfterMs, failedAttempts };
}

export function blockedForMs({ retry }: AppLockConfig): number {
  return Math.max(0, (Date.parse(retry.blockedUntil ?? "") || 0) - Date.now());
}

async function legacyHash(pin: string, salt: string): Promise<string> {
  const text = new TextEncoder().encode(`${salt}:${pin}`);
  return hex(new Uint8Array(await crypto.subtle.digest("SHA-256", text)));
}

function hex(bytes: Uint8Array): string {
  return [...bytes].map((byte) => byte.toString(16).padStart(2, "0")).join("");
}
