// The settings that are open to this person, by category, and the search through all that their pages hold.
import { useMemo } from "react";
import { mayOpen } from "../../components/shell/navigation.js";
import { clientPlatform } from "../../lib/desktopBridge.js";
import { useCurrentUser } from "../../lib/session.js";
import { normalizeSettingsEntry, type SettingsDefinition } from "../../lib/settings/settingsEntry.js";
import { settingsRegistry } from "../../lib/settings/settingsRegistry.js";
import { type FoundSetting, searchSettings } from "../../lib/settings/settingsSearch.js";
import { workspaceRoutes } from "../workspaceRoutes.js";
import { type SettingsCategoryId, type SettingsPlace, settingsCategories } from "./settingsPlace.js";

/**
 * A route's own path and label joined to its `settings`, so that lists and search need nothing
 * else of the route.
 */
export type SettingsDestination = SettingsPlace & { path: string; label: string };

export function useSettingsDestinations(): readonly SettingsDestination[] {
  const user = useCurrentUser();
  // The list stays the same object until the user changes, and the search below relies on that to
  // keep its entries. workspaceRoutes is a module constant and needs no place among the
  // dependencies.
  return useMemo(() => {
    const open = workspaceRoutes.filter((route) => mayOpen(route, user));
    // What belongs to another area as well comes after what stands here alone.
    const inOrder = [...open.filter(({ navigation }) => !navigation), ...open.filter(({ navigation }) => navigation)];
    // Routes without `settings` drop out here, as flatMap turns their empty array into nothing.
    const all = inOrder.flatMap(({ path, label, settings }) => (settings ? [{ ...settings, path, label }] : []));
    // Categories follow the order of the keys in settingsCategories. Inside each, the order made
    // above remains, since filter doesn't reorder.
    return Object.keys(settingsCategories).flatMap((id) => all.filter(({ category }) => category === id));
  }, [user]);
}

export type SettingsGroup = { title: string; destinations: SettingsDestination[] };

/** The category's pages under their headings; those without one come last. */
export function groupCategoryDestinations(
  category: SettingsCategoryId,
  destinations: readonly SettingsDestination[],
): SettingsGroup[] {
  // The order of the given destinations carries through to the groups and to the pages in them.
  const own = destinations.filter((destination) => destination.category === category);
  // A Set keeps first appearance, so headings stand in the order of their first page. Pages with
  // the groups A, none, B, A give A with two pages, B with one, and last the untitled group with
  // one.
  const titles = new Set(own.flatMap(({ group }) => group ?? []));
  return [...titles, ""]
    .map((title) => ({ title, destinations: own.filter(({ group = "" }) => group === title) }))
    .filter((group) => group.destinations.length > 0);
}

/** The pages and what stands on them, found by any of their names. */
export function useSettingsSearch(typed: string): readonly FoundSetting[] {
  const destinations = useSettingsDestinations();
  // Registry entries are kept only when their parentRoute is one of the open pages, so the search
  // doesn't offer settings of a page this person can't open. Typing alone doesn't rebuild the
  // list.
  const entries = useMemo(
    () => [
      ...destinations.flatMap(entriesOf).map(normalizeSettingsEntry),
      ...settingsRegistry.filter(({ parentRoute }) => destinations.some(({ path }) => path === parentRoute)),
    ],
    [destinations],
  );
  // Runs on every render with the text typed so far; only the entries are remembered.
  return searchSettings(typed, { platform: clientPlatform() }, { entries });
}

/**
 * One entry for the page, then one for each part. The exchange rates get
 * "/settings/company/currencies#rates" as both id and route, and the page's label, "Currencies",
 * as their description, which tells the reader where the hit lies.
 */
function entriesOf({ path, label, description, category, contents = [] }: SettingsDestination): SettingsDefinition[] {
  const common = { category: settingsCategories[category].title };
  return [
    { ...common, id: path, label, description, route: path },
    ...contents.map((content) => ({
      ...common,
      id: `${path}#${content.anchor}`,
      kind: "setting" as const,
      label: content.label,
      description: label,
      route: `${path}#${content.anchor}`,
      parentRoute: path,
      searchKeywords: content.keywords ?? [],
    })),
  ];
}
