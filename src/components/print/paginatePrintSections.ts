// Spreads the rows of a document over its pages by their measured heights. No row is cut, and each page names its columns anew.
import { translate } from "../../i18n/useTranslate.js";
import type { PrintSection } from "./printDocument.js";

/** The height of a section's head, and of each of its rows, in the unit of the region. */
export type SectionMeasure = { header: number; rows: readonly number[] };
export type PageEntry = { section: number; row: number };

export function paginatePrintSections(
  sections: readonly PrintSection[],
  measures: readonly SectionMeasure[],
  regionHeight: number,
): PageEntry[][] {
  if (!(regionHeight > 0)) throw new Error(translate("The printable line-items region has no usable height."));
  const pages: PageEntry[][] = [];
  let page: PageEntry[] = [];
  let used = 0;
  let openSection = -1;
  const turnPage = () => {
    if (page.length === 0) return;
    pages.push(page);
    page = [];
    used = 0;
    openSection = -1;
  };
  for (const [section, { rows, title, id, startNewPage }] of sections.entries()) {
    const { header = 0, rows: heights = [] } = measures[section] ?? {};
    if (startNewPage) turnPage();
    for (const row of rows.keys()) {
      const height = heights[row] ?? 0;
      if (!(height > 0) || height + header > regionHeight) {
        throw new Error(
          translate(
            "A row in {title} is taller than its printable area. Enlarge the line-items region or choose a larger sheet.",
            { title: title || id },
          ),
        );
      }
      if (used + (openSection === section ? 0 : header) + height > regionHeight) turnPage();
      used += (openSection === section ? 0 : header) + height;
      openSection = section;
      page.push({ section, row });
    }
  }
  turnPage();
  return pages.length > 0 ? pages : [[]];
}
