// Whether a key press is the combination that a binding names, "Ctrl+Shift+S". On Apple devices ⌘ counts as Ctrl.

type KeyPress = Pick<KeyboardEvent, "key" | "code" | "ctrlKey" | "metaKey" | "altKey" | "shiftKey">;

export function matchesShortcut(event: KeyPress, binding: string): boolean {
  const parts = binding
    .split("+")
    .map((part) => part.trim().toLowerCase())
    .filter(Boolean);
  const key = parts.pop();
  if (!key) return false;
  const holds = (...names: string[]) => names.some((name) => parts.includes(name));
  const wantsMeta = holds("meta", "cmd", "command");
  const wantsControl = holds("ctrl");
  if (event.altKey !== holds("alt") || event.shiftKey !== holds("shift")) return false;
  if (wantsMeta && !event.metaKey) return false;
  if (wantsControl && !event.ctrlKey && !event.metaKey) return false;
  if (!wantsMeta && !wantsControl && (event.ctrlKey || event.metaKey)) return false;
  const pressed = event.key.toLowerCase();
  const place = event.code.replace(/^(Key|Digit|Numpad)/, "").toLowerCase();
  return pressed === key || place === key || (key === "esc" && pressed === "escape");
}

const overlays =
  'dialog[open], [role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"], [role="combobox"][aria-expanded="true"]';

/** While something lies over the page, the keys belong to it. What is on its way out is inert, and wants none. */
export function isOverlayOpen(): boolean {
  return [...document.querySelectorAll(overlays)].some((overlay) => !overlay.closest("[inert]"));
}
