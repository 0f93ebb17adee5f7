// The keys that work everywhere in the workspace.
import { useEffect, useRef } from "react";
import { isOverlayOpen, matchesShortcut } from "../../lib/matchesShortcut.js";

/** Binding → what it does. While something lies over the page, none of them works. */
export function useFrameShortcuts(shortcuts: Readonly<Record<string, () => unknown>>): void {
  const latest = useRef(shortcuts);
  latest.current = shortcuts;
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      if (event.defaultPrevented || event.isComposing) return;
      if (matchesShortcut(event, "Ctrl+S")) {
        event.preventDefault();
        saveActiveForm();
        return;
      }
      const binding = Object.keys(latest.current).find((keys) => matchesShortcut(event, keys));
      if (!binding || isOverlayOpen()) return;
      // A plain key belongs to the text that is being typed.
      if (!/ctrl|alt/i.test(binding) && isTyping(event.target)) return;
      event.preventDefault();
      latest.current[binding]?.();
    };
    window.addEventListener("keydown", press);
    return () => window.removeEventListener("keydown", press);
  }, []);
}

/** Presses the button that saves: of the window on top, or else of the page. */
export function saveActiveForm(): void {
  const top =
    [...document.querySelectorAll("dialog[open]:not([inert])")].at(-1) ?? document.querySelector("#main-content");
  top?.querySelector<HTMLElement>('[data-modal-submit="true"]')?.click();
}

function isTyping(target: EventTarget | null): boolean {
  return target instanceof HTMLElement && (target.isContentEditable || target.matches("input, textarea, select"));
}
