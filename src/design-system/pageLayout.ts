// What the parts of a page know of each other: how the page is laid out, its next step, and whether it has any records.
import { createContext, useContext, useEffect } from "react";
import type { HeaderAction } from "./headerActions.js";

/** "list" fills the height of the workspace and scrolls inside; the others flow with the page. */
export type PageVariant = "list" | "dashboard" | "report" | "settings";

export type PageHead = {
  title: string;
  /** The filled button. A table without records shows it once more, where the first row would be. */
  nextStep: HeaderAction | null;
};

export type PageParts = {
  /** The head's place for what a table offers for itself: printing, download. */
  toolsSlot: HTMLElement | null;
  setToolsSlot: (slot: HTMLElement | null) => void;
  head: PageHead | null;
  setHead: (head: PageHead | null) => void;
  isEmpty: boolean;
  setIsEmpty: (isEmpty: boolean) => void;
};

/** Null outside of any page shell. */
export const PageLayoutContext = createContext<PageVariant | null>(null);
export const PagePartsContext = createContext<PageParts | null>(null);

/** Tells the page that its list has no records at all, so that only one button is filled. */
export function useReportEmptyPage(isEmpty: boolean): void {
  const parts = useContext(PagePartsContext);
  const setIsEmpty = parts?.setIsEmpty;
  useEffect(() => {
    if (!isEmpty || !setIsEmpty) return;
    setIsEmpty(true);
    return () => setIsEmpty(false);
  }, [isEmpty, setIsEmpty]);
}
