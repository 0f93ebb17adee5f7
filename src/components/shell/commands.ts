// Everything that can be reached by typing its name: pages, new records, and what the frame itself does.
import { AddIcon, type Icon } from "../../design-system/icons.js";
import { translate } from "../../i18n/useTranslate.js";
import { foldSearchText } from "../../lib/foldSearchText.js";
import type { NavigationEntry } from "./navigation.js";
import { navigationAreas } from "./navigationAreas.js";

export type PaletteCommand = {
  key: string;
  title: string;
  subtitle?: string;
  icon: Icon;
  category: string;
  keys?: string;
  /** A page to open, or something to do. */
  to?: string;
  action?: () => unknown;
};

export function buildPaletteCommands(
  entries: readonly NavigationEntry[],
  recent: readonly string[],
  actions: readonly PaletteCommand[],
): PaletteCommand[] {
  const pages = entries.map((entry) => pageCommand(entry, translate("Pages")));
  const recentPages = recent.flatMap((path) => {
    const entry = entries.find((other) => other.path === path);
    return entry ? [pageCommand(entry, translate("Recent"))] : [];
  });
  const creations = entries.flatMap(({ path, navigation: { createLabel } }) =>
    createLabel
      ? [
          {
            key: `new-${path}`,
            title: translate(createLabel),
            icon: AddIcon,
            category: translate("Create"),
            to: `${path}?new=1`,
          },
        ]
      : [],
  );
  // What was opened lately stands at the top, and not a second time below.
  return [
    ...recentPages,
    ...creations,
    ...pages.filter(({ to }) => !recentPages.some((page) => page.to === to)),
    ...actions,
  ];
}

/** The best match first: names that begin with the text, then those with a word that does, then the rest. */
export function filterCommands(commands: readonly PaletteCommand[], typed: string): readonly PaletteCommand[] {
  const words = foldSearchText(typed).split(/\s+/).filter(Boolean);
  if (words.length === 0) return commands;
  return commands
    .map((command) => ({ command, rank: rankOf(command, words) }))
    .filter(({ rank }) => rank > 0)
    .sort((first, second) => second.rank - first.rank)
    .map(({ command }) => command);
}

function rankOf({ title, subtitle = "" }: PaletteCommand, words: readonly string[]): number {
  const name = foldSearchText(title);
  const about = foldSearchText(subtitle);
  const ranks = words.map((word) => {
    if (name.startsWith(word)) return 4;
    if (name.includes(` ${word}`)) return 3;
    if (name.includes(word)) return 2;
    return about.includes(word) ? 1 : 0;
  });
  return ranks.includes(0) ? 0 : ranks.reduce<number>((sum, rank) => sum + rank, 0);
}

function pageCommand({ path, label, navigation: { area, section, icon } }: NavigationEntry, category: string) {
  const title = navigationAreas.find(({ id }) => id === area)?.title;
  const subtitle = [title, section].flatMap((text) => (text ? [translate(text)] : [])).join(" · ");
  return { key: `page-${path}`, title: translate(label), subtitle, icon, category, to: path };
}
