// Finds records by a few letters, for the search over everything: accounts, entries, customers.
import { keepPreviousData, useQuery } from "@tanstack/react-query";
import { matchPath } from "react-router";
import { translate } from "../../i18n/useTranslate.js";
import { getJson } from "../../lib/apiRequest.js";
import type { PaletteCommand } from "./commands.js";
import { findNavigationEntry, type NavigationEntry } from "./navigation.js";

type FoundRecord = { type: string; id: number; label: string; to: string; sublabel: string };

/** "Journal JE-12": the icon and the page beside it say already what it is, and in the person's own language. */
const documentWord = /^(Invoice|Bill|Receipt|Payment|Journal) (?=\S)/;
const typingPauseMs = 120;
const documentTypes = ["invoice", "bill", "receipt", "payment", "journal"];

export function useRecordSearch(typed: string, entries: readonly NavigationEntry[]) {
  const text = typed.trim();
  const { data = [], isFetching } = useQuery({
    queryKey: ["search", text],
    // Pages are found all the same when records are not.
    queryFn: async ({ signal }) => {
      // While somebody is typing, only the last of many questions is worth asking.
      await new Promise((resolve) => setTimeout(resolve, typingPauseMs));
      signal.throwIfAborted();
      return getJson<FoundRecord[]>(`/search?q=${encodeURIComponent(text)}`, { signal });
    },
    enabled: text.length > 1,
    placeholderData: keepPreviousData,
  });
  const records = data.flatMap(({ type, id, label, sublabel, to }): PaletteCommand[] => {
    const [pathname = ""] = to.split("?");
    const entry = findNavigationEntry(entries, pathname);
    if (!entry || !matchPath(entry.path, pathname)) return [];
    const isDocument = documentTypes.includes(type);
    return [
      {
        key: `${type}-${id}`,
        title: isDocument ? label.replace(documentWord, "") : label,
        subtitle: isDocument ? sublabel.split(" · ")[0] : undefined,
        icon: entry.navigation.icon,
        category: translate(entry.label),
        to,
      },
    ];
  });
  return { records: text.length > 1 ? records : [], isSearching: isFetching };
}
