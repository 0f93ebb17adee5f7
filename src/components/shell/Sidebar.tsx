// The way to every page: what is done daily always in sight, and the areas below it, one open at a time.
import { useLocation } from "react-router";
import { classNames } from "../../design-system/classNames.js";
import { ForwardIcon, SearchIcon } from "../../design-system/icons.js";
import { ShellDropdownMenu } from "../../design-system/ShellDropdownMenu.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { formatShortcutLabel } from "../../lib/shortcutLabel.js";
import { findNavigationEntry, type NavigationArea, type NavigationEntry, useNavigation } from "./navigation.js";
import { SidebarLink } from "./SidebarLink.js";
import { SidebarResizer } from "./SidebarResizer.js";
import { useSidebarState } from "./sidebarState.js";

/**
 * Draws the search button and, where there is something to show, home, favourites, daily pages,
 * areas and settings. The navigation gives the entries, the location picks the current one, and
 * the sidebar state holds the favourites, the open area and the width. Sidebar works out which
 * page and area are marked and hands that down to its links and areas. Wide, an area unfolds in
 * place through OpenableArea; narrow, AreaFlyout opens it as a menu. Entries are compared by
 * identity, so daily, settings and entries must share the same objects.
 */
type SidebarProps = {
  onSearch: () => void;
  /** Else it shows icons alone. */
  isExpanded: boolean;
  /** As a pane over the page on a phone: always whole, and without a width of its own. */
  asPane?: boolean;
};

export function Sidebar({ onSearch, isExpanded, asPane = false }: SidebarProps) {
  const translate = useTranslate();
  const { pathname } = useLocation();
  const navigation = useNavigation();
  const [state, change] = useSidebarState();
  const { home, settings, daily, areas, entries } = navigation;
  // May be null when no entry belongs to the path. Then no link is marked, and no area opens
  // unless the state names one.
  const current = findNavigationEntry(entries, pathname);
  // Keeps the order of the stored paths. A path without an entry turns into an empty list, which
  // flatMap drops: of three stored paths with one unknown, two links remain, and the unknown one
  // stays stored.
  const favourites = state.favourites.flatMap((path) => entries.find((entry) => entry.path === path) ?? []);
  // Until the person has opened or closed one, the area of the page in front is open.
  const openArea = state.openArea ?? current?.navigation.area;
  // Null is not daily work, so the test can be asked before a page is known.
  const isInDailyWork = (entry: NavigationEntry | null) => entry !== null && daily.includes(entry);

  // Used for home, favourites, daily work, settings and the pages inside an area, so a page listed
  // twice is marked in both places. The settings link stands for its whole area: it is marked on
  // any page there, since another entry is then the current one.
  const link = (entry: NavigationEntry, options: { inside?: boolean } = {}) => (
    <SidebarLink
      key={entry.path}
      entry={entry}
      isCurrent={entry === current || (entry === settings && current?.navigation.area === "settings")}
      isExpanded={isExpanded}
      isFavourite={favourites.includes(entry)}
      isInside={options.inside}
    />
  );
  // The narrow sidebar has no room for the heading, so the section carries the same text as its
  // aria-label and keeps its name for a screen reader.
  const group = (label: string, content: React.ReactNode) => (
    <section aria-label={label} className="mt-3 flex flex-col gap-px">
      {isExpanded && <h2 className="px-2 pb-1 text-label text-ink-3">{label}</h2>}
      {content}
    </section>
  );
  return (
    <nav
      aria-label={translate("Navigation")}
      data-ui-region="sidebar"
      className={classNames("sidebar-shell relative flex min-h-0 flex-col", !asPane && "border-e border-line-2")}
    >
      <div className="flex min-h-0 flex-1 flex-col overflow-y-auto overscroll-contain p-2">
        <button
          type="button"
          onClick={onSearch}
          aria-label={isExpanded ? undefined : translate("Search or go to")}
          aria-keyshortcuts="Control+K"
          className="mb-2 flex h-7.5 shrink-0 items-center gap-2.5 rounded-control border border-field bg-page px-2 text-ink-2 hover:text-ink pointer-coarse:h-9"
        >
          <SearchIcon />
          {isExpanded && <span className="min-w-0 flex-1 truncate text-start">{translate("Search or go to")}</span>}
          {isExpanded && !asPane && (
            <kbd dir="ltr" className="font-sans text-code">
              {formatShortcutLabel("Ctrl+K")}
            </kbd>
          )}
        </button>
        {home && link(home)}
        {favourites.length > 0 &&
          group(
            translate("Favourites"),
            favourites.map((entry) => link(entry)),
          )}
        {daily.length > 0 &&
          group(
            translate("Daily work"),
            daily.map((entry) => link(entry)),
          )}
        {areas.length > 0 &&
          group(
            daily.length > 0 ? translate("All areas") : translate("Areas"),
            areas.map((area) =>
              isExpanded ? (
                <OpenableArea
                  key={area.id}
                  area={area}
                  isOpen={openArea === area.id}
                  // Its page is marked once: where the person works daily, or else here.
                  isCurrent={!isInDailyWork(current) && current?.navigation.area === area.id}
                  onToggle={() => change({ openArea: openArea === area.id ? "" : area.id })}
                  link={(entry) => link(entry, { inside: true })}
                />
              ) : (
                <AreaFlyout key={area.id} area={area} isCurrent={current?.navigation.area === area.id} />
              ),
            ),
          )}
      </div>
      {settings && <div className="p-2">{link(settings)}</div>}
      {!asPane && isExpanded && <SidebarResizer width={state.width} onWidth={(width) => change({ width })} />}
    </nav>
  );
}

