// The signed-in workspace: lets in who may enter, and covers it while its user is away.
import { QueryClientProvider } from "@tanstack/react-query";
import { lazy, Suspense, useEffect, useState } from "react";
import { Navigate, useLocation, useMatch } from "react-router";
import { DialogHost } from "../../design-system/DialogHost.js";
import { useAppliedLanguage } from "../../i18n/DocumentLanguageLayout.js";
import { accountStorageScope } from "../../lib/accountStorage.js";
import { loadWorkspaceTemplate } from "../../lib/appearance/workspaceTemplate.js";
import { safeReturnPath } from "../../lib/linkAddress.js";
import { queryClient } from "../../lib/queryClient.js";
import { useCurrentUser, useIsSignedIn } from "../../lib/session.js";
import { restoreSession } from "../../lib/sessionRestore.js";
import { useAccountingBook } from "../../lib/useAccountingBook.js";
import { LockScreen } from "../lock/LockScreen.js";
import { useIsWorkspaceLocked } from "../lock/useWorkspaceLock.js";
import { WorkspaceLoadingPanel } from "../status/WorkspaceLoadingPanel.js";
import { ApplicationFrame } from "./ApplicationFrame.js";

export function Workspace() {
  const { pathname, search, hash } = useLocation();
  const user = useCurrentUser();
  const isSignedIn = useIsSignedIn();
  const isChecked = useRestoredSession();
  const isLocked = useIsWorkspaceLocked();
  const next = encodeURIComponent(safeReturnPath(pathname + search + hash));

  if (!isSignedIn && !isChecked) return <WorkspaceLoadingPanel />;
  if (!isSignedIn || user?.passwordChangeRequired) return <Navigate to={`/login?next=${next}`} replace />;
  if (user?.emailVerificationRequired) return <Navigate to={`/verify-email/pending?next=${next}`} replace />;
  return <OpenWorkspace isLocked={isLocked} />;
}

const MiniWindow = lazy(async () => ({ default: (await import("../../pages/mini/MiniWindow.js")).MiniWindow }));

function OpenWorkspace({ isLocked }: { isLocked: boolean }) {
  useAppliedLanguage({ publicSite: false });
  const miniTool = useMatch("/mini/:tool")?.params.tool;
  // Opened while locked, it has nothing to wait behind the lock, and its requests would only be refused.
  const [wasOpen, setWasOpen] = useState(!isLocked);
  if (!isLocked && !wasOpen) setWasOpen(true);
  return (
    <QueryClientProvider client={queryClient}>
      {wasOpen && !miniTool && <FrameOfBook />}
      {wasOpen && miniTool && (
        <Suspense fallback={<WorkspaceLoadingPanel />}>
          <MiniWindow tool={miniTool} />
        </Suspense>
      )}
      {isLocked && <LockScreen />}
      <DialogHost />
    </QueryClientProvider>
  );
}

/** Another person or another book gets a frame of its own: tabs and pages belong to one of each. */
function FrameOfBook() {
  const { books, selectedBook, loading } = useAccountingBook();
  useEffect(() => {
    void loadWorkspaceTemplate().catch(() => {});
  }, []);
  // Asked for again later, the books must not take the frame away.
  const [isReady, setIsReady] = useState(false);
  if (!isReady && (selectedBook || (!loading && books.length === 0))) setIsReady(true);
  if (!isReady) return <WorkspaceLoadingPanel />;
  return <ApplicationFrame key={accountStorageScope()} />;
}

/** A new tab asks the server once whether this browser is signed in. */
function useRestoredSession(): boolean {
  const [isChecked, setIsChecked] = useState(false);
  useEffect(() => {
    void restoreSession().then(() => setIsChecked(true));
  }, []);
  return isChecked;
}
