// Which rows are chosen. Inside the table their keys are texts; the page gets numbers back as numbers.
import { useMemo, useRef, useState } from "react";

export type RowKey = string | number;

type SelectionOptions = {
  selectedKeys?: readonly RowKey[];
  onSelectionChange?: (keys: RowKey[]) => void;
};

export function useTableSelection({ selectedKeys, onSelectionChange }: SelectionOptions) {
  const [own, setOwn] = useState<readonly RowKey[]>([]);
  const anchor = useRef<string | null>(null);
  const keys = selectedKeys ?? own;
  const selected = useMemo(() => new Set(keys.map(String)), [keys]);
  const change = (next: Iterable<string>) => {
    const given = [...new Set(next)].map(restoreRowKey);
    setOwn(given);
    onSelectionChange?.(given);
  };
  return {
    selected,
    clear: () => change([]),
    toggle(key: string) {
      anchor.current = key;
      change(selected.has(key) ? [...selected].filter((other) => other !== key) : [...selected, key]);
    },
    /** All of them, or none when all are chosen already. */
    toggleAll(shown: readonly string[]) {
      const isComplete = shown.length > 0 && shown.every((key) => selected.has(key));
      change(isComplete ? [] : [...selected, ...shown]);
    },
    selectAll: (shown: readonly string[]) => change([...selected, ...shown]),
    setAnchor(key: string) {
      anchor.current = key;
    },
    /** Adds the rows from the one chosen last to this one. False when there is nowhere to start from. */
    extendTo(key: string, shown: readonly string[]): boolean {
      const [from, to] = [shown.indexOf(anchor.current ?? ""), shown.indexOf(key)];
      if (from < 0 || to < 0) return false;
      change([...selected, ...shown.slice(Math.min(from, to), Math.max(from, to) + 1)]);
      return true;
    },
  };
}

/** "12" is the record 12 again, while "012" and "12.0" were texts from the start. */
export function restoreRowKey(key: string): RowKey {
  const number = Number(key);
  return Number.isFinite(number) && String(number) === key ? number : key;
}