/**
 * OpenableArea holds no state of its own. Sidebar owns the one open area, which is why opening a
 * second one closes the first.
 */
type OpenableAreaProps = {
  area: NavigationArea;
  isOpen: boolean;
  /**
   * False also when the current page is in daily work, because its link is already marked there.
   * AreaFlyout gets the plain answer instead and marks the area either way.
   */
  isCurrent: boolean;
  onToggle: () => void;
  /**
   * Goes straight into entries.map, which passes an index as well. The wrapper in Sidebar takes
   * the entry alone and sets the inside option itself, so the index never arrives as options.
   */
  link: (entry: NavigationEntry) => React.ReactNode;
};

/**
 * The bold name stands in for the marked link while the area is closed; once open, the link shows
 * the place itself. A section heading appears only if there is more than one section to tell
 * apart. Section labels serve as React keys, so they must differ within an area.
 */
function OpenableArea({ area, isOpen, isCurrent, onToggle, link }: OpenableAreaProps) {
  const translate = useTranslate();
  const AreaIcon = area.icon;
  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={onToggle}
        className={classNames(
          "flex h-7 shrink-0 items-center gap-2.5 rounded-control px-2 text-start transition-colors duration-120 hover:bg-press hover:text-ink pointer-coarse:h-10",
          isCurrent && !isOpen ? "font-semibold text-ink" : "text-ink-2",
        )}
      >
        <AreaIcon />
        <span className="min-w-0 flex-1 truncate">{translate(area.title)}</span>
        <span className="turns inline-flex text-ink-3">
          <ForwardIcon className={classNames("size-3.5 transition-transform duration-120", isOpen && "rotate-90")} />
        </span>
      </button>
      {isOpen &&
        area.sections.map(({ label, entries }) => (
          <div key={label} className="flex flex-col gap-px last:mb-1">
            {label && area.sections.length > 1 && (
              <h3 className="truncate ps-8.5 pt-1.5 text-label text-ink-3">{translate(label)}</h3>
            )}
            {entries.map(link)}
          </div>
        ))}
    </>
  );
}

/** In the narrow sidebar an area opens beside its icon. */
function AreaFlyout({ area, isCurrent }: { area: NavigationArea; isCurrent: boolean }) {
  // Flattens the sections into one list, each led by a label item: sections of 3 and 2 entries
  // make 7 items. A section without a label takes the title of the area, so even a single section
  // has a heading here, unlike in OpenableArea.
  const translate = useTranslate();
  const AreaIcon = area.icon;
  return (
    <ShellDropdownMenu
      label={translate(area.title)}
      triggerClassName={classNames(
        "flex h-7 shrink-0 items-center rounded-control px-2.5 hover:bg-press hover:text-ink aria-expanded:bg-press",
        isCurrent ? "bg-page text-ink outline -outline-offset-1 outline-line-2" : "text-ink-2",
      )}
      items={area.sections.flatMap(({ label, entries }) => [
        { type: "label" as const, label: translate(label || area.title), key: label },
        ...entries.map((entry) => ({
          key: entry.path,
          label: translate(entry.label),
          icon: entry.navigation.icon,
          to: entry.path,
        })),
      ])}
    >
      <AreaIcon />
    </ShellDropdownMenu>
  );
}
