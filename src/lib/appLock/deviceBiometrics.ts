// Fingerprint or face in place of the PIN, where the desktop application can ask the system for it.
import { translate } from "../../i18n/useTranslate.js";
import { messageOf } from "../apiErrors.js";
import { clientPlatform, type NativeBiometricStatus } from "../desktopBridge.js";
import {
  type BiometricEnrolment,
  deviceCredential,
  noRetries,
  readAppLockConfig,
  writeAppLockConfig,
} from "./appLockConfig.js";
import { blockedForMs, countFailedAttempt } from "./appLockPin.js";

/**
 * Asks the desktop bridge whether the system can identify the person, and uses that to enrol or to
 * unlock. Both start from the status, which always comes back with all its fields filled, and only
 * then open the system's prompt. The outcome goes into the same lock config that the PIN uses, so
 * failed prompts and wrong PINs share one count and one waiting time.
 */
type Abortable = { signal?: AbortSignal };

const knownTypes = ["platform", "face", "faceid", "fingerprint", "touch", "touchid"];

export async function readNativeBiometricStatus({ signal }: Abortable = {}): Promise<Required<NativeBiometricStatus>> {
  const unavailable = { supported: false, available: false };
  // Without a window there is no bridge to ask, so this has to come before the first use of
  // window.desktop.
  if (typeof window === "undefined") return normalised({ ...unavailable, reason: "no_window" });
  signal?.throwIfAborted();
  const read = window.desktop?.getNativeBiometricStatus;
  if (!read) {
    const isDesktop = clientPlatform() === "desktop";
    return normalised({ ...unavailable, reason: isDesktop ? "native_biometric_bridge_missing" : "desktop_required" });
  }
  try {
    return normalised(await read());
  } catch (error) {
    // A failing call still counts as supported, since the bridge is there; only available turns
    // false. Callers thus get a reason instead of an exception.
    const reason = messageOf(error, "native_biometric_status_failed");
    return normalised({ supported: true, available: false, reason });
  }
}

export async function enrollAppLockBiometric(
  type = "platform",
  { signal }: Abortable = {},
): Promise<BiometricEnrolment> {
  signal?.throwIfAborted();
  // Letter case does not matter, so "FaceID" passes. The type is only checked: the enrolment is
  // stored as "platform" whichever was given.
  if (!knownTypes.includes(type.toLowerCase())) {
    throw new Error(translate("Use the device biometric prompt for app-lock enrollment."));
  }
  const status = await readNativeBiometricStatus({ signal });
  if (!status.available) {
    throw new Error(status.reason || translate("Device biometric authentication is not available on this computer."));
  }
  if (!(await askDevice(translate("Verify your identity to enroll Kelo Rorovi biometric unlock")))) {
    throw new Error(translate("Biometric enrollment was not verified by the device."));
  }
  const biometric: BiometricEnrolment = {
    enabled: true,
    ...deviceCredential,
    biometricType: "platform",
    createdAt: new Date().toISOString(),
    label: status.label,
  };
  // The config is read only now, after the prompt, so that changes made while it was open are
  // kept.
  writeAppLockConfig({ ...readAppLockConfig(), biometric });
  return biometric;
}

/** True when the device has confirmed the person. */
export async function unlockWithDeviceBiometrics({ signal }: Abortable = {}): Promise<boolean> {
  const config = readAppLockConfig();
  // A wait earned by wrong PINs holds here too, and the prompt is not even shown.
  if (!config.biometric.enabled || blockedForMs(config) > 0) return false;
  const { available } = await readNativeBiometricStatus({ signal });
  if (!available) return false;
  const isVerified = await askDevice(translate("Verify your identity to unlock Kelo Rorovi"));
  // Success clears the count of failures. A refusal adds one: with four already counted, the fifth
  // starts a wait of 30 seconds, for the PIN as well.
  if (isVerified) writeAppLockConfig({ ...config, retry: noRetries });
  else countFailedAttempt(config);
  return isVerified;
}

async function askDevice(message: string): Promise<boolean> {
  const answer = await window.desktop?.verifyNativeBiometric?.(message);
  // A missing bridge gives undefined, which counts as not confirmed.
  return answer?.verified === true;
}

/**
 * Only a literal true makes a status supported or available. When no reason is given, an available
 * device gets an empty one and any other gets "native_status_unknown", so enrolment has a text to
 * fail with.
 */
function normalised(status: NativeBiometricStatus): Required<NativeBiometricStatus> {
  return {
    supported: status.supported === true,
    available: status.available === true,
    provider: status.provider ?? deviceCredential.provider,
    label: status.label ?? "Device biometrics",
    reason: status.reason ?? (status.available ? "" : "native_status_unknown"),
    biometricTypes: status.biometricTypes ?? ["face", "fingerprint", "pin"],
  };
}
