// Marks whether this window is the one in use, so that its frame can step back like those of other programs.

/** Keeps `data-window-state` on the document; the returned function stops it. */
export function trackWindowFocusState(): () => void {
  const root = document.documentElement;
  const mark = (isActive: boolean) => {
    root.dataset.windowState = isActive ? "active" : "inactive";
  };
  const read = () => mark(!document.hidden && document.hasFocus());
  const focus = () => mark(!document.hidden);
  const blur = () => mark(false);
  window.addEventListener("focus", focus);
  window.addEventListener("blur", blur);
  window.addEventListener("pageshow", read);
  document.addEventListener("visibilitychange", read);
  read();
  return () => {
    window.removeEventListener("focus", focus);
    window.removeEventListener("blur", blur);
    window.removeEventListener("pageshow", read);
    document.removeEventListener("visibilitychange", read);
    delete root.dataset.windowState;
  };
}
