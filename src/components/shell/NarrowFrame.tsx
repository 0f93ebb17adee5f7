// The frame on a phone: company and notices above the page, the four most used places and everything else below it.
import { type ReactNode, useState } from "react";
import { Link, useLocation } from "react-router";
import { Drawer } from "../../design-system/BottomSheet.js";
import { classNames } from "../../design-system/classNames.js";
import { CloseIcon, type Icon, MenuIcon } from "../../design-system/icons.js";
import { type MenuItem, ShellDropdownMenu } from "../../design-system/ShellDropdownMenu.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { AccountingBookBar } from "../books/AccountingBookBar.js";
import { WindowControls } from "../WindowControls.js";
import { AccountMenu } from "./AccountMenu.js";
import { NoticesMenu } from "./NoticesMenu.js";
import { adaptiveNavigationItems, type RailItem } from "./narrowNavigation.js";
import { useNavigation } from "./navigation.js";
import { Sidebar } from "./Sidebar.js";
import { titleBarButton } from "./TitleBar.js";
import { tabLabelOf } from "./tabLabels.js";
import type { WorkspaceTabs } from "./useWorkspaceTabs.js";

/**
 * Lays out the workspace for a small screen, with a bar above the page and a row of links below
 * it. The links are chosen from the same navigation entries as the full sidebar, which opens in a
 * drawer behind "More". The current address decides which link is marked, while the drawer has its
 * own open state here. Tabs are not drawn as a strip but as a count with a menu, which works on
 * the workspace passed in.
 */
type NarrowFrameProps = {
  workspace: WorkspaceTabs;
  /**
   * Undefined if the navigation holds no books page; the book bar then gets no path to manage
   * them.
   */
  bookPagePath: string | undefined;
  onSearch: () => void;
  onShortcuts: () => void;
  children: ReactNode;
};

/**
 * Brings the page, given as children, between the two bars. The page takes the remaining height
 * and may shrink below its content, so the bars keep their place.
 */
export function NarrowFrame({ workspace, bookPagePath, onSearch, onShortcuts, children }: NarrowFrameProps) {
  const translate = useTranslate();
  const { pathname } = useLocation();
  const navigation = useNavigation();
  // Also marks "More" as pressed while the drawer is open, beside the link of the current page.
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  const items = adaptiveNavigationItems(navigation.entries);
  // The first item with a fitting prefix wins, so at most one link is marked even if prefixes
  // overlap. On a page that none of them covers, no link is.
  const current = items.find(({ prefixes }) => prefixes.some((prefix) => isUnder(pathname, prefix)));
  const openMenu = () => setIsMenuOpen(true);
  return (
    <div className="flex h-window flex-col bg-frame text-ink">
      <header
        data-ui-region="topbar"
        data-window-drag=""
        className="flex h-10 shrink-0 items-center border-b border-line-2 print:hidden"
      >
        <AccountingBookBar managePath={bookPagePath} className="h-full flex-1" />
        <TabCount workspace={workspace} />
        <NoticesMenu triggerClassName={titleBarButton} />
        <AccountMenu compact onShortcuts={onShortcuts} />
        <WindowControls />
      </header>
      <div className="relative min-h-0 flex-1">{children}</div>
      <nav
        aria-label={translate("Workspace navigation")}
        className="flex h-14 shrink-0 border-t border-line-2 pb-[env(safe-area-inset-bottom)] print:hidden"
      >
        {items.map((item) => (
          <Link
            key={item.path}
            to={item.path}
            aria-current={item === current ? "page" : undefined}
            className={railClasses(item === current)}
          >
            <RailContent icon={item.icon} label={translate(item.label)} />
          </Link>
        ))}
        <button
          type="button"
          aria-haspopup="dialog"
          title={translate("Open full navigation menu")}
          onClick={openMenu}
          className={railClasses(isMenuOpen)}
        >
          <RailContent icon={MenuIcon} label={translate("More")} />
        </button>
      </nav>
      <Drawer
        open={isMenuOpen}
        title={translate("Menu")}
        contentClassName="bg-frame px-0! py-0!"
        onClose={() => setIsMenuOpen(false)}
      >
        {/* Any way onwards closes it. */}
        {/* biome-ignore lint/a11y: the links inside are what is pressed */}
        <div onClick={(event) => event.target instanceof Element && event.target.closest("a") && setIsMenuOpen(false)}>
          <Sidebar
            asPane
            isExpanded
            onSearch={() => {
              // The drawer is closed as the search opens, so the palette does not stand over an
              // open menu.
              setIsMenuOpen(false);
              onSearch();
            }}
          />
        </div>
      </Drawer>
    </div>
  );
}

/**
 * Shared by the links and the "More" button, so they get equal widths and the same mark. The line
 * of the current one sits a pixel higher, over the border of the bar.
 */
function railClasses(isCurrent: boolean): string {
  return classNames(
    "relative flex min-w-0 flex-1 flex-col items-center justify-center gap-0.5 text-code no-underline -outline-offset-4",
    isCurrent ? "font-semibold text-ink after:absolute after:-top-px after:h-0.5 after:w-9 after:bg-ink" : "text-ink-2",
  );
}

/**
 * Accepts the icons of the navigation as well as those of the design system. Renaming the property
 * to a capital letter lets JSX draw it as a component.
 */
function RailContent({ icon: RailIcon, label }: { icon: RailItem["icon"] | Icon; label: string }) {
  return (
    <>
      <RailIcon className="size-4.5" />
      <span className="max-w-full truncate px-1">{label}</span>
    </>
  );
}

/** The open tabs as a number, and behind it the tabs themselves. */
function TabCount({ workspace: { tabs, shown, show, close } }: { workspace: WorkspaceTabs }) {
  const translate = useTranslate();
  // A single tab leaves nothing to choose. The check stands after the hook, because hooks must run
  // in the same order on each render.
  if (tabs.length < 2) return null;
  // Picking a tab shows it, whereas the last entry closes the tab shown at present and is disabled
  // while that one is pinned.
  const items: MenuItem[] = [
    ...tabs.map((tab) => ({ key: String(tab.id), label: tabLabelOf(tab), onClick: () => show(tab) })),
    { type: "separator" },
    { label: translate("Close tab"), icon: CloseIcon, disabled: shown.pinned, onClick: () => close([shown]) },
  ];
  return (
    <ShellDropdownMenu
      label={translate("{count} open tabs", { count: tabs.length })}
      align="end"
      items={items}
      triggerClassName={titleBarButton}
    >
      <span className="flex h-4.5 min-w-4.5 items-center justify-center rounded-badge border-[1.6px] border-ink-2 px-1 text-code font-semibold tabular-nums">
        {tabs.length}
      </span>
    </ShellDropdownMenu>
  );
}

/**
 * Tells whether a page belongs to a place, by whole path segments. The added slash matters:
 * "/sales" covers "/sales/12" but not "/salesmen". The root covers only itself, or it would claim
 * pages that belong to other items.
 */
function isUnder(pathname: string, prefix: string): boolean {
  return pathname === prefix || (prefix !== "/" && pathname.startsWith(`${prefix}/`));
}
