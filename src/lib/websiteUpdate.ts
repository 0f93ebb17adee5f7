// Tells an open browser tab that a newer build of the client is there. The desktop application updates by itself.
import { useSyncExternalStore } from "react";
import { messageOf } from "./apiErrors.js";
import { clientBuildId, clientVersion } from "./buildInfo.js";
import { changeListeners } from "./changeListeners.js";
import { isDesktopRuntime } from "./desktopBridge.js";

/**
 * Compares the build named in version.json with the build that is running and shares the result
 * with every component that uses the hook. Timer, network and visibility events all go through
 * checkWebsiteUpdate, which joins a check that is still running. readManifest moves the state from
 * "checking" to its result, and change is the one place that replaces the state and tells the
 * subscribers. On the desktop or without a window nothing is fetched.
 */
export type WebsiteUpdateState = {
  status: "idle" | "unsupported" | "checking" | "available" | "not-available" | "error";
  supported: boolean;
  reason: "" | "desktop" | "server";
  error: string;
  availableVersion: string;
  availableBuildId: string;
  releaseDate: string;
  lastCheckedAt: string;
};

const checkEveryMs = 30 * 60_000;
/**
 * Coming back to the tab checks again only when the last check is older than this, so switching
 * tabs often does not send a request each time.
 */
const staleAfterMs = 5 * 60_000;
const nothingNew = { availableVersion: "", availableBuildId: "", releaseDate: "" };

const changes = changeListeners();
let state: WebsiteUpdateState = {
  ...nothingNew,
  status: "idle",
  supported: true,
  reason: "",
  error: "",
  lastCheckedAt: "",
};
let running: Promise<WebsiteUpdateState> | null = null;
let isStarted = false;

export function useWebsiteUpdate(): WebsiteUpdateState {
  return useSyncExternalStore(changes.subscribe, () => state);
}

export async function checkWebsiteUpdate(): Promise<WebsiteUpdateState> {
  const reason = typeof window === "undefined" ? "server" : isDesktopRuntime() ? "desktop" : "";
  if (reason) return change({ status: "unsupported", supported: false, reason });
  // Callers that come while a check runs get the same promise. It is cleared on success and
  // failure alike, so the next call starts afresh.
  running ??= readManifest().finally(() => {
    running = null;
  });
  return running;
}

/** Checks now and from time to time. False when it runs already or has no meaning here. */
export function startWebsiteUpdateChecks(): boolean {
  if (typeof window === "undefined" || isDesktopRuntime() || isStarted) return false;
  isStarted = true;
  const check = () => void checkWebsiteUpdate();
  check();
  setInterval(check, checkEveryMs);
  window.addEventListener("online", check);
  document.addEventListener("visibilitychange", () => {
    // Before the first check the time is empty and parses to NaN, which becomes 0 and so counts as
    // long ago.
    const checkedAt = Date.parse(state.lastCheckedAt) || 0;
    if (!document.hidden && Date.now() - checkedAt > staleAfterMs) check();
  });
  return true;
}

async function readManifest(): Promise<WebsiteUpdateState> {
  const lastCheckedAt = new Date().toISOString();
  change({ status: "checking", supported: true, reason: "", error: "" });
  try {
    const answer = await fetch(`${import.meta.env.BASE_URL}version.json`, {
      cache: "no-store",
      credentials: "same-origin",
      headers: { Accept: "application/json", "Cache-Control": "no-cache" },
    });
    if (!answer.ok) throw new Error(`Update check failed (${answer.status})`);
    const manifest: { buildId?: string; version?: string; builtAt?: string } = await answer.json();
    const buildId = manifest.buildId?.trim();
    if (!buildId) throw new Error("The website update manifest is invalid.");
    // Spreading nothingNew wipes a version that an earlier check had found.
    if (buildId === clientBuildId) return change({ status: "not-available", ...nothingNew, error: "", lastCheckedAt });
    return change({
      status: "available",
      availableVersion: manifest.version ?? clientVersion,
      availableBuildId: buildId,
      releaseDate: manifest.builtAt ?? "",
      error: "",
      lastCheckedAt,
    });
  } catch (error) {
    // The patch leaves the available version alone, so a failed check does not forget an update
    // found before.
    return change({ status: "error", error: messageOf(error, "The website update check failed."), lastCheckedAt });
  }
}

function change(patch: Partial<WebsiteUpdateState>): WebsiteUpdateState {
  // A new object each time, because useSyncExternalStore compares snapshots by identity and would
  // miss a change made in place.
  state = { ...state, ...patch };
  changes.notify();
  return state;
}
