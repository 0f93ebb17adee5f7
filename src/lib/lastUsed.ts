// Remembers what a person last entered, to offer it again.
import { isRecord } from "../../lib/isRecord.js";
import { type PersonalStorageOptions, readPersonal, writePersonal } from "./accountStorage.js";
import { parseJson } from "./browserStorage.js";

type LastUsedOptions<Value> = PersonalStorageOptions & { fallback?: Value; maxAgeMs?: number };

export function rememberLastUsed(name: string, value: unknown, options?: PersonalStorageOptions): void {
  writePersonal(keyOf(name), JSON.stringify({ value, at: Date.now() }), options);
}

/** The remembered value, or the fallback when there is none or it is older than `maxAgeMs`. */
export function readLastUsed(name: string, options: LastUsedOptions<unknown> = {}): unknown {
  const { fallback = null, maxAgeMs, ...storage } = options;
  const record = parseJson(readPersonal(keyOf(name), storage));
  if (!isRecord(record)) return fallback;
  const isOld = maxAgeMs && typeof record.at === "number" && Date.now() - record.at > maxAgeMs;
  return isOld ? fallback : (record.value ?? fallback);
}

function keyOf(name: string): string {
  return `kelo.lastused.${name}`;
}
