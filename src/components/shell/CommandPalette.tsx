// Type a few letters, press Enter, and be there.
import { type KeyboardEvent, useEffect, useId, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useNavigate } from "react-router";
import { classNames } from "../../design-system/classNames.js";
import { SearchIcon } from "../../design-system/icons.js";
import { showDialog } from "../../design-system/modalStack.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { formatShortcutLabel } from "../../lib/shortcutLabel.js";
import { buildPaletteCommands, filterCommands, type PaletteCommand } from "./commands.js";
import { useNavigation } from "./navigation.js";
import { noteVisit, useSidebarState } from "./sidebarState.js";
import { useRecordSearch } from "./useRecordSearch.js";

/**
 * Shows a search field over a list of commands and records, and runs the one that is picked by key
 * or pointer. What is typed filters the known commands at once and also starts a record search,
 * whose results are appended when they come. One index runs across both groups, and the focus
 * stays in the field while the index moves. Enter pressed too early is remembered and carried out
 * when the search ends. The parent mounts the palette to open it, and picking a row calls onClose
 * before anything else happens.
 */
type CommandPaletteProps = { actions: readonly PaletteCommand[]; onClose: () => void };

export function CommandPalette({ actions, onClose }: CommandPaletteProps) {
  const translate = useTranslate();
  const navigate = useNavigate();
  const listId = useId();
  const dialog = useRef<HTMLDialogElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const { entries } = useNavigation();
  const [{ recent }] = useSidebarState();
  const [typed, setTyped] = useState("");
  const [activeIndex, setActiveIndex] = useState(0);
  // Gathered again only when one of its sources changes; typing merely filters the result.
  const all = useMemo(() => buildPaletteCommands(entries, recent, actions), [entries, recent, actions]);
  const { records, isSearching } = useRecordSearch(typed, entries);
  // Records follow the commands, so results that arrive late do not move the command rows above
  // them.
  const commands = [...filterCommands(all, typed), ...records];
  // Spaces alone count as nothing typed.
  const hasHeadings = !typed.trim();
  // The list can shrink while the index stays: index 7 in a list of five gives row 4. An empty
  // list gives index -1 and so no active row.
  const active = commands[Math.min(activeIndex, commands.length - 1)];

  // Runs before the browser paints, so the dialog is not first seen in its closed state. The
  // function that showDialog hands back undoes it on unmount.
  useLayoutEffect(() => {
    const close = dialog.current && showDialog(dialog.current);
    return () => close?.();
  }, []);
  /** Enter was pressed before the records had come: the first of them is meant. */
  const [isAwaited, setIsAwaited] = useState(false);
  // Has no dependency list on purpose of timing: it runs after each render and so sees the latest
  // results and the latest run. The flag is cleared before running, so one Enter opens one row; if
  // the search found nothing, the wait simply ends.
  useEffect(() => {
    if (!isAwaited || isSearching) return;
    setIsAwaited(false);
    if (active) run(active);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the row comes into sight as it becomes the active one
  useEffect(() => {
    list.current?.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: "nearest" });
  }, [active]);

  // The one way out for both Enter and click. A command with a path is noted as a visit and
  // opened; one without a path has its action called.
  const run = ({ to, action }: PaletteCommand) => {
    onClose();
    if (!to) return action?.();
    // The visit is noted without its query, so "/reports?year=1" counts as "/reports".
    noteVisit(to.split("?")[0] ?? to);
    navigate(to);
  };
  const press = (event: KeyboardEvent) => {
    const last = commands.length - 1;
    const index = Math.min(activeIndex, last);
    // Arrows may step one beyond the ends and are wrapped below, while the page keys stop there.
    // With ten rows, ArrowDown from 9 gives 10 and wraps to 0, ArrowUp from 0 gives -1 and wraps
    // to 9, and PageDown from 5 stops at 9.
    const target = {
      ArrowDown: index + 1,
      ArrowUp: index - 1,
      PageDown: Math.min(last, index + 8),
      PageUp: Math.max(0, index - 8),
    }[event.key];
    // Waits only if no command matches and the list has nothing but records, which the running
    // search may still change. If a command matches, Enter runs the active row without waiting.
    if (event.key === "Enter" && isSearching && commands.length === records.length) setIsAwaited(true);
    else if (event.key === "Enter" && active) run(active);
    else if (target !== undefined) setActiveIndex(target > last ? 0 : target < 0 ? last : target);
    else return;
    // Reached only by keys used above, so the arrows do not also move the caret, and ordinary
    // typing goes through.
    event.preventDefault();
  };
  return (
    <dialog
      ref={dialog}
      aria-label={translate("Search or go to")}
      onCancel={(event) => {
        // Keeps the browser from closing the dialog by itself; the parent's state decides and
        // removes the component.
        event.preventDefault();
        onClose();
      }}
      onPointerDown={(event) => event.target === event.currentTarget && onClose()}
      className="fixed inset-0 m-0 flex size-full max-h-none max-w-none animate-fade-in items-start justify-center bg-scrim p-4 pt-[12vh] text-body text-ink backdrop:bg-transparent max-narrow:p-0"
    >
      <div className="flex max-h-[70vh] w-full max-w-140 animate-window-in flex-col overflow-hidden rounded-window bg-raised shadow-window max-narrow:h-full max-narrow:max-h-none max-narrow:rounded-none">
        <div className="flex h-11.5 shrink-0 items-center gap-2.5 border-b border-line-2 px-4">
          <SearchIcon className="text-ink-3" />
          <input
            autoFocus
            role="combobox"
            aria-expanded="true"
            aria-controls={listId}
            aria-activedescendant={active && optionId(listId, active)}
            aria-label={translate("Search or go to")}
            placeholder={translate("Search or go to")}
            autoComplete="off"
            spellCheck={false}
            value={typed}
            onChange={(event) => {
              setTyped(event.target.value);
              // New text withdraws an earlier Enter, which was meant for other results.
              setIsAwaited(false);
              setActiveIndex(0);
            }}
            onKeyDown={press}
            className="h-full min-w-0 flex-1 bg-transparent text-heading font-normal outline-none placeholder:text-ink-3"
          />
        </div>
        <div
          ref={list}
          id={listId}
          role="listbox"
          aria-label={translate("Results")}
          className="min-h-0 overflow-y-auto p-1.5"
        >
          {commands.length === 0 && !isSearching && (
            <p className="px-2.5 py-1.5 text-ink-3">{translate("Nothing found")}</p>
          )}
          {commands.map((command, index) => (
            <div key={command.key + command.category} role="presentation">
              {hasHeadings && commands[index - 1]?.category !== command.category && (
                <p role="presentation" className="px-2.5 pt-2 pb-1 text-label text-ink-3">
                  {command.category}
                </p>
              )}
              {/* biome-ignore lint/a11y/useKeyWithClickEvents: the keys are handled by the field, which keeps the focus */}
              <div
                id={optionId(listId, command)}
                role="option"
                tabIndex={-1}
                aria-selected={command === active}
                onPointerMove={() => command !== active && setActiveIndex(index)}
                onClick={() => run(command)}
                className={classNames(
                  "flex h-7.5 items-center gap-2.5 rounded-control px-2.5 pointer-coarse:h-10",
                  command === active && "bg-accent-soft",
                )}
              >
                <command.icon className="text-ink-2" />
                <span className="truncate">{command.title}</span>
                {command.subtitle && <span className="truncate text-ink-3">{command.subtitle}</span>}
                <span className="ms-auto shrink-0 text-code text-ink-3">
                  {records.includes(command) && command !== active && command.category}
                  <bdi dir="ltr">{command.keys ? formatShortcutLabel(command.keys) : command === active && "↵"}</bdi>
                </span>
              </div>
            </div>
          ))}
        </div>
      </div>
    </dialog>
  );
}

/**
 * The field names the active row by this id, so the row and aria-activedescendant must both build
 * it here. The category takes part because one key may occur under two headings. Characters other
 * than ASCII letters, digits, underscores and hyphens become underscores: "Go to" turns into
 * "Go_to", since a space would split the id in two.
 */
function optionId(listId: string, { key, category }: PaletteCommand): string {
  return `${listId}-${category}-${key}`.replace(/[^\w-]/g, "_");
}
