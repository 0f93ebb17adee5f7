// What may stand in a policy. What a person sends is refused with a sentence when it is wrong; what is stored is repaired.
import { isEmailAddress } from "../../../../lib/emailForm.js";
import { isRecord, recordOf } from "../../../../lib/isRecord.js";
import { shortened } from "../../../../lib/shortened.js";
import { badRequest } from "../../errors.js";
import { isTimezone } from "../ledger/accountingDate.service.js";
import { type PolicyField, type PolicySection, schema } from "./companyPolicySchema.js";

export type PolicyValue = boolean | number | string;
/** A secret stands here only sealed, under the name that `ciphertextKey` gives it. */
export type StoredSection = Record<string, PolicyValue>;
export type StoredDocument = { version: number; sections: Record<string, StoredSection> };
export type PublicSection = {
  id: string;
  definition: PolicySection;
  values: Record<string, PolicyValue>;
  /** Whether a secret is stored. The secret itself never leaves the server. */
  secrets: Record<string, boolean>;
};

const longestText = 4000;

/** Strict throws a refusal with the field's label; without it, a value that cannot stand gives way to the default. */
export function normalizeValue(field: PolicyField, value: unknown, { strict = false } = {}): PolicyValue {
  const read = { boolean: readFlag, number: readNumber, select: readChoice }[field.type as string] ?? readLine;
  const { value: usable, refusal } = read(field, value);
  if (strict && refusal) throw badRequest(`${field.label} ${refusal}`);
  return usable;
}

/** A whole document from whatever is stored. Sections and keys that the schema does not know are gone. */
export function normalizeStoredDocument(stored: unknown): StoredDocument {
  const sections = recordOf(recordOf(stored).sections);
  const normalized = Object.entries(schema.sections).map(([id, { fields }]) => {
    const section = recordOf(sections[id]);
    const values = fields.flatMap((field): [string, PolicyValue][] => {
      if (field.type !== "secret") return [[field.key, normalizeValue(field, section[field.key])]];
      const key = ciphertextKey(field);
      const ciphertext = section[key];
      return typeof ciphertext === "string" && ciphertext !== "" ? [[key, ciphertext]] : [];
    });
    return [id, Object.fromEntries(values)];
  });
  return { version: schema.version, sections: Object.fromEntries(normalized) };
}

export function publicSection(id: string, definition: PolicySection, stored: StoredSection): PublicSection {
  const secrets = definition.fields.filter((field) => field.type === "secret");
  return {
    id,
    definition: structuredClone(definition),
    values: Object.fromEntries(
      definition.fields.map((field) => [
        field.key,
        field.type === "secret" ? "" : normalizeValue(field, stored[field.key]),
      ]),
    ),
    secrets: Object.fromEntries(secrets.map((field) => [field.key, Boolean(stored[ciphertextKey(field)])])),
  };
}

export function ciphertextKey({ key }: PolicyField): string {
  return `${key}Ciphertext`;
}

/** A value that can stand, and what was wrong with the one given. */
type Reading = { value: PolicyValue; refusal?: string };

function readFlag(field: PolicyField, value: unknown): Reading {
  if (typeof value === "boolean") return { value };
  return { value: Boolean(value ?? field.default), refusal: "must be true or false" };
}

function readNumber({ default: fallback, min = -Infinity, max = Infinity }: PolicyField, value: unknown): Reading {
  const isText = typeof value === "string";
  if (value === undefined || value === null || (isText && !value.trim())) return { value: Number(fallback) };
  const number = isText || typeof value === "number" ? Number(value) : Number.NaN;
  if (!Number.isFinite(number)) return { value: Number(fallback), refusal: "must be a number" };
  // Where 0 switches something off, a value beyond the bounds was not meant to do that.
  if (number < min) return { value: Number(fallback) || min, refusal: `must be at least ${min}` };
  if (number > max) return { value: Number(fallback) || max, refusal: `must be at most ${max}` };
  return { value: number };
}

function readChoice({ default: fallback, options = [] }: PolicyField, value: unknown): Reading {
  const choice = isRecord(value) || Array.isArray(value) ? null : String(value ?? fallback);
  if (options.some((option) => option.value === choice)) return { value: String(choice) };
  return { value: String(fallback), refusal: "has an invalid selection" };
}

function readLine(field: PolicyField, value: unknown): Reading {
  const { type, maxLength = longestText, required, default: fallback } = field;
  const standard = String(fallback);
  if (typeof value === "object" && value !== null) return { value: standard, refusal: "must be a text" };
  const text = String(value ?? fallback).trim();
  if (!text) return required ? { value: standard, refusal: "is required" } : { value: text };
  const [isValid, form] = forms[type] ?? [];
  const cut = shortened(text, maxLength);
  const isSound = !isValid || isValid(cut);
  if (cut !== text) {
    return { value: isSound ? cut : standard, refusal: `must be at most ${maxLength} characters` };
  }
  return isSound ? { value: text } : { value: standard, refusal: `must be ${form}` };
}

const forms: Partial<Record<PolicyField["type"], [isValid: (text: string) => boolean, form: string]>> = {
  email: [isEmailAddress, "a valid email address"],
  url: [isWebAddress, "a valid HTTP or HTTPS URL"],
  timezone: [isTimezone, "a valid IANA timezone"],
};

function isWebAddress(text: string): boolean {
  return URL.canParse(text) && /^https?:$/.test(new URL(text).protocol);
}
