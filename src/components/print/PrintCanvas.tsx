// Draws a document in its layout, page by page: first in full and unseen, to measure it, and then as it is printed.
import { type CSSProperties, useLayoutEffect, useRef, useState } from "react";
import {
  type PrintCanvas as Canvas,
  canvasPaintOrder,
  type PrintElement,
} from "../../../lib/printTemplatePolicy/printCanvas.js";
import { paperDimensions } from "../../../lib/printTemplatePolicy/printDocuments.js";
import { readPrintField, resolvePrintText } from "../../../lib/printTemplatePolicy/printText.js";
import { documentLanguagePack } from "../../i18n/documentLanguage.js";
import { textsToTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { PrintSectionTable } from "./PrintSectionTable.js";
import { type PageEntry, paginatePrintSections, type SectionMeasure } from "./paginatePrintSections.js";
import type { PrintDocument } from "./printDocument.js";
import { fitProtectedTexts } from "./printPreflight.js";

/** The words that the built-in layouts carry. A layout names them in English. */
textsToTranslate({
  billTo: "Bill to",
  vendor: "Vendor",
  paidTo: "Paid to",
  receivedFrom: "Received from",
  party: "Party",
  thanks: "Thank you for your business",
  preparedBy: "Prepared by",
  authorizedBy: "Authorized by",
});

type PrintCanvasProps = { canvas: Canvas; document: PrintDocument };
/**
 * Null pages mean that the measuring copy is shown instead. Filled pages may still be pending,
 * because their texts have yet to be fitted; only then does state become ready. A failure carries
 * its message in error, and the root element exposes both as data attributes.
 */
type Preparation = { pages: PageEntry[][] | null; state: "pending" | "ready" | "failed"; error: string };

/**
 * Works in two passes. While pages is null, the hidden region renders every row at the table's
 * real place and width; the first effect measures it and divides the rows over pages. The drawn
 * pages then trigger the second effect, which fits the texts and reports ready.
 */
export function PrintCanvas({ canvas, document: printed }: PrintCanvasProps) {
  const root = useRef<HTMLDivElement>(null);
  const [{ pages, state, error }, setPreparation] = useState<Preparation>({ pages: null, state: "pending", error: "" });
  const { dir, language, label } = documentLanguagePack(printed.language);
  const size = paperDimensions(canvas.paper);
  // The first table of the layout sets the width and height by which rows are divided.
  const region = canvas.elements.find(({ type }) => type === "table");

  useLayoutEffect(() => {
    // Turned off by the cleanup, so a run still waiting for fonts when the document changes, or
    // when the component goes away, does not overwrite newer state.
    let isCurrent = true;
    // Going back to null pages brings the measuring region back, which measureSections has to find
    // in the page.
    setPreparation({ pages: null, state: "pending", error: "" });
    const prepare = async () => {
      // Letters have their true widths only once their fonts are there.
      await window.document.fonts.ready;
      if (!isCurrent || !root.current) return;
      try {
        const { measures, height } = measureSections(root.current);
        // A layout without a table gets one page with no entries, not an empty list, so its other
        // elements are still drawn once.
        const pages = region ? paginatePrintSections(printed.sections, measures, height) : [[]];
        // Still pending: the pages exist but their texts have not been fitted.
        setPreparation({ pages, state: "pending", error: "" });
      } catch (failure) {
        setPreparation({ pages: null, state: "failed", error: messageOf(failure) });
      }
    };
    void prepare();
    return () => {
      isCurrent = false;
    };
  }, [printed, region]);
  useLayoutEffect(() => {
    if (!pages || !root.current) return;
    // Needs the drawn pages, so it waits for the render that follows setPreparation.
    fitProtectedTexts(root.current);
    // Copies the state but keeps the same pages array, so this effect, which depends on pages,
    // does not start itself again.
    setPreparation((current) => ({ ...current, state: "ready" }));
  }, [pages]);

  return (
    <div
      ref={root}
      lang={language}
      dir={dir}
      data-print-canvas=""
      data-canvas-preflight={state}
      data-canvas-error={error || undefined}
      data-paper-size={canvas.paper.size}
      data-paper-orientation={canvas.paper.orientation}
    >
      {pages === null && region && (
        <div aria-hidden="true" data-measure-region="" style={{ ...canvasElementStyle(region), visibility: "hidden" }}>
          {printed.sections.map((section, place) => (
            <PrintSectionTable
              key={section.id}
              section={section}
              rows={[...section.rows.keys()]}
              measuring={place}
              label={label}
            />
          ))}
        </div>
      )}
      {pages?.map((entries, index) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: pages are known by their place
          key={index}
          className="print-canvas-page"
          style={{ width: `${size.width}mm`, height: `${size.height}mm` }}
        >
          {canvasPaintOrder(canvas.elements)
            .filter(({ placement }) => isOnPage(placement, index, pages.length))
            .map((element) => (
              <CanvasElement
                key={element.id}
                element={element}
                entries={entries}
                printed={printed}
                context={{ ...printed.context, meta: { page: index + 1, pages: pages.length } }}
                label={label}
              />
            ))}
        </div>
      ))}
    </div>
  );
}

