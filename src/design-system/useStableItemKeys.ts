// Gives each line of an editable list a key that stays with it while lines are added, removed, moved and changed.
import { useId, useRef } from "react";

type Item = { _uiKey?: unknown; id?: unknown } | object;

export function useStableItemKeys<Line extends Item>(items: readonly Line[] | null | undefined): string[] {
  const prefix = useId();
  const previous = useRef<{ items: readonly Line[]; keys: string[]; serial: number }>({
    items: [],
    keys: [],
    serial: 0,
  });
  const list = items ?? [];
  if (list === previous.current.items) return previous.current.keys;

  const before = previous.current;
  const taken = new Set<string>();
  const take = (key: string | undefined) => {
    if (key === undefined || taken.has(key)) return undefined;
    taken.add(key);
    return key;
  };
  const matched = list.map((item) => {
    const at = before.items.findIndex(
      (earlier, index) => !taken.has(before.keys[index] ?? "") && (earlier === item || isSameItem(earlier, item)),
    );
    return take(before.keys[at]);
  });
  let { serial } = before;
  const keys = matched.map((key, index) => {
    // An edited line without an identity keeps the key of its place.
    const ofPlace = before.items.length === list.length ? take(key ?? before.keys[index]) : undefined;
    if (key ?? ofPlace) return (key ?? ofPlace) as string;
    serial += 1;
    return `${prefix}-${serial - 1}`;
  });
  previous.current = { items: list, keys, serial };
  return keys;
}

function isSameItem(a: Item, b: Item): boolean {
  const identity = identityOf(a);
  return identity !== null && identity === identityOf(b);
}

function identityOf(item: Item): unknown {
  return Reflect.get(item, "_uiKey") ?? Reflect.get(item, "id") ?? null;
}
