// Whether the server can be reached, as the last requests and the browser tell.
import { useSyncExternalStore } from "react";

export type Connectivity = "online" | "offline" | "unreachable";

const listeners = new Set<() => void>();
let isServerReachable = true;

/** Told by the request function after every attempt. */
export function noteServerReachable(reachable: boolean): void {
  if (isServerReachable === reachable) return;
  isServerReachable = reachable;
  for (const listener of listeners) listener();
}

export function useConnectivity(): Connectivity {
  return useSyncExternalStore(subscribe, readConnectivity);
}

/** A server on this machine or in the same network answers without the internet, so its answer counts first. */
function readConnectivity(): Connectivity {
  if (isServerReachable) return "online";
  return navigator.onLine ? "unreachable" : "offline";
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  window.addEventListener("online", listener);
  window.addEventListener("offline", listener);
  return () => {
    listeners.delete(listener);
    window.removeEventListener("online", listener);
    window.removeEventListener("offline", listener);
  };
}
