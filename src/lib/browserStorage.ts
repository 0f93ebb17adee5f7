// The browser's storage, which may be full, switched off or hold nonsense: then a value is simply not there.
import { isRecord } from "../../lib/isRecord.js";

type Area = "local" | "session";

export function readStored(key: string | null, area: Area = "local"): string | null {
  try {
    return key === null ? null : storageOf(area).getItem(key);
  } catch {
    return null;
  }
}

/** True when the value is kept (null removes it). */
export function writeStored(key: string | null, value: string | null, area: Area = "local"): boolean {
  if (key === null) return false;
  try {
    if (value === null) storageOf(area).removeItem(key);
    else storageOf(area).setItem(key, value);
    return true;
  } catch {
    return false;
  }
}

/** The stored record, or null when there is none or it is not a plain object. */
export function readStoredRecord(key: string | null, area: Area = "local"): Record<string, unknown> | null {
  const parsed = parseJson(readStored(key, area));
  return isRecord(parsed) ? parsed : null;
}

export function parseJson(text: string | null): unknown {
  try {
    return text === null ? null : JSON.parse(text);
  } catch {
    return null;
  }
}

function storageOf(area: Area): Storage {
  return area === "local" ? window.localStorage : window.sessionStorage;
}
