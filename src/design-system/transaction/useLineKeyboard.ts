// Leads through the lines of a document by Tab and Enter, as people type them: cell by cell, and on to the next line.
import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from "react";

type Place = { line: number; column: number };

type LineKeyboardOptions = {
  table: RefObject<HTMLElement | null>;
  /** The empty line at the end counts. */
  lineCount: () => number;
  columnCount: number;
  isBlank: (line: number) => boolean;
  remove: (line: number) => void;
};

export function useLineKeyboard({ table, lineCount, columnCount, isBlank, remove }: LineKeyboardOptions) {
  const [current, setCurrent] = useState<Place | null>(null);
  const last = useRef<Place>({ line: 0, column: 0 });
  const mustFocus = useRef(false);

  const go = (line: number, column: number) => {
    mustFocus.current = true;
    last.current = { line, column };
    setCurrent({ line, column });
  };
  useEffect(() => {
    if (!mustFocus.current || !current) return;
    mustFocus.current = false;
    const cell = table.current?.querySelector(`[data-line-cell="${current.line}:${current.column}"]`);
    cell?.querySelector<HTMLElement>("input, button")?.focus({ preventScroll: true });
    cell?.scrollIntoView({ block: "nearest" });
  }, [current, table]);
  // The current cell is a field only as long as the focus is in the table.
  useEffect(() => {
    const leave = ({ target }: FocusEvent) => {
      const isInside = target instanceof Element && table.current?.contains(target);
      // A list that belongs to the cell lies outside of it.
      const isOfCell = target instanceof Element && target.closest("[data-floating-panel]");
      if (!isInside && !isOfCell) setCurrent(null);
    };
    document.addEventListener("focusin", leave);
    return () => document.removeEventListener("focusin", leave);
  }, [table]);

  const onKeyDown = (event: KeyboardEvent) => {
    const { key, target } = event;
    if (!current || event.nativeEvent.isComposing || !(target instanceof Element)) return;
    if (!target.closest("[data-line-cell]")) return;
    const { line, column } = current;
    const isCommand = event.ctrlKey || event.metaKey;
    const place = line * columnCount + column;
    let next: number | null = null;
    if (isCommand && (key === "Delete" || key === "Backspace")) {
      if (!isBlank(line)) remove(line);
      next = place;
    } else if (isCommand || event.altKey) return;
    else if (key === "Tab") {
      // From an empty line Tab leads on to what follows the lines.
      next = event.shiftKey ? place - 1 : isBlank(line) && line === lineCount() - 1 ? null : place + 1;
    } else if (key === "Enter") {
      next = isBlank(line) && line === lineCount() - 1 ? null : place + 1;
      event.preventDefault();
    } else if (!event.defaultPrevented && key === "ArrowDown") next = place + columnCount;
    else if (!event.defaultPrevented && key === "ArrowUp") next = place - columnCount;
    if (next === null || next < 0 || next >= lineCount() * columnCount) return;
    event.preventDefault();
    go(Math.floor(next / columnCount), next % columnCount);
  };
  return { current, entry: current ?? clampPlace(last.current, lineCount(), columnCount), go, onKeyDown };
}

function clampPlace({ line, column }: Place, lineCount: number, columnCount: number): Place {
  return { line: Math.min(line, lineCount - 1), column: Math.min(column, columnCount - 1) };
}
