// Which tabs hold work that is not saved yet: they are marked, and nothing is thrown away unasked.
import { useCallback, useEffect, useId, useSyncExternalStore } from "react";
import { useLocation } from "react-router";
import { changeListeners } from "../../lib/changeListeners.js";
import { canonicalWorkspaceTabKey } from "./workspaceTabKey.js";

/** Editor → the tab it stands in. */
const editors = new Map<string, string>();
const changes = changeListeners();
let dirtyTabs: ReadonlySet<string> = new Set();
let shownTab = "";

/**
 * An editor says whether it holds changes. The returned function takes that back, right before a page leaves by itself after
 * saving.
 */
export function useWorkspaceDirtyState(dirty: boolean): () => void {
  const { pathname, search } = useLocation();
  const key = canonicalWorkspaceTabKey(pathname, search);
  const id = useId();
  useEffect(() => {
    setEditor(id, dirty ? key : null);
    return () => {
      // Behind another tab the editor is only hidden, and its work waits there.
      if (key === shownTab) setEditor(id, null);
    };
  }, [id, key, dirty]);
  return useCallback(() => setEditor(id, null), [id]);
}

/** The keys of the tabs with unsaved work. */
export function useDirtyTabs(): ReadonlySet<string> {
  return useSyncExternalStore(changes.subscribe, readDirtyTabs);
}

export function readDirtyTabs(): ReadonlySet<string> {
  return dirtyTabs;
}

/** Told by the frame before the views of the tab that was shown until now are put away. */
export function noteShownTab(key: string): void {
  shownTab = key;
}

/** The work in these tabs is given up, or went with them. */
export function forgetUnsavedWork(keys: readonly string[]): void {
  for (const [id, key] of [...editors]) if (keys.includes(key)) editors.delete(id);
  announce();
}

function setEditor(id: string, key: string | null): void {
  if ((editors.get(id) ?? null) === key) return;
  if (key === null) editors.delete(id);
  else editors.set(id, key);
  announce();
}

function announce(): void {
  const next = new Set(editors.values());
  if (next.size === dirtyTabs.size && [...next].every((key) => dirtyTabs.has(key))) return;
  dirtyTabs = next;
  // Closing or reloading the page then asks first, in the browser's own words.
  if (next.size > 0) window.addEventListener("beforeunload", askBeforeLeaving);
  else window.removeEventListener("beforeunload", askBeforeLeaving);
  changes.notify();
}

function askBeforeLeaving(event: BeforeUnloadEvent): void {
  event.preventDefault();
}
