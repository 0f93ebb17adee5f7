// The open tabs of the frame, kept in step with the address, and what can be done with them.
import { createContext, useCallback, useContext, useEffect, useLayoutEffect, useMemo, useState } from "react";
import { useLocation, useNavigate, useNavigationType } from "react-router";
import { confirm } from "../../design-system/dialogs.js";
import { translate } from "../../i18n/useTranslate.js";
import {
  addressOf,
  followLocation,
  neighbourOf,
  normalizeWorkspaceTabs,
  readStoredWorkspaceTabs,
  storeWorkspaceTabs,
  type WorkspaceTab,
} from "./tabs.js";
import { forgetUnsavedWork, noteShownTab, readDirtyTabs } from "./unsavedWork.js";
import { canonicalWorkspaceTabKey } from "./workspaceTabKey.js";

export type WorkspaceTabs = {
  tabs: readonly WorkspaceTab[];
  shown: WorkspaceTab;
  show: (tab: WorkspaceTab) => void;
  /** Asks first when work in them is not saved. */
  close: (closing: readonly WorkspaceTab[]) => Promise<void>;
  move: (tab: WorkspaceTab, position: number) => void;
  /** A pinned tab stays when others are closed. */
  togglePin: (tab: WorkspaceTab) => void;
  rename: (key: string, label: string) => void;
  /** Opens a saved set of tabs in place of the present ones. */
  replaceAll: (stored: unknown) => Promise<void>;
};

export const WorkspaceTabsContext = createContext<WorkspaceTabs | null>(null);

/** Names the tab of the calling page, for as long as the page shows this: "Hotak Solar Installations". */
export function useWorkspaceTabLabel(label: string | null | undefined): void {
  const { pathname, search } = useLocation();
  const key = canonicalWorkspaceTabKey(pathname, search);
  const rename = useContext(WorkspaceTabsContext)?.rename;
  useEffect(() => {
    if (label) rename?.(key, label);
  }, [rename, key, label]);
}

export function useWorkspaceTabs(): WorkspaceTabs {
  const location = useLocation();
  const isReplaced = useNavigationType() === "REPLACE";
  const navigate = useNavigate();
  const key = canonicalWorkspaceTabKey(location.pathname, location.search);
  const [state, setState] = useState(() => ({
    tabs: followLocation(readStoredWorkspaceTabs(), location, { key: "", isReplaced: false }),
    key,
    location,
    /** Closed already, but on screen until the address has changed. */
    leaving: [] as readonly number[],
  }));
  // While drawing, and not after it: the page of the new address must never be missing, not even for a moment.
  let { tabs } = state;
  if (state.location !== location) {
    const staying = tabs.filter(({ id, key: own }) => own === key || !state.leaving.includes(id));
    tabs = followLocation(staying, location, { key: state.key, isReplaced });
    setState({ tabs, key, location, leaving: [] });
  }
  const shown = tabs.find((tab) => tab.key === key) as WorkspaceTab;
  useLayoutEffect(() => noteShownTab(key), [key]);
  useEffect(() => storeWorkspaceTabs(tabs), [tabs]);

  const change = useCallback((edit: (tabs: readonly WorkspaceTab[]) => readonly WorkspaceTab[]) => {
    setState((current) => ({ ...current, tabs: edit(current.tabs) }));
  }, []);
  const rename = useCallback(
    (renamedKey: string, label: string) =>
      change((all) => all.map((tab) => (tab.key === renamedKey && tab.label !== label ? { ...tab, label } : tab))),
    [change],
  );
  return useMemo(() => {
    const show = (tab: WorkspaceTab) => navigate(addressOf(tab.location), { state: tab.location.state });
    return {
      tabs,
      shown,
      show,
      close: async (closing) => {
        const leaving = closing.filter(({ pinned }) => !pinned);
        if (leaving.length === 0 || !(await mayLose(leaving))) return;
        const staying = tabs.filter((tab) => !leaving.includes(tab));
        if (!leaving.includes(shown)) {
          change(() => staying);
          return;
        }
        const neighbour = neighbourOf(tabs, shown.key);
        setState((current) => ({ ...current, leaving: leaving.map(({ id }) => id) }));
        show(neighbour && staying.includes(neighbour) ? neighbour : (staying.at(-1) ?? shown));
      },
      move: (moved, position) => {
        const others = tabs.filter((tab) => tab !== moved);
        // Home stays the first.
        change(() => others.toSpliced(Math.max(1, position), 0, moved));
      },
      togglePin: (chosen) =>
        change((all) => all.map((tab) => (tab.id === chosen.id ? { ...tab, pinned: !tab.pinned } : tab))),
      rename,
      replaceAll: async (stored) => {
        if (!(await mayLose(tabs))) return;
        const next = normalizeWorkspaceTabs(stored);
        const isKept = next.some((tab) => tab.key === shown.key);
        setState((current) => ({ ...current, tabs: isKept ? next : [...next, shown], leaving: [shown.id] }));
        show(next.at(-1) ?? shown);
      },
    };
  }, [tabs, shown, navigate, change, rename]);
}

async function mayLose(tabs: readonly WorkspaceTab[]): Promise<boolean> {
  const dirty = tabs.map(({ key }) => key).filter((key) => readDirtyTabs().has(key));
  if (dirty.length === 0) return true;
  const isGivenUp = await confirm({
    title: translate("Leave unsaved changes?"),
    description: translate("This workspace has unsaved changes. Leave and discard them, or stay to finish your work."),
    confirmLabel: translate("Discard and leave"),
    cancelLabel: translate("Keep editing"),
    variant: "danger",
  });
  if (isGivenUp) forgetUnsavedWork(dirty);
  return isGivenUp;
}
