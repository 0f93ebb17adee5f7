// Which record a page has open in a window. The next one opens at once, also while the last is still fading out.
import { useState } from "react";

type OpenedWindow<Content> = { key: number; content: Content };

let lastKey = 0;

/** Give the window the `key`: each opening is a window of its own. */
export function useOpenedWindow<Content>(atFirst: () => Content | null = () => null) {
  const [opened, setOpened] = useState<OpenedWindow<Content> | null>(() => {
    const content = atFirst();
    return content === null ? null : openedNow(content);
  });
  return { opened, open: (content: Content) => setOpened(openedNow(content)), close: () => setOpened(null) };
}

function openedNow<Content>(content: Content): OpenedWindow<Content> {
  lastKey += 1;
  return { key: lastKey, content };
}
