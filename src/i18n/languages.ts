// The languages the program speaks, and how each writes its numbers.

export type LanguageId = "en" | "es" | "fa-AF" | "ps-AF" | "ru" | "zh-CN" | "ar" | "hi";

export type Language = {
  id: LanguageId;
  label: string;
  nativeName: string;
  dir: "ltr" | "rtl";
  region: string;
  /** Dari, Pashto, Arabic and Hindi show Latin digits: figures must read the same for everyone in a company. */
  locale: string;
};

export const SUPPORTED_LANGUAGES: readonly Language[] = [
  { id: "en", label: "English", nativeName: "English", dir: "ltr", region: "Default", locale: "en-US" },
  { id: "es", label: "Spanish", nativeName: "Español", dir: "ltr", region: "España / Latinoamérica", locale: "es-ES" },
  { id: "fa-AF", label: "Dari", nativeName: "دری", dir: "rtl", region: "Afghanistan", locale: "fa-AF-u-nu-latn" },
  { id: "ps-AF", label: "Pashto", nativeName: "پښتو", dir: "rtl", region: "Afghanistan", locale: "ps-AF-u-nu-latn" },
  { id: "ru", label: "Russian", nativeName: "Русский", dir: "ltr", region: "Россия", locale: "ru-RU" },
  { id: "zh-CN", label: "Chinese", nativeName: "Simplified Chinese", dir: "ltr", region: "China", locale: "zh-CN" },
  { id: "ar", label: "Arabic", nativeName: "العربية", dir: "rtl", region: "العالم العربي", locale: "ar-u-nu-latn" },
  { id: "hi", label: "Hindi", nativeName: "Hindi", dir: "ltr", region: "India", locale: "hi-IN-u-nu-latn" },
];

const ownScript: Partial<Record<LanguageId, string>> = { "zh-CN": "简体中文", hi: "हिन्दी" };

/** Each by the name that its own speakers read, for lists to choose from. */
export const languageNames = SUPPORTED_LANGUAGES.map(({ id, dir, nativeName }) => ({
  value: id,
  label: ownScript[id] ?? nativeName,
  dir,
}));

const otherNames: Record<string, LanguageId> = {
  fa: "fa-AF",
  prs: "fa-AF",
  dari: "fa-AF",
  دری: "fa-AF",
  ps: "ps-AF",
  pus: "ps-AF",
  pashto: "ps-AF",
  پښتو: "ps-AF",
  zh: "zh-CN",
  es: "es",
  ru: "ru",
  ar: "ar",
  hi: "hi",
};

/** The language meant by a code or name from anywhere; English for what we do not speak. */
export function normalizeLanguage(value: unknown): LanguageId {
  const [code = ""] = String(value ?? "en")
    .trim()
    .toLowerCase()
    .replaceAll("_", "-")
    .split("-");
  return otherNames[code] ?? "en";
}

export function languageOf(value: unknown): Language {
  const id = normalizeLanguage(value);
  return SUPPORTED_LANGUAGES.find((language) => language.id === id) ?? (SUPPORTED_LANGUAGES[0] as Language);
}
