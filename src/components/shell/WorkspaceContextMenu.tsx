// The menu of the frame's own right click. In texts, windows and lists the browser's or their own stays.
import { useEffect, useState } from "react";
import { useNavigate } from "react-router";
import {
  BackIcon,
  CloseIcon,
  HomeIcon,
  LockIcon,
  SaveIcon,
  SearchIcon,
  SidebarIcon,
} from "../../design-system/icons.js";
import { type MenuItem, MenuPanel } from "../../design-system/ShellDropdownMenu.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { saveActiveForm } from "./useFrameShortcuts.js";
import type { WorkspaceTabs } from "./useWorkspaceTabs.js";

type WorkspaceContextMenuProps = {
  workspace: WorkspaceTabs;
  isSidebarExpanded: boolean;
  onToggleSidebar: () => void;
  onPalette: () => void;
  onLock: () => void;
  onHome: () => void;
};

/**
 * The coordinates are those of the visible window, because both the pointer's clientX and clientY
 * and an element's bounding box are measured from its corner.
 */
type Place = { x: number; y: number; region: "sidebar" | "page" | "frame" };

/**
 * Tested with closest, so a click on an icon inside a link or on a text inside a dialog counts as
 * well.
 */
const ownMenus =
  'input, textarea, [contenteditable="true"], a, dialog, [role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"]';

export function WorkspaceContextMenu(props: WorkspaceContextMenuProps) {
  const translate = useTranslate();
  const navigate = useNavigate();
  const [place, setPlace] = useState<Place | null>(null);
  // The handler uses just the event and the state setter, so the empty dependency list leaves
  // nothing stale in it.
  useEffect(() => {
    const open = (event: MouseEvent) => {
      const { target } = event;
      const hasSelection = Boolean(window.getSelection()?.toString());
      // An event already prevented has been taken by another handler, and selected text keeps the
      // browser's menu with its copy command. The Element check must come before closest, since an
      // event target need not be an element.
      if (event.defaultPrevented || !(target instanceof Element) || hasSelection || target.closest(ownMenus)) return;
      // Called after all the refusals above: earlier, it would also suppress the browser's menu
      // where none of ours opens.
      event.preventDefault();
      // The nearest enclosing part decides, sidebar before page. What lies in neither, such as a
      // bar around them, counts as frame.
      const region = target.closest(".sidebar-shell") ? "sidebar" : target.closest("#main-content") ? "page" : "frame";
      const box = target.getBoundingClientRect();
      // From the keyboard the event carries no place.
      const isPointed = event.clientX !== 0 || event.clientY !== 0;
      // One coordinate other than zero is enough to count as pointed: 0 and 300 stay as they are.
      // With both zero, an element whose left is 40 and bottom 72 gets its menu at 40, 72,
      // directly below it.
      setPlace({ x: isPointed ? event.clientX : box.left, y: isPointed ? event.clientY : box.bottom, region });
    };
    // The cleanup has to pass this same function, or the listener would outlive the component.
    document.addEventListener("contextmenu", open);
    return () => document.removeEventListener("contextmenu", open);
  }, []);

  const { workspace, isSidebarExpanded, onToggleSidebar, onPalette, onLock, onHome } = props;
  // The lists are built anew on each render, so labels and the disabled state follow the sidebar,
  // the language and the shown tab. The shortcuts are only texts here; no key is handled in this
  // component.
  const sidebar: MenuItem[] = [
    {
      label: isSidebarExpanded ? translate("Collapse sidebar") : translate("Expand sidebar"),
      icon: SidebarIcon,
      shortcut: "Ctrl+B",
      onClick: onToggleSidebar,
    },
    { label: translate("Go to dashboard"), icon: HomeIcon, shortcut: "Alt+1", onClick: onHome },
  ];
  const page: MenuItem[] = [
    { label: translate("Save"), icon: SaveIcon, shortcut: "Ctrl+S", onClick: saveActiveForm },
    {
      label: translate("Close tab"),
      icon: CloseIcon,
      shortcut: "Ctrl+W",
      disabled: workspace.shown.pinned,
      onClick: () => workspace.close([workspace.shown]),
    },
    { type: "separator", key: "page" },
  ];
  const frame: MenuItem[] = [
    { label: translate("Go back"), icon: BackIcon, shortcut: "Esc", onClick: () => navigate(-1) },
    { label: translate("Open command palette"), icon: SearchIcon, shortcut: "Ctrl+K", onClick: onPalette },
    { type: "separator", key: "frame" },
    { label: translate("Lock application"), icon: LockIcon, onClick: onLock },
  ];
  // A click on the page gets its own items first and then those of the frame, parted by the
  // separator that ends the page list. While the menu is closed the frame's items are passed along
  // unused.
  const items = place?.region === "sidebar" ? sidebar : place?.region === "page" ? [...page, ...frame] : frame;
  return (
    <MenuPanel
      open={place !== null}
      anchor={place ?? { x: 0, y: 0 }}
      label={translate("Menu")}
      items={items}
      onClose={() => setPlace(null)}
    />
  );
}
