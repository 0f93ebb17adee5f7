// The pages of the signed-in workspace. Each area lists its own in `src/pages/<area>/routes.ts`.
import type { ComponentType } from "react";
import type { NavigationAreaId } from "../components/shell/navigationAreas.js";
import type { Icon } from "../design-system/icons.js";
import type { SettingsPlace } from "./settings/settingsPlace.js";

export type WorkspaceRoute = {
  /** As in "/gl/journals" or "/ar/customers/:id/report". */
  path: string;
  page: () => Promise<ComponentType>;
  /** The person needs this privilege, or one of the list. */
  privilege?: string;
  anyPrivilege?: readonly string[];
  /** What its tab is called, `textToTranslate("Journal entries")`. The page can say more with `useWorkspaceTabLabel`. */
  label: string;
  /** Its place in the navigation. Pages without one are reached from others. */
  navigation?: PageNavigation;
  /** Its place in the settings, in whose frame it then stands. */
  settings?: SettingsPlace;
  /** The page belongs to no accounting book, and opens while the book is locked. */
  withoutBook?: boolean;
};

export type PageNavigation = {
  area: NavigationAreaId;
  icon: Icon;
  /** A heading inside the area, where it has many pages. */
  section?: string;
  /** Also stands under "Daily work", at this place: 1 is the first. */
  daily?: number;
  /** "New invoice": offered when people search. It opens the page with `?new=1`. */
  createLabel?: string;
  /** What that takes beyond seeing the page. */
  createPrivilege?: string;
  /** Only these kinds of business see it. */
  businessTypes?: readonly string[];
  /** These kinds of business do not need it. */
  exceptBusinessTypes?: readonly string[];
};

const areas = import.meta.glob<{ routes: WorkspaceRoute[] }>("./*/routes.ts", { eager: true });

export const workspaceRoutes: readonly WorkspaceRoute[] = Object.values(areas).flatMap((area) => area.routes);
