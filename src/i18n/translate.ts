// Turns the English texts of the program into the language of the screen.
import { changeListeners } from "../lib/changeListeners.js";
import { formatTemplate, type TextValues } from "./formatTemplate.js";
import { type LanguageId, languageOf, normalizeLanguage } from "./languages.js";

/** A translation, or one for each way the language counts ("1 day", "2 days"), chosen by the value {count}. */
export type Translation = string | Partial<Record<Intl.LDMLPluralRule, string>>;

type Table = {
  texts: Map<string, Translation>;
  folded: Map<string, Translation>;
  templates: { pattern: RegExp; names: string[]; translation: Translation }[] | null;
};

const tables = new Map<LanguageId, Table>();
const loadedFiles = new Map<string, Promise<void>>();
const changes = changeListeners();
let loadVersion = 0;

const files = import.meta.glob<Record<string, Translation>>("./translations/*/*.json", { import: "default" });

/** What the pages before signing in need. The rest is large and waits for the workspace. */
const startAreas = ["kit", "sign-in", "server-sign-in"];

/** Loads what the language still lacks. It never fails: a text without its translation shows in English. */
export async function loadTranslations(language: string, scope: "start" | "workspace"): Promise<void> {
  const id = normalizeLanguage(language);
  const wanted = Object.keys(files).filter((path) => {
    const [, , folder, file = ""] = path.split("/");
    return folder === id && (scope === "workspace" || startAreas.includes(file.replace(".json", "")));
  });
  const missing = wanted.filter((path) => !loadedFiles.has(path));
  for (const path of missing) loadedFiles.set(path, loadFile(id, path));
  await Promise.all(wanted.map((path) => loadedFiles.get(path)));
  if (missing.length > 0) {
    loadVersion += 1;
    changes.notify();
  }
}

export function translationLoadVersion(): number {
  return loadVersion;
}

export const subscribeTranslationLoads = changes.subscribe;

/** The text in the given language, with each {name} filled in. */
export function translateText(language: string, text: string, values?: TextValues): string {
  const id = normalizeLanguage(language);
  const translation = findTranslation(id, text);
  if (translation !== undefined) return formatTemplate(chooseForm(id, translation, values), values);
  return formatTemplate(text, values);
}

/** The same for a finished English sentence from the server, in which names and figures are already filled in. */
export function translateFinishedText(language: string, text: string): string {
  const id = normalizeLanguage(language);
  const translation = findTranslation(id, text);
  if (translation !== undefined) return chooseForm(id, translation, undefined);
  for (const { pattern, names, translation } of templatesOf(id)) {
    const match = pattern.exec(text);
    if (!match) continue;
    const values = Object.fromEntries(names.map((name, index) => [name, match[index + 1] ?? ""]));
    return formatTemplate(chooseForm(id, translation, values), values);
  }
  return text;
}

async function loadFile(language: LanguageId, path: string): Promise<void> {
  try {
    const texts = await files[path]?.();
    const table = tableOf(language);
    for (const [text, translation] of Object.entries(texts ?? {})) {
      table.texts.set(text, translation);
      table.folded.set(fold(text), translation);
    }
    table.templates = null;
  } catch (error) {
    loadedFiles.delete(path);
    console.warn("[i18n] failed to load locale assets for", language, error);
  }
}

function tableOf(language: LanguageId): Table {
  const table = tables.get(language) ?? { texts: new Map(), folded: new Map(), templates: null };
  tables.set(language, table);
  return table;
}

function findTranslation(language: LanguageId, text: string): Translation | undefined {
  const table = tables.get(language);
  if (!table) return undefined;
  const whole = table.texts.get(text) ?? table.folded.get(fold(text));
  if (whole) return whole;
  // "Customer:" is found as "Customer", so that a label need not be translated with each ending.
  const [, stem = "", ending = ""] = /^(.*?)([:.!?…]+)$/s.exec(text.trim()) ?? [];
  const translated = stem && table.folded.get(fold(stem));
  return typeof translated === "string" && translated ? translated + ending : undefined;
}

function fold(text: string): string {
  return text.trim().replace(/\s+/g, " ").toLowerCase();
}

function chooseForm(language: LanguageId, translation: Translation, values: TextValues | undefined): string {
  if (typeof translation === "string") return translation;
  const count = Number(String(values?.count ?? 0).replaceAll(",", ""));
  const rule = new Intl.PluralRules(languageOf(language).locale).select(Number.isFinite(count) ? count : 0);
  return translation[rule] ?? translation.other ?? "";
}

function templatesOf(language: LanguageId): NonNullable<Table["templates"]> {
  const table = tableOf(language);
  table.templates ??= [...table.texts]
    .filter(([text]) => /\{\w+\}/.test(text))
    .map(([text, translation]) => {
      const names = [...text.matchAll(/\{(\w+)\}/g)].map((match) => match[1] ?? "");
      const parts = text.split(/\{\w+\}/).map((part) => part.replace(/[.*+?^${}()|[\]\\]/g, "\\$&"));
      return { pattern: new RegExp(`^${parts.join("(.+?)")}$`, "s"), names, translation };
    });
  return table.templates;
}
