// Windows lie on each other. What opened last gets the keys, and messages appear above it.
import { useSyncExternalStore } from "react";
import { changeListeners } from "../lib/changeListeners.js";

const openDialogs: HTMLDialogElement[] = [];
const changes = changeListeners();
const escapeHandlers: { priority: number; handle: () => void }[] = [];

/**
 * Opens the browser's own modal dialog: it keeps the focus inside, and the page behind out of reach. Answers how to close it,
 * which gives the focus back to where it was, or to the element that is named then.
 */
export function showDialog(dialog: HTMLDialogElement): (returnFocusTo?: HTMLElement | null) => void {
  const opener = document.activeElement;
  dialog.showModal();
  openDialogs.push(dialog);
  announce();
  return (returnFocusTo) => {
    dialog.close();
    openDialogs.splice(openDialogs.indexOf(dialog), 1);
    announce();
    const target = returnFocusTo ?? opener;
    if (target instanceof HTMLElement && target.isConnected) target.focus({ preventScroll: true });
  };
}

/** The element that everything above the page must live in: the browser keeps the rest of the page out of reach. */
export function useTopLayer(): HTMLElement {
  return useSyncExternalStore(changes.subscribe, () => openDialogs.at(-1) ?? document.body);
}

/** Has Escape close something that is no window, such as the navigation on a phone. */
export function registerEscapeHandler(priority: number, handle: () => void): () => void {
  const entry = { priority, handle };
  escapeHandlers.push(entry);
  return () => void escapeHandlers.splice(escapeHandlers.indexOf(entry), 1);
}

/** Closes the menu, panel or window on top, as Escape does. True when there was one. */
export function dismissTopmostLayer(): boolean {
  const floating = [...document.querySelectorAll('[data-floating-panel][data-state="open"]')].at(-1);
  if (floating) {
    const target = floating.contains(document.activeElement) ? document.activeElement : floating;
    target?.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true, cancelable: true }));
    return true;
  }
  const handler = escapeHandlers.reduce<(typeof escapeHandlers)[number] | null>(
    (best, entry) => (best && best.priority > entry.priority ? best : entry),
    null,
  );
  if (handler) {
    handler.handle();
    return true;
  }
  const dialog = openDialogs.at(-1);
  dialog?.dispatchEvent(new Event("cancel", { cancelable: true }));
  return dialog !== undefined;
}

function announce(): void {
  document.body.classList.toggle("has-open-modal", openDialogs.length > 0);
  changes.notify();
}
