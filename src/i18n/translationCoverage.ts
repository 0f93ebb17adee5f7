// Checks a language on a sample of texts, for the page on which translators look at their work.
import { type LanguageId, normalizeLanguage } from "./languages.js";
import { translateText } from "./translate.js";

type CoverageRow = { source: string; translated: string; changed: boolean; suspicious: boolean; blank: boolean };
/**
 * `changed` and `unchanged` add up to `total`; `suspicious` and `blank` overlap with them and with
 * each other.
 */
export type TranslationCoverage = {
  language: LanguageId;
  total: number;
  changed: number;
  unchanged: number;
  suspicious: number;
  blank: number;
  rows: CoverageRow[];
};

const sample = [
  "Dashboard",
  "Settings",
  "Security center",
  "Workspace appearance",
  "Company profile",
  "LAN sharing",
  "Performance optimizer",
  "Operations hub",
  "Save changes",
  "Loading workspace",
  "Access denied",
  "Active sessions",
  "Background jobs",
  "Palette and language",
  "Last run",
  "Current",
  "Backup guide",
  "Users & roles",
  "Audit log",
  "Language saved. Reloading the app now...",
];

export function buildTranslationCoverage(language: unknown = "en", terms: readonly string[] = []): TranslationCoverage {
  const id = normalizeLanguage(language);
  // An empty list falls back to the sample, so `total` is never 0. Duplicate terms each keep their
  // own row.
  const rows = (terms.length > 0 ? terms : sample).map((source) => {
    const translated = translateText(id, source);
    // An exact comparison: a word spelled alike in both languages also counts as unchanged.
    const changed = translated !== source;
    // "Hi {name}" translated to "" is changed, suspicious and blank at once; a text that came back
    // as it was is never suspicious.
    return {
      source,
      translated,
      changed,
      suspicious: changed && isBroken(source, translated),
      blank: !translated.trim(),
    };
  });
  const count = (flag: "changed" | "suspicious" | "blank") => rows.filter((row) => row[flag]).length;
  const changed = count("changed");
  return {
    language: id,
    total: rows.length,
    changed,
    unchanged: rows.length - changed,
    suspicious: count("suspicious"),
    blank: count("blank"),
    rows,
  };
}

/** A lost {placeholder}, or letters that were saved in the wrong encoding. */
function isBroken(source: string, translated: string): boolean {
  // Sorted, because a translation may reorder them: "{b} of {a}" and "{a} of {b}" both give
  // "{a},{b}". A repeated one must recur equally often.
  const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort().join();
  // "é" stored as UTF-8 but read as Latin-1 turns into "Ã©", which `Ã.` catches.
  return placeholders(source) !== placeholders(translated) || /\uFFFD|Ã.|Ø.Ù/.test(translated);
}
