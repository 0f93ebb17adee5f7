// The drop-down menu of the frame and of pages: a button, and below it a list of actions or a panel of its own.
import { type KeyboardEvent, type MouseEvent, type ReactNode, useEffect, useRef, useState } from "react";
import { Link } from "react-router";
import { formatShortcutLabel } from "../lib/shortcutLabel.js";
import { buttonClasses } from "./Button.js";
import { classNames } from "./classNames.js";
import { type FloatingAnchor, FloatingPanel } from "./FloatingPanel.js";
import type { Icon } from "./icons.js";

/**
 * Told apart by `type`: an entry without one is an action. Headings and separators are drawn but
 * skipped by the keyboard.
 */
export type MenuItem =
  | { type: "separator"; key?: string }
  | { type: "label"; label: string; key?: string }
  | {
      type?: undefined;
      key?: string;
      label: string;
      /** A second line. */
      description?: string;
      icon?: Icon;
      /** The keys that do the same, "F2". */
      shortcut?: string;
      tone?: "danger";
      disabled?: boolean;
      /** The address of a page; without one, `onClick` is called. */
      to?: string;
      onClick?: () => unknown;
    };

export type ShellDropdownMenuProps = {
  /** What the button is called when it is read out. */
  label: string;
  /** What it shows. */
  children: ReactNode;
  items?: readonly MenuItem[];
  /** Shown in place of items. */
  panel?: ReactNode;
  panelRole?: "menu" | "dialog";
  panelClassName?: string;
  /** The owner may keep the open state; else the menu does. */
  isOpen?: boolean;
  onToggle?: () => void;
  onClose?: () => void;
  preferredSide?: "top" | "bottom";
  align?: "start" | "end";
  selected?: boolean;
  disabled?: boolean;
  triggerClassName?: string;
  menuClassName?: string;
};

/**
 * Draws the button and one of two things below it: a list of items in a MenuPanel, which looks
 * after its own focus, or a free panel, whose focus is handled here. Giving `panel` switches to
 * the second, and the default role follows from that.
 */
export function ShellDropdownMenu({
  label,
  children,
  items,
  panel,
  panelRole = panel === undefined ? "menu" : "dialog",
  panelClassName,
  isOpen: givenOpen,
  onToggle,
  onClose,
  preferredSide,
  align,
  selected = false,
  disabled = false,
  triggerClassName,
  menuClassName,
}: ShellDropdownMenuProps) {
  const trigger = useRef<HTMLButtonElement>(null);
  const [ownOpen, setOwnOpen] = useState(false);
  const [byKeyboard, setByKeyboard] = useState(false);
  // Being disabled closes the menu whatever the state says. After that the owner's value counts,
  // and the menu's own state only where the owner gives none.
  const isOpen = !disabled && (givenOpen ?? ownOpen);
  const ownPanel = useRef<HTMLDivElement>(null);
  const hasOpenPanel = isOpen && panel !== undefined;
  // The panel stands at the end of the document, where Tab would not lead from here.
  useEffect(() => {
    // A plain element cannot take the focus from code without a tabindex; -1 allows it and still
    // keeps the panel itself out of the tab order. Once the focus is inside, Tab goes on to the
    // panel's controls.
    const element = hasOpenPanel ? ownPanel.current : null;
    element?.setAttribute("tabindex", "-1");
    element?.focus({ preventScroll: true });
  }, [hasOpenPanel]);
  const close = () => {
    // The focus goes back to the button only if it was still inside the panel. Someone who closed
    // it by pressing on another field keeps the focus there. With a list of items this ref is
    // empty, and MenuPanel gives the focus back itself.
    if (ownPanel.current?.contains(document.activeElement)) trigger.current?.focus({ preventScroll: true });
    setOwnOpen(false);
    onClose?.();
  };
  const toggle = (event: MouseEvent) => {
    // A click without a pointer comes from the keyboard, which then goes on in the list.
    setByKeyboard(event.detail === 0);
    // Based on what is really shown, not on the own state, which may differ while the owner keeps
    // it. The owner is told through `onToggle` in either case.
    setOwnOpen(!isOpen);
    onToggle?.();
  };
  return (
    <>
      <button
        ref={trigger}
        type="button"
        disabled={disabled}
        aria-label={label}
        title={label}
        aria-haspopup={panelRole}
        aria-expanded={isOpen}
        data-selected={selected || undefined}
        onClick={toggle}
        onKeyDown={(event) => {
          // On a closed menu the arrows act as a click made from code. Such a click has a detail
          // of 0, so `toggle` takes it for the keyboard and the list opens with its first entry
          // focused.
          if (isOpen || !["ArrowDown", "ArrowUp"].includes(event.key)) return;
          event.preventDefault();
          event.currentTarget.click();
        }}
        className={triggerClassName ?? buttonClasses({ variant: "plain", className: "aria-expanded:bg-press" })}
      >
        {children}
      </button>
      {panel === undefined ? (
        <MenuPanel
          open={isOpen}
          anchor={trigger}
          label={label}
          items={items ?? []}
          preferredSide={preferredSide}
          align={align}
          focusFirst={byKeyboard}
          className={menuClassName}
          onClose={close}
        />
      ) : (
        <FloatingPanel
          open={isOpen}
          onClose={close}
          anchor={trigger}
          label={label}
          role={panelRole}
          panelRef={ownPanel}
          preferredSide={preferredSide}
          align={align}
          maxHeight={640}
          className={panelClassName}
        >
          {panel}
        </FloatingPanel>
      )}
    </>
  );
}

type MenuPanelProps = {
  open: boolean;
  anchor: FloatingAnchor;
  label: string;
  items: readonly MenuItem[];
  onClose: () => void;
  preferredSide?: "top" | "bottom";
  align?: "start" | "end";
  focusFirst?: boolean;
  className?: string;
};

