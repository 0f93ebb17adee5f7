// How values from Google are read: in one form each, and nothing at all where a value says nothing.
import { isEmailAddress } from "../../../../lib/emailForm.js";
import { shortened } from "../../../../lib/shortened.js";
import { enteredText } from "./enteredText.js";

/**
 * Each function reduces one unknown value by itself, absent ones included. When nothing usable is
 * left, text becomes null, an address or number an empty string, and scopes an empty list.
 */
export function cleanText(value: unknown, most = 191): string | null {
  const text = value === undefined || value === null ? "" : enteredText(String(value));
  return shortened(text.replace(/\s+/g, " "), most) || null;
}

export function normalizeEmail(value: unknown): string {
  const email = String(value ?? "")
    .trim()
    .toLowerCase();
  return isEmailAddress(email) ? email : "";
}

/**
 * "+31 20 123" leaves seven digits, "3120123", and is kept; six would give "".
 */
export function normalizePhone(value: unknown): string {
  const digits = String(value ?? "").replace(/[^0-9]/g, "");
  return digits.length >= 7 ? digits : "";
}

/**
 * "a b a" gives ["a", "b"].
 */
export function scopesFrom(value: unknown): string[] {
  const scopes: unknown[] = Array.isArray(value) ? value : String(value ?? "").split(/\s+/);
  return [...new Set(scopes.map((scope) => String(scope).trim()).filter(Boolean))];
}
