// The band above everything: company and book, the open tabs, and the person at work.
import { classNames } from "../../design-system/classNames.js";
import { LockIcon } from "../../design-system/icons.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { AccountingBookBar } from "../books/AccountingBookBar.js";
import { WindowControls } from "../WindowControls.js";
import { AccountMenu } from "./AccountMenu.js";
import { NoticesMenu } from "./NoticesMenu.js";
import { TabStrip } from "./TabStrip.js";
import type { WorkspaceTabs } from "./useWorkspaceTabs.js";
import { ZoomControl } from "./ZoomControl.js";

/**
 * Lays out the top band: the book bar at the start, the tab strip in the middle, and the buttons
 * at the end. It holds no state and passes the workspace and the callbacks on to its parts. Both
 * ends refuse to shrink, so the strip takes what is left and decides from that how many tabs to
 * show.
 */
type TitleBarProps = {
  workspace: WorkspaceTabs;
  bookPagePath: string | undefined;
  isSidebarExpanded: boolean;
  onNewTab: () => void;
  onShortcuts: () => void;
  onLock: () => void;
};

/**
 * Shared by the notices trigger and the lock button to keep them alike. The aria-expanded style
 * acts only on a button that opens something.
 */
export const titleBarButton =
  "flex h-full w-8.5 shrink-0 items-center justify-center text-ink-2 -outline-offset-4 hover:text-ink aria-expanded:bg-press";

/**
 * The book bar goes compact and changes its width by the same flag, in step with the sidebar.
 * Expanded, it reads --sidebar-width, which has to be set on an element above this one.
 */
export function TitleBar({ workspace, bookPagePath, isSidebarExpanded, onNewTab, onShortcuts, onLock }: TitleBarProps) {
  const translate = useTranslate();
  return (
    <header
      data-ui-region="topbar"
      data-window-drag=""
      className="col-span-full flex h-10 min-w-0 border-b border-line-2 print:hidden"
    >
      <AccountingBookBar
        managePath={bookPagePath}
        compact={!isSidebarExpanded}
        className={classNames(
          "h-full shrink-0",
          isSidebarExpanded ? "w-(--sidebar-width)" : "w-13 justify-center px-0",
        )}
      />
      <TabStrip workspace={workspace} onNew={onNewTab} />
      <div className="flex h-full shrink-0 items-center ps-2">
        <ZoomControl />
        <NoticesMenu triggerClassName={titleBarButton} />
        <button
          type="button"
          title={translate("Lock application session")}
          aria-label={translate("Lock application session")}
          onClick={onLock}
          className={titleBarButton}
        >
          <LockIcon />
        </button>
        <AccountMenu onShortcuts={onShortcuts} />
        <WindowControls />
      </div>
    </header>
  );
}
