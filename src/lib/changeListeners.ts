// For values outside of React that components follow: whoever listens is told that something changed, and looks for itself.

export function changeListeners() {
  const listeners = new Set<() => void>();
  return {
    /** As `useSyncExternalStore` takes it. */
    subscribe: (listener: () => void): (() => void) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    notify: (): void => {
      for (const listener of listeners) listener();
    },
  };
}
