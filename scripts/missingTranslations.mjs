// @ts-check
// Finds the texts of the client that a language still lacks. `node scripts/missingTranslations.mjs fa-AF` prints them
// ready to be filled in, one block for each file.
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { dirname, join, relative } from "node:path";
import { fileURLToPath } from "node:url";

const sourceFolder = join(dirname(fileURLToPath(import.meta.url)), "..", "src");
const translationFolder = join(sourceFolder, "i18n", "translations");
export const translatedLanguages = ["es", "fa-AF", "ps-AF", "ru", "zh-CN", "ar", "hi"];

/**
 * Every text in the sources, with the file of translations it belongs to: the page's area, or the kit's.
 * @returns {Map<string, Set<string>>} area → texts
 */
function sourceTexts() {
  /** @type {Map<string, Set<string>>} */
  const areas = new Map();
  for (const path of readdirSync(sourceFolder, { recursive: true, encoding: "utf8" })) {
    if (!/\.tsx?$/.test(path) || /\.test\.tsx?$/.test(path)) continue;
    // The frame is as large as a page, and nobody sees it before signing in.
    const [, area = "kit"] = /^(?:pages|components(?=[\\/]shell))[\\/]([^\\/]+)[\\/]/.exec(path) ?? [];
    const texts = areas.get(area) ?? new Set();
    for (const text of textsIn(readFileSync(join(sourceFolder, path), "utf8"))) texts.add(text);
    areas.set(area, texts);
  }
  // The rights that people are granted are named in a list of their own.
  const rights = JSON.parse(readFileSync(join(sourceFolder, "lib", "enterprisePrivileges.json"), "utf8"));
  for (const [group, label] of Object.values(rights)) areas.get("settings")?.add(group).add(label);
  return areas;
}

/**
 * What the language lacks, and what it holds although no source has it any more.
 * @param {string} language
 * @returns {{ missing: Record<string, string[]>, unused: Record<string, string[]>, broken: string[] }}
 */
export function compareLanguage(language) {
  const areas = sourceTexts();
  const table = readTable(language);
  /** @param {string} area */
  const textsOf = (area) => Object.keys(table.get(area) ?? {});
  const everywhere = [...table.keys()].flatMap(textsOf);
  // Before signing in only these two are loaded, so their texts must stand in them.
  /** @param {string} area */
  const reachableFrom = (area) =>
    new Set(
      area === "kit" ? textsOf("kit") : area === "sign-in" ? [...textsOf("kit"), ...textsOf("sign-in")] : everywhere,
    );
  /** @type {Record<string, string[]>} */
  const missing = {};
  /** @type {Record<string, string[]>} */
  const unused = {};
  const used = new Set([...areas.values()].flatMap((texts) => [...texts]));
  const kitTexts = areas.get("kit") ?? new Set();
  for (const [area, texts] of areas) {
    const known = reachableFrom(area);
    const lacking = [...texts].filter((text) => !known.has(text) && (area === "kit" || !kitTexts.has(text)));
    if (lacking.length > 0) missing[area] = lacking;
  }
  for (const [area, texts] of table) {
    // Sentences of the server are in no source of the client.
    const stale = area.startsWith("server") ? [] : Object.keys(texts).filter((text) => !used.has(text));
    if (stale.length > 0) unused[area] = stale;
  }
  return { missing, unused, broken: brokenPlaceholders(table) };
}

/** @param {string} code */
function textsIn(code) {
  const literal = `"(?:[^"\\\\]|\\\\.)*"`;
  const calls = new RegExp(`\\b(?:translate|textToTranslate)\\(\\s*(${literal})`, "g");
  const texts = [...code.matchAll(calls)].map((match) => match[1]);
  for (const [, list = ""] of code.matchAll(/\btextsToTranslate\(\{([\s\S]*?)\n\s*\}\)/g)) {
    texts.push(...[...list.matchAll(new RegExp(`:\\s*(${literal})`, "g"))].map((match) => match[1]));
  }
  return texts.map((text) => JSON.parse(text ?? '""'));
}

/** @param {string} language */
function readTable(language) {
  const folder = join(translationFolder, language);
  /** @type {Map<string, Record<string, unknown>>} */
  const table = new Map();
  if (!existsSync(folder)) return table;
  for (const file of readdirSync(folder)) {
    table.set(file.replace(".json", ""), JSON.parse(readFileSync(join(folder, file), "utf8")));
  }
  return table;
}

/**
 * Translations that lost or invented a {name}: the figure or the customer would be missing on screen.
 * @param {Map<string, Record<string, unknown>>} table
 */
function brokenPlaceholders(table) {
  /** @param {string} text */
  const names = (text) => [...new Set(text.match(/\{\w+\}/g) ?? [])].sort().join();
  return [...table].flatMap(([area, texts]) =>
    Object.entries(texts).flatMap(([text, translation]) => {
      const forms = typeof translation === "string" ? [translation] : Object.values(Object(translation));
      // "One day" may leave out the number, so only one form must have them all.
      return forms.some((form) => names(String(form)) === names(text)) ? [] : [`${area}: ${text}`];
    }),
  );
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const languages = process.argv[2] ? [process.argv[2]] : translatedLanguages;
  for (const language of languages) {
    for (const [area, texts] of Object.entries(compareLanguage(language).missing)) {
      console.log(`\n${relative(process.cwd(), join(translationFolder, language, `${area}.json`))}`);
      console.log(JSON.stringify(Object.fromEntries(texts.map((text) => [text, ""])), null, 2));
    }
  }
}
