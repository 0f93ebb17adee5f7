// The open tabs, as plain text on the frame. What does not fit goes into a menu at their end.
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from "react";
import { IconButton } from "../../design-system/Button.js";
import { classNames } from "../../design-system/classNames.js";
import { promptText } from "../../design-system/dialogs.js";
import { AddIcon, CloseIcon, HomeIcon, OpenListIcon, PinIcon } from "../../design-system/icons.js";
import { UnsavedDot } from "../../design-system/Modal.js";
import { type MenuItem, MenuPanel, ShellDropdownMenu } from "../../design-system/ShellDropdownMenu.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { tabLabelOf } from "./tabLabels.js";
import { readTabLayouts, saveTabLayout, type WorkspaceTab } from "./tabs.js";
import { useDirtyTabs } from "./unsavedWork.js";
import type { WorkspaceTabs } from "./useWorkspaceTabs.js";

/**
 * Shows the open tabs in one row, as many as the measured width allows, and puts the rest in a
 * menu behind them. useRoom measures the strip, leastWidth estimates each tab, and TabStrip splits
 * the tabs into those in sight and the others. The tabs belong to the workspace passed in: clicks,
 * keys and the context menu only call its methods. Local state is just the width and the tab whose
 * context menu is open. Widths are in CSS pixels.
 */
const narrowestTab = 96;
/** The menu of the tabs without a place, the button for a new one, and what the shown tab needs beyond the narrowest. */
const roomForOthers = 80 + 128;
/** A name that fits into the narrowest tab is never cut. */
const shortLabel = 8;
/**
 * Estimates 7 a letter and 40 for the rest, up to the narrowest tab: 3 letters give 61, 8 give
 * exactly 96, and longer names count as 96 too because they can be cut.
 */
const leastWidth = (label: string) => Math.min(narrowestTab, 40 + 7 * label.length);

