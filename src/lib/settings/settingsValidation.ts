// Says what is wrong with a value before it is saved, all of it at once.
import { isEmailAddress } from "../../../lib/emailForm.js";
import { textToTranslate, translate } from "../../i18n/useTranslate.js";
import type { SettingsEntry, SettingValidation } from "./settingsEntry.js";
import { settingById } from "./settingsRegistry.js";

/**
 * Checks a value against an entry's validation and returns all complaints as translated sentences.
 * Each possible complaint is a pair of a condition and a text, and only the pairs whose condition
 * is true are turned into messages. An empty value takes a separate path, where nothing but
 * `required` matters.
 */
type Check = [isWrong: boolean, text: string];

export function validateSettingValue(
  entryOrId: Pick<SettingsEntry, "label" | "validation"> | string,
  value: unknown,
): { valid: boolean; errors: readonly string[] } {
  const entry = typeof entryOrId === "string" ? settingById.get(entryOrId) : entryOrId;
  if (!entry) return { valid: false, errors: [translate("Unknown setting.")] };
  const { validation } = entry;
  // False and 0 are real values and don't count as empty.
  const isEmpty = value === "" || value === null || value === undefined;
  const checks: Check[] = isEmpty
    ? [[validation.required === true, textToTranslate("{label} is required.")]]
    : checksOf(validation, value);
  // Fills the placeholders of the texts: 3 for the default page size, whose minimum is 5, puts
  // that label and 5 into "{label} must be at least {min}."
  const values = { label: translate(entry.label), ...limitsOf(validation) };
  const errors = checks.filter(([isWrong]) => isWrong).map(([, text]) => translate(text, values));
  return { valid: errors.length === 0, errors: Object.freeze(errors) };
}

function checksOf({ type, allowedValues, min, max, maxLength }: SettingValidation, value: unknown): Check[] {
  const text = String(value);
  const number = Number(value);
  // The limits are compared only when this holds, so a value that isn't a number gets one
  // complaint and not three.
  const isNumber = type === "number" && Number.isFinite(number);
  const isAddress = URL.canParse(text);
  return [
    [type === "boolean" && typeof value !== "boolean", textToTranslate("{label} must be true or false.")],
    [type === "number" && !isNumber, textToTranslate("{label} must be a number.")],
    [isNumber && min !== undefined && number < min, textToTranslate("{label} must be at least {min}.")],
    [isNumber && max !== undefined && number > max, textToTranslate("{label} must be at most {max}.")],
    [
      maxLength !== undefined && text.length > maxLength,
      textToTranslate("{label} must be at most {maxLength} characters."),
    ],
    [
      allowedValues !== undefined && !allowedValues.includes(value),
      textToTranslate("{label} has an unsupported value."),
    ],
    [type === "email" && !isEmailAddress(text), textToTranslate("{label} must be a valid email address.")],
    [type === "url" && !isAddress, textToTranslate("{label} must be a valid URL.")],
    [type === "url" && isAddress && !/^https?:/i.test(text), textToTranslate("{label} must use HTTP or HTTPS.")],
    [type === "time" && !/^([01]\d|2[0-3]):[0-5]\d$/.test(text), textToTranslate("{label} must use HH:MM time.")],
    [type === "timezone" && !isTimezone(text), textToTranslate("{label} must be a valid IANA timezone.")],
  ];
}

function limitsOf({ min, max, maxLength }: SettingValidation): Record<string, number> {
  // Drops limits that aren't set but keeps a limit of 0.
  const limits = Object.entries({ min, max, maxLength }).filter(([, limit]) => limit !== undefined);
  return Object.fromEntries(limits) as Record<string, number>;
}

function isTimezone(name: string): boolean {
  try {
    // The constructor throws a RangeError for a zone it doesn't know, and that is the whole test.
    return Boolean(new Intl.DateTimeFormat("en", { timeZone: name }));
  } catch {
    return false;
  }
}
