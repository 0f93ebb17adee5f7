// The ways to reach somebody: each is kept as it was entered, and compared in one form for each kind.
import type { PartyContactPoint } from "../../../../generated/prisma/client.js";
import { booleanOf } from "../../../../lib/booleanOf.js";
import { isEmailAddress } from "../../../../lib/emailForm.js";
import { recordOf } from "../../../../lib/isRecord.js";
import { badRequest } from "../../errors.js";
import { enumeration, text } from "./crmCore.service.js";

/**
 * Checks contact points that arrive as unknown input and gives each a normalized value beside the
 * entered one. The list is walked once; each entry is normalized according to its kind, and kind
 * and normalized value together form the key by which repeats are found. The first entry that
 * breaks a rule rejects the whole list.
 */
export type ContactPoint = Pick<PartyContactPoint, "kind" | "value" | "normalizedValue" | "label" | "isPrimary">;

const pointKinds = ["email", "phone", "whatsapp", "website"] as const;
const mostPoints = 30;

export function points(given: unknown): ContactPoint[] {
  if (!Array.isArray(given) || given.length > mostPoints) throw badRequest(`Use up to ${mostPoints} contact points`);
  const known = new Set<string>();
  const primaryKinds = new Set<string>();
  return given.map((entry) => {
    const { label, isPrimary, ...point } = recordOf(entry);
    const kind = enumeration(point.kind, pointKinds);
    const value = text(point.value, 320, true);
    const normalizedValue = normalizePoint(kind, value);
    // Compared after normalizing: the phones "555 01 00" and "555-0100" both become 5550100 and
    // clash. The same digits as phone and as whatsapp pass, because the kind is part of the key.
    if (known.has(keyOf({ kind, normalizedValue }))) throw badRequest("Contact points must be distinct");
    known.add(keyOf({ kind, normalizedValue }));
    const primary = booleanOf(isPrimary) === true;
    if (primary && primaryKinds.has(kind)) throw badRequest("Choose one primary contact point per type");
    if (primary) primaryKinds.add(kind);
    return { kind, value, normalizedValue, label: text(label, 80), isPrimary: primary };
  });
}

export function normalizePoint(kind: string, value: unknown): string {
  const entered = text(value, 320, true);
  if (kind === "email") {
    if (!isEmailAddress(entered)) throw badRequest("Invalid email address");
    return entered.toLowerCase();
  }
  if (kind === "phone" || kind === "whatsapp") {
    // A leading plus disappears but leading zeros stay, so a number entered with 00 and one
    // entered with + remain different.
    const digits = entered.replace(/\D/g, "");
    if (digits.length < 7 || digits.length > 15) throw badRequest("Enter a complete phone number");
    return digits;
  }
  if (!URL.canParse(entered)) throw badRequest("Enter an absolute website URL");
  const { protocol, href } = new URL(entered);
  if (protocol !== "http:" && protocol !== "https:") throw badRequest("Website must use HTTP or HTTPS");
  // The parsed form is stored, which adds the slash after a bare host. Lower case applies to the
  // path too, so addresses that differ only in case count as one.
  return href.toLowerCase();
}

/** Two points with the same key are one. */
export function keyOf({ kind, normalizedValue }: Pick<ContactPoint, "kind" | "normalizedValue">): string {
  return `${kind} ${normalizedValue}`;
}
