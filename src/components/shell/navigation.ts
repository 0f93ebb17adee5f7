// What the navigation offers to this person in this kind of business, and where in it an address belongs.
import { useMemo } from "react";
import { matchPath } from "react-router";
import type { Icon } from "../../design-system/icons.js";
import { useWorkspaceTemplate } from "../../lib/appearance/workspaceTemplate.js";
import { type StoredProfile, useCurrentUser, userHasPrivilege } from "../../lib/session.js";
import { type SettingsPlace, settingsCategories } from "../../pages/settings/settingsPlace.js";
import { type PageNavigation, type WorkspaceRoute, workspaceRoutes } from "../../pages/workspaceRoutes.js";
import { mayMarketerOpen } from "../access/MarketerRouteGuard.js";
import { type NavigationAreaId, navigationAreas } from "./navigationAreas.js";

export type NavigationEntry = { path: string; label: string; navigation: PageNavigation };
export type NavigationArea = {
  id: NavigationAreaId;
  title: string;
  icon: Icon;
  sections: { label: string; entries: NavigationEntry[] }[];
};
export type Navigation = {
  home: NavigationEntry | undefined;
  settings: NavigationEntry | undefined;
  /** Where accounting books are created and closed. */
  booksPage: NavigationEntry | undefined;
  daily: NavigationEntry[];
  areas: NavigationArea[];
  /** All of them once, in the order of the areas. */
  entries: NavigationEntry[];
};

export function useNavigation(): Navigation {
  const user = useCurrentUser();
  const { businessType } = useWorkspaceTemplate();
  return useMemo(() => navigationFor(workspaceRoutes, user, businessType ?? "general"), [user, businessType]);
}

function navigationFor(
  routes: readonly WorkspaceRoute[],
  user: StoredProfile | null,
  businessType: string,
): Navigation {
  const entries = routes
    .filter((route) => mayOpen(route, user))
    .flatMap(({ path, label, navigation, settings }) => {
      const place = navigation ?? (settings && settingsNavigation(settings));
      if (!place) return [];
      const { createPrivilege } = place;
      const mayCreate = !createPrivilege || userHasPrivilege(user, createPrivilege);
      return [{ path, label, navigation: mayCreate ? place : { ...place, createLabel: undefined } }];
    })
    .filter(({ navigation: { businessTypes, exceptBusinessTypes } }) => {
      return (businessTypes?.includes(businessType) ?? true) && !exceptBusinessTypes?.includes(businessType);
    });
  const inArea = (id: NavigationAreaId) => entries.filter(({ navigation }) => navigation.area === id);
  const areas = navigationAreas.map((area) => ({ ...area, sections: sectionsOf(inArea(area.id)) }));
  return {
    home: inArea("home")[0],
    // Who may not see them all is led to their own.
    settings: inArea("settings").find(({ path }) => path === "/settings") ?? inArea("settings")[0],
    booksPage: entries.find(({ path }) => path === "/settings/company/books"),
    daily: entries
      .filter(({ navigation }) => navigation.daily !== undefined)
      .sort((first, second) => Number(first.navigation.daily) - Number(second.navigation.daily)),
    areas: areas.filter(({ sections }) => sections.length > 0),
    entries: [...inArea("home"), ...areas.flatMap(({ id }) => inArea(id)), ...inArea("settings")],
  };
}

/** The page's own rule, and that of people who work in marketing alone. */
export function mayOpen({ path, privilege, anyPrivilege }: WorkspaceRoute, user: StoredProfile | null): boolean {
  if (user?.role === "marketer" && !mayMarketerOpen(path)) return false;
  const keys = [privilege, ...(anyPrivilege ?? [])].filter((key) => key !== undefined);
  return keys.length === 0 || keys.some((key) => userHasPrivilege(user, key));
}

/** What the page at this address asks for, where something else leads there. */
export function routeAccessForPath(pathname: string): Pick<WorkspaceRoute, "privilege" | "anyPrivilege"> {
  const { privilege, anyPrivilege } = workspaceRoutes.find(({ path }) => matchPath(path, pathname)) ?? {};
  return { privilege, anyPrivilege };
}

/** The entry of the page itself, or of the nearest one above it. */
export function findNavigationEntry(entries: readonly NavigationEntry[], pathname: string): NavigationEntry | null {
  return entries.reduce<NavigationEntry | null>((best, entry) => {
    const isAbove = pathname === entry.path || (entry.path !== "/" && pathname.startsWith(`${entry.path}/`));
    return isAbove && entry.path.length > (best?.path.length ?? 0) ? entry : best;
  }, null);
}

/** Pages of the settings are found by searching, and open from their own navigation. */
function settingsNavigation({ category, icon }: SettingsPlace): PageNavigation {
  return { area: "settings", icon, section: settingsCategories[category].title };
}

function sectionsOf(entries: NavigationEntry[]): NavigationArea["sections"] {
  const labels = [...new Set(entries.map(({ navigation }) => navigation.section ?? ""))];
  return labels.map((label) => ({
    label,
    entries: entries.filter(({ navigation }) => (navigation.section ?? "") === label),
  }));
}