/** The list alone, beside any control or at the pointer. Closing it gives the focus back to where it was. */
export function MenuPanel({ open, anchor, label, items, onClose, focusFirst = false, ...placement }: MenuPanelProps) {
  const panel = useRef<HTMLDivElement>(null);
  const opener = useRef<Element | null>(null);
  useEffect(() => {
    if (!open) return;
    // Remembered before the focus moves, or the panel would note one of its own entries as the
    // place to return to.
    opener.current = document.activeElement;
    // Opened by pointer, the panel itself takes the focus: no entry looks picked, yet the arrow
    // keys already work. If the keyboard opened it but every entry is disabled, there is nothing
    // to focus and the focus stays put.
    const first = focusFirst ? enabledItems(panel.current)[0] : panel.current;
    first?.focus({ preventScroll: true });
  }, [open, focusFirst]);
  const giveFocusBack = () => {
    // The check also covers null and elements that are not HTML, such as a drawing.
    if (opener.current instanceof HTMLElement) opener.current.focus({ preventScroll: true });
  };
  const close = () => {
    giveFocusBack();
    onClose();
  };
  return (
    <FloatingPanel
      open={open}
      onClose={close}
      anchor={anchor}
      role="menu"
      label={label}
      panelRef={panel}
      preferredSide={placement.preferredSide}
      align={placement.align}
      className={classNames("min-w-44 overflow-y-auto p-1", placement.className)}
      onKeyDown={(event) => {
        // The default is not prevented: the focus first returns to the opener, and the browser's
        // own Tab then moves on from there instead of from the end of the document.
        if (event.key === "Tab") close();
        else moveInMenu(event, panel.current);
      }}
    >
      {items.map((item, index) => (
        <MenuEntry key={item.key ?? (item.type ? `${item.type}-${index}` : index)} item={item} onClose={close} />
      ))}
    </FloatingPanel>
  );
}

/**
 * Labels and separators have no "menuitem" role, which is what keeps them out of the arrow keys'
 * path.
 */
function MenuEntry({ item, onClose }: { item: MenuItem; onClose: () => void }) {
  if (item.type === "separator") return <hr className="-mx-1 my-1 border-line" />;
  if (item.type === "label") return <p className="px-2 pt-1.5 pb-1 text-label text-ink-3">{item.label}</p>;
  const { icon: ItemIcon, label, description, shortcut, tone, disabled, to, onClick } = item;
  const classes = classNames(
    "flex min-h-7.5 w-full items-center gap-2.5 rounded-control px-2 py-1 text-start no-underline outline-none",
    "focus:bg-accent-soft disabled:text-ink-3 pointer-coarse:min-h-10",
    tone === "danger" && !disabled && "text-negative",
  );
  const content = (
    <>
      {ItemIcon && <ItemIcon className={tone === "danger" ? undefined : "text-ink-2"} aria-hidden="true" />}
      <span className="min-w-0 flex-1">
        <span className="block truncate">{label}</span>
        {description && <span className="block text-label text-ink-3">{description}</span>}
      </span>
      {shortcut && (
        <span dir="ltr" className="ms-3 text-code text-ink-3 pointer-coarse:hidden">
          {formatShortcutLabel(shortcut)}
        </span>
      )}
    </>
  );
  const shared = {
    role: "menuitem",
    tabIndex: -1,
    className: classes,
    // The highlight is the focus itself, so pointer and arrow keys share one: after pointing at
    // the third entry, the arrow down goes to the fourth.
    onPointerMove: (event: { currentTarget: HTMLElement }) => event.currentTarget.focus({ preventScroll: true }),
  };
  // A link cannot be disabled, so a disabled entry with an address is drawn as a disabled button
  // instead.
  if (to !== undefined && !disabled) {
    return (
      <Link to={to} onClick={onClose} {...shared}>
        {content}
      </Link>
    );
  }
  return (
    <button
      type="button"
      disabled={disabled}
      onClick={() => {
        // Closed first, so that a window opened by the action gets the focus and gives it back to the page.
        onClose();
        onClick?.();
      }}
      {...shared}
    >
      {content}
    </button>
  );
}

/**
 * Reads the entries from the page at each key press, so entries added, removed or disabled while
 * the menu is open are taken into account without any list to keep up to date.
 */
function moveInMenu(event: KeyboardEvent, panel: HTMLElement | null): void {
  const items = enabledItems(panel);
  // Is -1 while the panel itself has the focus, as after opening by pointer.
  const current = items.findIndex((item) => item.matches(":focus"));
  // Unlike in the searchable select, the steps wrap around. With four entries, down from index 3
  // gives (3 + 1) % 4 = 0, and up from 0 gives (0 - 1 + 4) % 4 = 3. With none focused, down gives
  // 0 and up gives 3.
  const targets: Record<string, number> = {
    Home: 0,
    End: items.length - 1,
    ArrowDown: (current + 1) % items.length,
    ArrowUp: current < 0 ? items.length - 1 : (current - 1 + items.length) % items.length,
  };
  // Other keys fall back to -1, and an empty menu gives NaN or an index that does not exist. None
  // of these finds an entry, so the key is left alone.
  const target = items[targets[event.key] ?? -1];
  if (!target) return;
  // Stops the browser from scrolling with the same key.
  event.preventDefault();
  event.stopPropagation();
  target.focus();
}

function enabledItems(panel: HTMLElement | null): HTMLElement[] {
  // Comes in document order, which is the order of display and what the index sums above rely on.
  // A panel not yet drawn gives an empty list.
  const items = panel?.querySelectorAll<HTMLElement>('[role="menuitem"]:not(:disabled, [aria-disabled="true"])');
  return [...(items ?? [])];
}
