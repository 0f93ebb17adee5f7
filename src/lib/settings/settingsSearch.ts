// Finds settings by what people call them, in their language or in English.
import { translate } from "../../i18n/useTranslate.js";
import { foldSearchText, searchTextOf } from "../foldSearchText.js";
import { evaluateSettingAccess, type SettingAccess, type SettingsContext } from "./settingsAccess.js";
import type { SettingsEntry } from "./settingsEntry.js";
import { settingsRegistry } from "./settingsRegistry.js";

/**
 * Searches the entries' keywords for the folded query, judges access for the matches only, and
 * returns the best ones with that access attached. Hidden entries are left out in any case,
 * disabled ones unless asked for. Sorting comes before the limit, so the cut removes the weakest
 * matches.
 */
type SearchOptions = {
  kinds?: readonly SettingsEntry["kind"][];
  limit?: number;
  includeDisabled?: boolean;
  /** Where to look; among all registered settings when not given. */
  entries?: readonly SettingsEntry[];
};
export type FoundSetting = SettingsEntry & { access: SettingAccess };

export function searchSettings(
  query: string,
  context: SettingsContext,
  {
    kinds = ["destination", "section", "setting"],
    limit = 50,
    includeDisabled = false,
    entries = settingsRegistry,
  }: SearchOptions = {},
): FoundSetting[] {
  const wanted = foldSearchText(query);
  // Every text contains the empty string, so without this a blank query would return everything.
  if (!wanted) return [];
  return entries
    .filter((entry) => kinds.includes(entry.kind) && searchTextOf(entry.searchKeywords, translate).includes(wanted))
    .map((entry) => ({ ...entry, access: evaluateSettingAccess(entry, context) }))
    .filter(({ access }) => access.visible && (access.enabled || includeDisabled))
    .sort((a, b) => scoreOf(b, wanted) - scoreOf(a, wanted) || a.label.localeCompare(b.label))
    .slice(0, limit);
}

function scoreOf({ label }: SettingsEntry, wanted: string): number {
  const names = [foldSearchText(label), foldSearchText(translate(label))];
  if (names.includes(wanted)) return 100;
  if (names.some((name) => name.startsWith(wanted))) return 50;
  // "contrast" inside "High contrast" scores 25; 10 remains for entries found only through
  // description, category or keywords.
  return names.some((name) => name.includes(wanted)) ? 25 : 10;
}