export function TabStrip({ workspace, onNew }: { workspace: WorkspaceTabs; onNew: () => void }) {
  const translate = useTranslate();
  const { tabs, shown, show, close } = workspace;
  const dirtyTabs = useDirtyTabs();
  const strip = useRef<HTMLDivElement>(null);
  const room = useRoom(strip);
  const [menu, setMenu] = useState<{ tab: WorkspaceTab; x: number; y: number } | null>(null);

  // The shown tab is always in sight, whatever it takes the place of.
  let taken = roomForOthers;
  // The sum grows with tabs that do not fit as well, so a short tab cannot slip in behind a long
  // one and the result is an unbroken run from the start. With a room of 800 and long names, 208 +
  // 6 × 96 = 784 fits and a seventh tab, at 880, does not. The first two stay even in a strip that
  // is too narrow.
  const inSight = tabs.filter((tab, index) => {
    taken += leastWidth(tabLabelOf(tab));
    return index < 2 || taken <= room;
  });
  // Takes the place of the last tab in sight. As the first two are always in the list, a missing
  // shown tab is at least the third, so the first tab is never the one pushed out.
  if (!inSight.includes(shown)) inSight.splice(-1, 1, shown);
  // Worked out after the swap, so the tab that was pushed out is found in the menu.
  const others = tabs.filter((tab) => !inSight.includes(tab));

  // Arrow keys, Home and End show a tab and focus it at once, among those in sight only. Arrows
  // follow the reading direction, so right means back in a right-to-left page.
  const moveFocus = (event: KeyboardEvent, tab: WorkspaceTab) => {
    const isRightToLeft = getComputedStyle(event.currentTarget).direction === "rtl";
    const index = inSight.indexOf(tab);
    const step = { ArrowRight: isRightToLeft ? -1 : 1, ArrowLeft: isRightToLeft ? 1 : -1 }[event.key];
    // Stays undefined for any other key, which then keeps its usual effect. A step is 1 or -1,
    // never 0, so the && drops only the missing one.
    const target = event.key === "Home" ? 0 : event.key === "End" ? inSight.length - 1 : step && index + step;
    if (event.key === "Delete") void close([tab]);
    if (target === undefined) return;
    event.preventDefault();
    // Wraps round at both ends: with 5 tabs, right from index 4 gives 5 and lands on 0, left from
    // 0 gives -1 and lands on 4.
    const next = inSight[(target + inSight.length) % inSight.length];
    if (!next) return;
    show(next);
    // The button is already in the DOM, since next comes from the tabs in sight. It can take focus
    // with a tabIndex of -1, before the new tab is rendered as shown.
    strip.current?.querySelector<HTMLElement>(`[data-tab="${next.id}"]`)?.focus();
  };
  return (
    <div ref={strip} className="flex h-full min-w-0 flex-1 items-center">
      <div role="tablist" aria-label={translate("Open tabs")} className="flex h-full min-w-0">
        {inSight.map((tab) => {
          const isShown = tab === shown;
          const isHome = tab.key === "/";
          const label = tabLabelOf(tab);
          return (
            <div
              key={tab.id}
              role="presentation"
              className={classNames(
                "group relative flex h-full max-w-56 items-center",
                isShown || label.length <= shortLabel ? "shrink-0" : "min-w-24",
                isShown && "after:absolute after:inset-x-3 after:-bottom-px after:h-0.5 after:bg-ink",
              )}
            >
              <button
                type="button"
                role="tab"
                data-tab={tab.id}
                aria-selected={isShown}
                aria-label={isHome ? translate("Home") : undefined}
                aria-keyshortcuts={isHome ? undefined : "Delete"}
                tabIndex={isShown ? 0 : -1}
                title={label}
                onClick={() => show(tab)}
                onAuxClick={(event) => event.button === 1 && close([tab])}
                onKeyDown={(event) => moveFocus(event, tab)}
                onContextMenu={(event) => {
                  // Keeps the browser's own menu away, and the event from handlers further out.
                  // The pointer position becomes the anchor of the panel.
                  event.preventDefault();
                  event.stopPropagation();
                  setMenu({ tab, x: event.clientX, y: event.clientY });
                }}
                className={classNames(
                  "flex h-full min-w-0 items-center gap-2 px-3 -outline-offset-4 transition-colors duration-120",
                  isShown ? "font-semibold text-ink" : "text-ink-2 hover:text-ink",
                  !isHome && !tab.pinned && "pe-6.5",
                )}
              >
                {isHome ? <HomeIcon /> : tab.pinned && <PinIcon className="size-3.5" />}
                {dirtyTabs.has(tab.key) && <UnsavedDot />}
                {!isHome && (
                  <span dir="auto" className="truncate">
                    {label}
                  </span>
                )}
              </button>
              {!tab.pinned && (
                // Only for the pointer: on the keyboard the Delete key closes a tab.
                <button
                  type="button"
                  tabIndex={-1}
                  aria-hidden="true"
                  title={translate("Close tab")}
                  onClick={() => close([tab])}
                  className={classNames(
                    "absolute end-1.5 flex size-4.5 items-center justify-center rounded-badge text-ink-3 hover:bg-press hover:text-ink",
                    !isShown && "opacity-0 group-hover:opacity-100",
                  )}
                >
                  <CloseIcon className="size-3.5" />
                </button>
              )}
            </div>
          );
        })}
      </div>
      {others.length > 0 && (
        <ShellDropdownMenu
          label={translate("{count} more tabs", { count: others.length })}
          items={others.map((tab) => ({ key: String(tab.id), label: tabLabelOf(tab), onClick: () => show(tab) }))}
          triggerClassName="flex h-full shrink-0 items-center gap-1 px-2 text-ink-2 tabular-nums hover:text-ink"
        >
          <bdi dir="ltr">+{others.length}</bdi>
          <OpenListIcon />
        </ShellDropdownMenu>
      )}
      <IconButton icon={AddIcon} label={translate("New tab")} onClick={onNew} />
      <MenuPanel
        open={menu !== null}
        anchor={menu ?? { x: 0, y: 0 }}
        label={translate("Tab")}
        items={menu ? tabMenu(menu.tab) : []}
        onClose={() => setMenu(null)}
      />
    </div>
  );

  // Builds the items for the tab that was clicked with the secondary button, which need not be the
  // shown one. It runs on each render while the menu is open, so the disabled states follow the
  // tabs.
  function tabMenu(tab: WorkspaceTab): MenuItem[] {
    const index = tabs.indexOf(tab);
    // Read while the items are built, not held in state, so this component has no copy to keep in
    // step with saveTabLayout.
    const layouts = readTabLayouts();
    return [
      { label: translate("Close tab"), shortcut: "Ctrl+W", disabled: tab.pinned, onClick: () => close([tab]) },
      {
        label: translate("Close other tabs"),
        disabled: tabs.every((other) => other === tab || other.pinned),
        onClick: () => close(tabs.filter((other) => other !== tab)),
      },
      { type: "separator" },
      {
        label: tab.pinned ? translate("Unpin tab") : translate("Pin tab"),
        disabled: tab.key === "/",
        onClick: () => workspace.togglePin(tab),
      },
      {
        label: translate("Move to the start"),
        disabled: tab.key === "/" || index <= 1,
        // Place 1 and not 0, so this menu puts nothing in front of the first tab. A tab at index 0
        // or 1 has nothing to gain and finds the item disabled.
        onClick: () => workspace.move(tab, 1),
      },
      {
        label: translate("Move to the end"),
        disabled: tab.key === "/" || index === tabs.length - 1,
        onClick: () => workspace.move(tab, tabs.length),
      },
      { type: "separator" },
      { label: translate("Save tab layout"), onClick: saveLayout },
      ...layouts.map(({ name, tabs: stored }) => ({
        key: name,
        label: translate("Open {name}", { name }),
        onClick: () => workspace.replaceAll(stored),
      })),
    ];
  }

  // Waits for the dialog and saves the tabs of the render in which the item was chosen, even if
  // others open meanwhile.
  async function saveLayout() {
    const name = await promptText({
      title: translate("Save tab layout"),
      description: translate("Saves the tabs open right now so you can reopen them together later."),
      label: translate("Layout name"),
      placeholder: translate("e.g. Month-end close"),
      required: true,
      confirmLabel: translate("Save layout"),
    });
    // A cancelled dialog or a name of spaces alone saves nothing. Spaces around a name are cut off
    // before it is stored.
    if (name?.trim()) saveTabLayout(name.trim(), tabs);
  }
}

/**
 * Gives the inner width of the element and renders again when it changes. The strip grows from
 * zero and may shrink below its content, so its width depends on the space left in the bar and not
 * on the number of tabs; otherwise hiding a tab could change the measure that hid it.
 */
function useRoom(element: { current: HTMLElement | null }): number {
  // Stands in until the first measurement, which the observer delivers soon after observe without
  // waiting for a resize.
  const [room, setRoom] = useState(800);
  useLayoutEffect(() => {
    if (!element.current) return;
    const sizes = new ResizeObserver(([entry]) => entry && setRoom(entry.contentRect.width));
    sizes.observe(element.current);
    // Disconnects on unmount, so no late size reaches a component that is gone.
    return () => sizes.disconnect();
  }, [element]);
  return room;
}