const fontStacks: Record<PrintElement["style"]["font"], string> = {
  sans: "var(--font-sans)",
  serif: 'Georgia, "Noto Naskh Arabic", "Noto Serif", "Times New Roman", serif',
  mono: 'ui-monospace, "Cascadia Mono", "DejaVu Sans Mono", monospace',
};

export function canvasElementStyle({ type, shape, x, y, w, h, style }: PrintElement): CSSProperties {
  // Tables take no border from here, and a line draws its own as the top border of an inner div in
  // CanvasElement. A border here as well would turn the line into a box.
  const hasBorder = type !== "table" && !(type === "shape" && shape === "line") && style.borderWidth > 0;
  return {
    position: "absolute",
    left: `${x}mm`,
    top: `${y}mm`,
    width: `${w}mm`,
    height: `${h}mm`,
    fontSize: `${style.fontSize}pt`,
    fontFamily: fontStacks[style.font],
    fontWeight: style.fontWeight,
    color: style.color,
    textAlign: style.align,
    background: type === "table" ? "transparent" : style.fill,
    border: hasBorder ? `${style.borderWidth}mm solid ${style.borderColor}` : "none",
  };
}

type CanvasElementProps = {
  element: PrintElement;
  entries: readonly PageEntry[];
  printed: PrintDocument;
  context: unknown;
  label: (text: string) => string;
};

/**
 * Draws one element of the layout for one page. A system text is translated only while text still
 * equals systemText; once someone has reworded it, it goes through resolvePrintText like other
 * text. The context carries the number of the page, so the same element can read differently on
 * each.
 */
function CanvasElement({ element, entries, printed, context, label }: CanvasElementProps) {
  const { type, style, role } = element;
  const isImage = type === "logo" || type === "image";
  const source = type === "logo" ? printed.logoUrl : element.src;
  // A logo comes from the document and an image from the layout. Without a source the whole
  // element is left out, its border and fill included.
  if (isImage && !source) return null;
  return (
    <div
      data-print-element={element.id}
      data-print-role={role || undefined}
      style={canvasElementStyle(element)}
      className="print-canvas-element"
    >
      {type === "shape" && element.shape === "line" && (
        <div style={{ borderTop: `${style.borderWidth}mm solid ${style.borderColor}` }} />
      )}
      {isImage && <img src={source} alt="" />}
      {(type === "text" || type === "variable") && (
        <div data-print-content="" dir="auto">
          {type === "variable"
            ? readPrintField(context, element.field)
            : element.systemText && element.text === element.systemText
              ? label(element.systemText)
              : resolvePrintText(element.text, printed.type, context)}
        </div>
      )}
      {type === "totals" && (
        <dl data-print-content="" className="print-canvas-totals">
          {printed.totals.map((total, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two totals may have the same name
            <div key={index} data-strong={total.strong || undefined}>
              <dt>{total.label}</dt>
              <dd>
                <bdi dir="ltr">{total.value}</bdi>
              </dd>
            </div>
          ))}
        </dl>
      )}
      {type === "table" && (
        <div data-print-flow="">
          {printed.sections.map((section, place) => {
            // An entry names a section and a row by their places. Entries (0, 3) and (1, 0) give
            // row 3 to the first section and row 0 to the second; a section without rows on this
            // page is skipped together with its headings.
            const rows = entries.filter((entry) => entry.section === place).map(({ row }) => row);
            return (
              rows.length > 0 && <PrintSectionTable key={section.id} section={section} rows={rows} label={label} />
            );
          })}
        </div>
      )}
    </div>
  );
}

/** A single page shows every element; else those of every page, of the first and of the last have their places. */
function isOnPage(placement: PrintElement["placement"], page: number, pageCount: number): boolean {
  if (placement === "every" || pageCount === 1) return true;
  // Pages count from 0: of three, "first" stands on 0, the last placement on 2, and page 1 shows
  // only what belongs on every page.
  return placement === "first" ? page === 0 : page === pageCount - 1;
}

/**
 * Reads heights from the hidden copy in CSS pixels. Region, headings and rows share that unit, so
 * they can be compared without converting the layout's millimetres. The measures follow the order
 * of printed.sections, because the copy is rendered in that order.
 */
function measureSections(root: HTMLElement): { measures: SectionMeasure[]; height: number } {
  const region = root.querySelector("[data-measure-region]");
  // A missing element counts as 0. That covers a layout without a table, whose measures are not
  // used.
  const heightOf = (element: Element | null | undefined) => element?.getBoundingClientRect().height ?? 0;
  const sections = [...(region?.querySelectorAll("[data-measure-section]") ?? [])];
  return {
    height: heightOf(region),
    measures: sections.map((section) => ({
      header: heightOf(section.querySelector("thead")),
      rows: [...section.querySelectorAll("[data-measure-row]")].map(heightOf),
    })),
  };
}
