// The signed-in workspace: lets in who may enter, and shows the page for the address inside the frame.
import { type ComponentType, lazy, Suspense, useEffect, useState } from "react";
import { Navigate, Route, Routes, useLocation } from "react-router";
import { DocumentLanguageLayout } from "../../i18n/DocumentLanguageLayout.js";
import { loadWorkspaceTemplate } from "../../lib/appearance/workspaceTemplate.js";
import { safeReturnPath } from "../../lib/linkAddress.js";
import { useCurrentUser, useIsSignedIn } from "../../lib/session.js";
import { restoreSession } from "../../lib/sessionRestore.js";
import { workspaceRoutes } from "../../pages/workspaceRoutes.js";
import { MarketerRouteGuard } from "../access/MarketerRouteGuard.js";
import { RequirePrivilege } from "../access/RequirePrivilege.js";
import { NotFoundPage } from "../status/NotFoundPage.js";
import { WorkspaceLoadingPanel } from "../status/WorkspaceLoadingPanel.js";

const pages = workspaceRoutes.map((route) => ({
  ...route,
  Page: lazy(async (): Promise<{ default: ComponentType }> => ({ default: await route.page() })),
}));

export function Workspace() {
  const { pathname, search, hash } = useLocation();
  const user = useCurrentUser();
  const isSignedIn = useIsSignedIn();
  const isChecked = useRestoredSession();
  const next = encodeURIComponent(safeReturnPath(pathname + search + hash));
  useEffect(() => {
    if (isSignedIn) void loadWorkspaceTemplate().catch(() => {});
  }, [isSignedIn]);

  if (!isSignedIn && !isChecked) return <WorkspaceLoadingPanel />;
  if (!isSignedIn || user?.passwordChangeRequired) return <Navigate to={`/login?next=${next}`} replace />;
  if (user?.emailVerificationRequired) return <Navigate to={`/verify-email/pending?next=${next}`} replace />;
  return (
    <MarketerRouteGuard>
      <Routes>
        <Route element={<DocumentLanguageLayout />}>
          {pages.map(({ path, privilege, anyPrivilege, Page }) => (
            <Route
              key={path}
              path={path}
              element={
                <RequirePrivilege privilege={privilege} anyOf={anyPrivilege}>
                  <Suspense fallback={<WorkspaceLoadingPanel />}>
                    <Page />
                  </Suspense>
                </RequirePrivilege>
              }
            />
          ))}
          <Route path="*" element={<NotFoundPage />} />
        </Route>
      </Routes>
    </MarketerRouteGuard>
  );
}

/** A new tab asks the server once whether this browser is signed in. */
function useRestoredSession(): boolean {
  const [isChecked, setIsChecked] = useState(false);
  useEffect(() => {
    void restoreSession().then(() => setIsChecked(true));
  }, []);
  return isChecked;
}
