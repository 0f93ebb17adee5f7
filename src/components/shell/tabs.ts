// The open tabs: which there are, in which order, and how they follow the address.
import type { Location } from "react-router";
import { isRecord } from "../../../lib/isRecord.js";
import { readPersonal, writePersonal } from "../../lib/accountStorage.js";
import { parseJson } from "../../lib/browserStorage.js";
import { canonicalWorkspaceTabKey } from "./workspaceTabKey.js";

export type WorkspaceTab = {
  /** Stays the same while the tab lives, whatever it shows. */
  id: number;
  key: string;
  /** Where it stands, filters included. */
  location: TabLocation;
  /** The name that its page has given it. */
  label: string;
  pinned: boolean;
};
export type TabLocation = Pick<Location, "pathname" | "search" | "hash"> & { state?: unknown; key?: string };

const storageKey = "kelo.workspaceTabs";
const layoutsKey = "kelo.tabLayouts";

let lastId = 0;

export function createWorkspaceTab(location: TabLocation, { label = "", pinned = false } = {}): WorkspaceTab {
  lastId += 1;
  const key = canonicalWorkspaceTabKey(location.pathname, location.search);
  return { id: lastId, key, location, label: label.trim(), pinned };
}

/**
 * The tabs after the address has changed. A new piece of work opens beside the tab it was reached from; one that is open
 * already is shown again. A page that replaces its own address takes its tab along.
 */
export function followLocation(
  tabs: readonly WorkspaceTab[],
  location: TabLocation,
  from: { key: string; isReplaced: boolean },
): readonly WorkspaceTab[] {
  const key = canonicalWorkspaceTabKey(location.pathname, location.search);
  const known = tabs.find((tab) => tab.key === key);
  const source = tabs.findIndex((tab) => tab.key === from.key);
  const leaves = from.isReplaced && from.key !== key && !tabs[source]?.pinned ? tabs[source] : undefined;
  if (known) {
    return tabs.filter((tab) => tab !== leaves).map((tab) => (tab === known ? { ...tab, location } : tab));
  }
  if (leaves) return tabs.map((tab) => (tab === leaves ? { ...tab, key, location, label: "" } : tab));
  return tabs.toSpliced(source < 0 ? tabs.length : source + 1, 0, createWorkspaceTab(location));
}

/** The tab to show when the given one is closed: its neighbour, the later one first. */
export function neighbourOf(tabs: readonly WorkspaceTab[], key: string): WorkspaceTab | undefined {
  const index = tabs.findIndex((tab) => tab.key === key);
  return tabs[index + 1] ?? tabs[index - 1];
}

/** A stored list may come from an older version, or hold the same work twice. */
export function normalizeWorkspaceTabs(stored: unknown): readonly WorkspaceTab[] {
  const tabs = new Map<string, WorkspaceTab>();
  for (const item of Array.isArray(stored) ? stored : []) {
    if (!isRecord(item)) continue;
    const address = [item.to, item.key, item.path, "/"].find((value) => typeof value === "string" && value !== "");
    if (typeof address !== "string" || !address.startsWith("/")) continue;
    const { pathname, search, hash } = new URL(address, "http://client.invalid");
    const label = typeof item.label === "string" ? item.label : "";
    const tab = createWorkspaceTab({ pathname, search, hash }, { label, pinned: item.pinned === true });
    const earlier = tabs.get(tab.key);
    tabs.set(tab.key, earlier ? { ...tab, pinned: tab.pinned || earlier.pinned } : tab);
  }
  const home = tabs.get("/") ?? createWorkspaceTab({ pathname: "/", search: "", hash: "" });
  tabs.delete("/");
  return [{ ...home, pinned: true }, ...tabs.values()];
}

export function readStoredWorkspaceTabs(): readonly WorkspaceTab[] {
  return normalizeWorkspaceTabs(parseJson(readPersonal(windowKey())));
}

export function storeWorkspaceTabs(tabs: readonly WorkspaceTab[]): void {
  writePersonal(windowKey(), JSON.stringify(tabs.map(toStored)));
}

export type TabLayout = { name: string; tabs: unknown };

export function readTabLayouts(): readonly TabLayout[] {
  const stored = parseJson(readPersonal(layoutsKey));
  return Array.isArray(stored) ? stored.filter((layout) => isRecord(layout) && typeof layout.name === "string") : [];
}

/** A name that is taken already gets the new tabs. */
export function saveTabLayout(name: string, tabs: readonly WorkspaceTab[]): void {
  const others = readTabLayouts().filter((layout) => layout.name !== name);
  writePersonal(layoutsKey, JSON.stringify([...others, { name, tabs: tabs.map(toStored) }]));
}

export function addressOf({ pathname, search, hash }: TabLocation): string {
  return pathname + search + hash;
}

function toStored({ location, label, pinned }: WorkspaceTab) {
  return { to: addressOf(location), label, pinned };
}

/** A second window of the desktop application keeps tabs of its own. */
function windowKey(): string {
  return window.desktop?.windowRole === "secondary" ? `${storageKey}.secondary` : storageKey;
}
