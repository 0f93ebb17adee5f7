// How each person keeps the sidebar: its width, what is open, their favourites, and where they went last.
import { useCallback, useSyncExternalStore } from "react";
import { isRecord } from "../../../lib/isRecord.js";
import { readPersonal, writePersonal } from "../../lib/accountStorage.js";
import { parseJson } from "../../lib/browserStorage.js";
import { changeListeners } from "../../lib/changeListeners.js";

export type SidebarState = {
  isExpanded: boolean;
  width: number;
  /** One area at a time; the empty text when all are closed, null before any choice. */
  openArea: string | null;
  favourites: readonly string[];
  /** The latest first. */
  recent: readonly string[];
};

/**
 * In pixels as whole numbers; normalise holds any stored width between the two ends.
 */
export const sidebarWidths = { smallest: 160, largest: 380, usual: 216 };
const storageKey = "kelo.sidebar";
const mostRecent = 5;
const changes = changeListeners();

/**
 * Undefined differs from null, so a first read that finds nothing stored still fills the state
 * below.
 */
let readText: string | null | undefined;
let state: SidebarState;

export function useSidebarState(): [SidebarState, (patch: Partial<SidebarState>) => void] {
  const current = useSyncExternalStore(changes.subscribe, readSidebarState);
  return [current, useCallback(changeSidebarState, [])];
}

/**
 * useSyncExternalStore compares snapshots by identity, so the same object must come back while the
 * text is unchanged; a new one each time would render without end. Comparing the text also notices
 * a change that did not come through changeSidebarState.
 */
function readSidebarState(): SidebarState {
  const text = readPersonal(storageKey);
  if (text !== readText) {
    readText = text;
    state = normalise(parseJson(text));
  }
  return state;
}

/**
 * The patch is laid over a fresh read, so two changes in a row both survive. Writing comes before
 * notifying, because the listeners read the stored text again.
 */
function changeSidebarState(patch: Partial<SidebarState>): void {
  writePersonal(storageKey, JSON.stringify({ ...readSidebarState(), ...patch }));
  changes.notify();
}

export function noteVisit(path: string): void {
  const { recent } = readSidebarState();
  if (path === "/" || recent[0] === path) return;
  // With a, b, c, d, e stored, a visit to c gives c, a, b, d, e, and a visit to f gives f, a, b,
  // c, d.
  changeSidebarState({ recent: [path, ...recent.filter((other) => other !== path)].slice(0, mostRecent) });
}

export function toggleFavourite(path: string): void {
  const { favourites } = readSidebarState();
  const others = favourites.filter((other) => other !== path);
  // A shorter list means the path was there and is now taken out; an equal length means it was
  // not, and it joins at the end.
  changeSidebarState({ favourites: others.length < favourites.length ? others : [...favourites, path] });
}

/**
 * Turns whatever was stored into a complete state, judging each field by itself, so one bad value
 * does not cost the others.
 */
function normalise(stored: unknown): SidebarState {
  const record = isRecord(stored) ? stored : {};
  const texts = (value: unknown) => (Array.isArray(value) ? value.filter((item) => typeof item === "string") : []);
  // Text that is no number, a missing width and 0 all become 216. The limits apply afterwards: 500
  // ends as 380 and 90 as 160.
  const width = Math.round(Number(record.width)) || sidebarWidths.usual;
  return {
    isExpanded: record.isExpanded !== false,
    width: Math.min(sidebarWidths.largest, Math.max(sidebarWidths.smallest, width)),
    openArea: typeof record.openArea === "string" ? record.openArea : null,
    favourites: texts(record.favourites),
    recent: texts(record.recent),
  };
}
