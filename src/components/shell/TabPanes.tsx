// The pages of the open tabs. The one that is shown lives; the others wait as they were left, typed text included.
import { Activity, type ComponentType, lazy, memo, Suspense, useState } from "react";
import { Navigate, Route, Routes } from "react-router";
import { useTranslate } from "../../i18n/useTranslate.js";
import { useBranding } from "../../lib/appearance/branding.js";
import { useDocumentTitle } from "../../lib/useDocumentTitle.js";
import { workspaceRoutes } from "../../pages/workspaceRoutes.js";
import { MarketerRouteGuard } from "../access/MarketerRouteGuard.js";
import { RequirePrivilege } from "../access/RequirePrivilege.js";
import { BookAccess } from "../books/BookAccess.js";
import { NotFoundPage } from "../status/NotFoundPage.js";
import { RouteErrorBoundary } from "../status/RouteErrorBoundary.js";
import { StatusPage } from "../status/StatusPage.js";
import { WorkspaceLoadingPanel } from "../status/WorkspaceLoadingPanel.js";
import { useNavigation } from "./navigation.js";
import { tabLabelOf } from "./tabLabels.js";
import type { TabLocation, WorkspaceTab } from "./tabs.js";
import { useDirtyTabs } from "./unsavedWork.js";
import { isSettingsPage } from "./workspaceTabKey.js";

/** More would only take memory: an older page comes back from the server, at the place where it was. */
const mostKept = 8;

/**
 * Made once for the module. A lazy component created during rendering would be a new type each
 * time, and React would remount the page and lose what was typed. The code of a page is fetched
 * when it is first rendered.
 */
const pages = workspaceRoutes.map((route) => ({
  ...route,
  Page: lazy(async (): Promise<{ default: ComponentType }> => ({ default: await route.page() })),
}));

/**
 * lazy expects a default export, so the named one is wrapped.
 */
const SettingsLayout = lazy(async () => ({
  default: (await import("../../pages/settings/SettingsLayout.js")).SettingsLayout,
}));

/**
 * Chooses which tabs stay mounted and shows one of them. The shown tab must be an object out of
 * tabs, since the panes below are compared with it by identity.
 */
export function TabPanes({ tabs, shown }: { tabs: readonly WorkspaceTab[]; shown: WorkspaceTab }) {
  const translate = useTranslate();
  const dirtyTabs = useDirtyTabs();
  // Tab ids, the one shown last in front. A tab that has not been shown since this component
  // mounted is missing here and gets no pane.
  const [recent, setRecent] = useState<readonly number[]>([shown.id]);
  useDocumentTitle(tabLabelOf(shown), useBranding().appName);
  // Setting state while rendering makes React run this component again before its children. The
  // condition is false on that second run, which ends the loop. Moving the id to the front and
  // filtering it out behind keeps each id once.
  if (recent[0] !== shown.id) setRecent([shown.id, ...recent.filter((id) => id !== shown.id)]);
  // After nine tabs are visited in turn, the first stands at index 8 and is dropped, unless it has
  // unsaved work. The result follows the order of tabs, not of visits.
  const kept = tabs.filter(
    ({ id, key }) => id === shown.id || (recent.includes(id) && (recent.indexOf(id) < mostKept || dirtyTabs.has(key))),
  );
  // A hidden Activity keeps the state and the DOM of its page but cleans up its effects until it
  // is shown again. The key holds each page to its tab. Only the visible pane carries the id
  // main-content, which must be unique in the document.
  return kept.map((tab) => (
    <Activity key={tab.id} mode={tab === shown ? "visible" : "hidden"}>
      <main
        id={tab === shown ? "main-content" : undefined}
        aria-label={translate("{page} content", { page: tabLabelOf(tab) })}
        tabIndex={-1}
        data-ui-region="workspace-page-frame"
        className="absolute inset-0 overflow-y-auto overscroll-contain bg-page outline-none"
      >
        <TabPage location={tab.location} />
      </main>
    </Activity>
  ));
}

/** With an address of its own: a hidden page must not take the filters of the one in front for its own. */
const TabPage = memo(function TabPage({ location }: { location: TabLocation }) {
  // The two filters split the pages so that each path lands on one side, and the settings pages
  // share one layout through a parent route without a path. React Router ranks routes by how
  // specific they are, so "*" catches only what nothing else matches.
  return (
    <MarketerRouteGuard>
      <RouteErrorBoundary>
        <Routes location={location}>
          {pages.filter(({ path }) => !isSettingsPage(path)).map(routeOf)}
          <Route
            element={
              <Suspense fallback={<WorkspaceLoadingPanel />}>
                <SettingsLayout />
              </Suspense>
            }
          >
            {pages.filter(({ path }) => isSettingsPage(path)).map(routeOf)}
          </Route>
          {!pages.some(({ path }) => path === "/") && <Route path="/" element={<FirstPage />} />}
          <Route path="*" element={<NotFoundPage />} />
        </Routes>
      </RouteErrorBoundary>
    </MarketerRouteGuard>
  );
});

/**
 * Called as a plain function, because Routes accepts Route elements as children and not components
 * that return them. The privilege check is outermost, so a page it holds back is never rendered
 * and its code is not fetched from here. BookAccess is added unless the route says withoutBook.
 */
function routeOf({ path, privilege, anyPrivilege, withoutBook, Page }: (typeof pages)[number]) {
  return (
    <Route
      key={path}
      path={path}
      element={
        <RequirePrivilege privilege={privilege} anyOf={anyPrivilege}>
          <Suspense fallback={<WorkspaceLoadingPanel />}>
            {withoutBook ? (
              <Page />
            ) : (
              <BookAccess>
                <Page />
              </BookAccess>
            )}
          </Suspense>
        </RequirePrivilege>
      }
    />
  );
}

/** Where the work begins when there is no dashboard. */
function FirstPage() {
  // Stands at "/" only if no page claims that path. It replaces the history entry, as otherwise
  // Back would lead to "/" and be sent forward again.
  const { daily, entries } = useNavigation();
  const translate = useTranslate();
  const first = daily[0] ?? entries[0];
  if (first) return <Navigate to={first.path} replace />;
  return (
    <StatusPage title={translate("Your role opens no page yet")}>
      {translate("Ask an administrator to give you the rights that your work needs.")}
    </StatusPage>
  );
}
