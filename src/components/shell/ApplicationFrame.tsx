// What stands around every page of the workspace, and belongs to none.
import { type CSSProperties, useState } from "react";
import { useNavigate } from "react-router";
import { InfoIcon, KeyboardIcon, LockIcon } from "../../design-system/icons.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { lockWorkspaceSession } from "../../lib/appLock/appLock.js";
import { isAppLockActive } from "../../lib/appLock/appLockConfig.js";
import { useLayoutMode } from "../../lib/layoutMode.js";
import { showToast } from "../../lib/toasts.js";
import { miniTools, openMiniTool } from "../../pages/mini/miniTools.js";
import { PinSetup } from "../lock/PinSetup.js";
import { useIdleLock } from "../lock/useWorkspaceLock.js";
import { CommandPalette } from "./CommandPalette.js";
import type { PaletteCommand } from "./commands.js";
import { FirstRunTour } from "./FirstRunTour.js";
import { KeyboardShortcuts } from "./KeyboardShortcuts.js";
import { NarrowFrame } from "./NarrowFrame.js";
import { useNavigation } from "./navigation.js";
import { Sidebar } from "./Sidebar.js";
import { useSidebarState } from "./sidebarState.js";
import { TabPanes } from "./TabPanes.js";
import { TitleBar } from "./TitleBar.js";
import { useDesktopWindow } from "./useDesktopWindow.js";
import { useFrameShortcuts } from "./useFrameShortcuts.js";
import { useWorkspaceTabs, WorkspaceTabsContext } from "./useWorkspaceTabs.js";
import { WhatsNewDialog } from "./WhatsNewDialog.js";
import { WorkspaceContextMenu } from "./WorkspaceContextMenu.js";

/**
 * Holds the workspace together: it owns the tabs, the sidebar state and the dialogs, and gives the
 * same handlers to the shortcuts, the bars, the palette and the context menu. The layout mode
 * decides between NarrowFrame and the grid of title bar, sidebar and stage, and both receive the
 * same tab panes. The tabs also go down through WorkspaceTabsContext. Locking may take a detour
 * through PinSetup, which calls back into the lock once a PIN is set.
 */
