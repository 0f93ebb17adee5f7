// Whether the server can be reached, as the last requests and the browser tell.
import { useSyncExternalStore } from "react";
import { changeListeners } from "./changeListeners.js";

export type Connectivity = "online" | "offline" | "unreachable";

const changes = changeListeners();
let isServerReachable = true;

/** Told by the request function after every attempt. */
export function noteServerReachable(reachable: boolean): void {
  if (isServerReachable === reachable) return;
  isServerReachable = reachable;
  changes.notify();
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
  const stop = changes.subscribe(listener);
  window.addEventListener("online", listener);
  window.addEventListener("offline", listener);
  return () => {
    stop();
    window.removeEventListener("online", listener);
    window.removeEventListener("offline", listener);
  };
}