export function ApplicationFrame() {
  const translate = useTranslate();
  const navigate = useNavigate();
  const workspace = useWorkspaceTabs();
  const navigation = useNavigation();
  const [sidebar, changeSidebar] = useSidebarState();
  // One value for three dialogs, so no two of them can be open together; opening one replaces
  // another.
  const [open, setOpen] = useState<"palette" | "shortcuts" | "pin" | null>(null);
  // A count and not a flag: FirstRunTour reacts to a change, so a second replay needs a value that
  // differs from the first. Zero means that no replay was asked for.
  const [tours, setTours] = useState(0);
  const mode = useLayoutMode();
  useIdleLock();
  useDesktopWindow(navigation);

  const close = () => setOpen(null);
  // Without an active app lock there is no PIN to come back with, so this opens the PIN setup
  // instead of locking. A failed lock is reported, and the workspace stays usable.
  const lock = async () => {
    if (!isAppLockActive()) return setOpen("pin");
    try {
      await lockWorkspaceSession();
    } catch (failure) {
      showToast({ title: translate("The workspace stays open"), message: messageOf(failure), tone: "error" });
    }
  };
  const { tabs, shown } = workspace;
  const showNeighbour = (step: number) => {
    // Adding the length keeps the remainder from going negative: with three tabs and the first one
    // shown, a step of -1 gives (0 - 1 + 3) % 3 = 2, the last tab. Without tabs the index is NaN,
    // nothing is found, and the check below skips the call.
    const next = tabs[(tabs.indexOf(shown) + step + tabs.length) % tabs.length];
    if (next) workspace.show(next);
  };
  // Turns the stored wish around, not the width in effect; in a mode other than "wide" the change
  // shows only once the window is wide again.
  const toggleSidebar = () => changeSidebar({ isExpanded: !sidebar.isExpanded });
  const openPalette = () => setOpen("palette");
  const openShortcuts = () => setOpen("shortcuts");
  const goHome = () => navigate("/");
  useFrameShortcuts({
    "Ctrl+K": openPalette,
    "Ctrl+/": openShortcuts,
    "Shift+?": openShortcuts,
    "Ctrl+B": toggleSidebar,
    "Ctrl+W": () => workspace.close([shown]),
    "Ctrl+PageUp": () => showNeighbour(-1),
    "Ctrl+PageDown": () => showNeighbour(1),
    "Alt+1": goHome,
    // Before the first page of the program lies somebody else's.
    Esc: () => window.history.state?.idx > 0 && navigate(-1),
  });

  // These commands carry an action and no path, so the palette calls them instead of navigating.
  const actions: PaletteCommand[] = [
    {
      key: "shortcuts",
      title: translate("Keyboard shortcuts"),
      icon: KeyboardIcon,
      category: translate("Actions"),
      keys: "Ctrl+/",
      action: openShortcuts,
    },
    {
      key: "lock",
      title: translate("Lock application"),
      icon: LockIcon,
      category: translate("Actions"),
      action: lock,
    },
    ...Object.entries(miniTools).map(([tool, { title, icon }]) => ({
      key: tool,
      title: translate(title),
      subtitle: translate("In a small window"),
      icon,
      category: translate("Actions"),
      action: () => openMiniTool(tool),
    })),
    {
      key: "tour",
      title: translate("Replay welcome tour"),
      subtitle: translate("Quick tour of the workspace"),
      icon: InfoIcon,
      category: translate("Actions"),
      // Raising the count is what opens the tour; see the effect in FirstRunTour.
      action: () => setTours(tours + 1),
    },
  ];
  const bookPagePath = navigation.booksPage?.path;
  const panes = <TabPanes tabs={tabs} shown={shown} />;
  // The stored choice counts only in the wide layout. It is not overwritten elsewhere, so the
  // sidebar opens again when there is room.
  const isExpanded = sidebar.isExpanded && mode === "wide";
  // Becomes the first column of the grid through --sidebar-width: a stored width of 240 gives
  // "240px", and a collapsed sidebar takes 52px.
  const width = isExpanded ? `${sidebar.width}px` : "52px";
  return (
    <WorkspaceTabsContext value={workspace}>
      <a
        href="#main-content"
        className="fixed start-2 top-1 z-70 rounded-control bg-raised px-3 py-1.5 font-semibold shadow-float not-focus:sr-only"
      >
        {translate("Skip to the page")}
      </a>
      {mode === "compact" ? (
        <NarrowFrame
          workspace={workspace}
          bookPagePath={bookPagePath}
          onSearch={openPalette}
          onShortcuts={openShortcuts}
        >
          {panes}
        </NarrowFrame>
      ) : (
        <div
          style={{ "--sidebar-width": width } as CSSProperties}
          className="grid h-window grid-cols-[var(--sidebar-width)_minmax(0,1fr)] grid-rows-[40px_minmax(0,1fr)] bg-frame text-ink print:block"
        >
          <TitleBar
            workspace={workspace}
            bookPagePath={bookPagePath}
            isSidebarExpanded={isExpanded}
            onNewTab={openPalette}
            onShortcuts={openShortcuts}
            onLock={lock}
          />
          <Sidebar isExpanded={isExpanded} onSearch={openPalette} />
          <div className="ui-workspace-stage relative min-w-0">{panes}</div>
        </div>
      )}
      {open === "palette" && <CommandPalette actions={actions} onClose={close} />}
      <KeyboardShortcuts open={open === "shortcuts"} onClose={close} />
      <PinSetup
        open={open === "pin"}
        onClose={close}
        onSet={() => {
          // Closing comes first because lock may ask for the PIN dialog again. The other way
          // round, this close would undo that request.
          close();
          return lock();
        }}
      />
      <WhatsNewDialog />
      <FirstRunTour replaySignal={tours} />
      <WorkspaceContextMenu
        workspace={workspace}
        isSidebarExpanded={isExpanded}
        onToggleSidebar={toggleSidebar}
        onPalette={openPalette}
        onLock={lock}
        onHome={goHome}
      />
    </WorkspaceTabsContext>
  );
}
