// Brings a prepared page to paper: through the desktop where there is one, else through the browser's own dialog.
import "./print.css";
import { translate } from "../../i18n/useTranslate.js";
import type { PrintOptions } from "../../lib/desktopBridge.js";
import { preflightPrintCanvas } from "./printPreflight.js";
import { normalizePrintResult, type PrintResult, runPrintAction } from "./printResult.js";

/** How long the print dialog or the desktop may still read the page after the call has returned. */
const hostTailMs = 600;
let livingHosts = 0;

/** Puts the element on the page so that printing shows only it. Gives the function that ends this, and whatever goes with it. */
export function openPrintHost(content: HTMLElement): (cleanUp?: () => void) => void {
  const host = document.createElement("div");
  host.className = "document-print-host";
  host.append(content);
  document.body.append(host);
  // Two prints may overlap, and only the last one to end may give the page back.
  livingHosts += 1;
  document.documentElement.dataset.documentPrint = "active";
  return (cleanUp) => {
    setTimeout(() => {
      cleanUp?.();
      host.remove();
      livingHosts -= 1;
      if (livingHosts === 0) delete document.documentElement.dataset.documentPrint;
    }, hostTailMs);
  };
}

/** Prints what is on the page. It never throws. */
export async function printElement(options: PrintOptions = {}): Promise<PrintResult> {
  const { printPage, savePageAsPdf } = window.desktop ?? {};
  if (!printPage) return printInBrowser(options);
  const result = await callBridge(() => printPage(options), translate("The desktop print service did not respond."));
  // Without any printer the document is still worth having.
  const cannotPrint =
    result.status === "failure" && /printer|not (available|supported)|no .*destination/i.test(result.error ?? "");
  if (!cannotPrint || !savePageAsPdf) return result;
  return callBridge(() => savePageAsPdf(options), translate("The PDF fallback could not be saved."));
}

export async function previewElementAsPdf(options: PrintOptions = {}): Promise<PrintResult> {
  const { previewPageAsPdf, savePageAsPdf } = window.desktop ?? {};
  if (previewPageAsPdf) {
    return callBridge(() => previewPageAsPdf(options), translate("The PDF preview could not be opened."));
  }
  if (savePageAsPdf) return callBridge(() => savePageAsPdf(options), translate("The PDF preview could not be saved."));
  return printInBrowser(options);
}

/** A browser saves a PDF through its print dialog. */
export async function saveElementAsPdf(options: PrintOptions = {}): Promise<PrintResult> {
  const { savePageAsPdf } = window.desktop ?? {};
  if (!savePageAsPdf) return printInBrowser(options);
  return callBridge(() => savePageAsPdf(options), translate("The PDF preview could not be saved."));
}

/** Prints a copy of a prepared canvas, so that the preview may go on changing. */
export function printPreparedCanvas(element: HTMLElement | null, options: PrintOptions = {}): Promise<PrintResult> {
  return runPrintAction(
    async () => {
      if (!element) throw new Error(translate("No print preview is available."));
      await preflightPrintCanvas(element);
      const copy = element.cloneNode(true);
      if (!(copy instanceof HTMLElement)) return null;
      for (const overlay of copy.querySelectorAll("[data-canvas-editor-overlay]")) overlay.remove();
      const close = openPrintHost(copy);
      try {
        await document.fonts.ready;
        await preflightPrintCanvas(copy);
        return await printElement({ ...options, ...printHostOptions(copy) });
      } finally {
        close();
      }
    },
    {
      title: translate("Print layout needs attention"),
      fallbackMessage: translate("No document was printed. Correct the layout and preview it again."),
    },
  );
}

/** The paper for which a prepared canvas is made; nothing for plain content. */
export function printHostOptions(element: HTMLElement): PrintOptions {
  const canvas = element.matches("[data-print-canvas]")
    ? element
    : element.querySelector<HTMLElement>("[data-print-canvas]");
  const size = (["A4", "A5", "Letter"] as const).find((known) => known === canvas?.dataset.paperSize);
  return size ? { pageSize: size, landscape: canvas?.dataset.paperOrientation === "landscape" } : {};
}

async function callBridge(call: () => Promise<unknown>, message: string): Promise<PrintResult> {
  try {
    const answer = await call();
    return normalizePrintResult(answer ?? {}, message);
  } catch {
    return normalizePrintResult({}, message);
  }
}

/** The dialog does not tell whether anything was printed. */
function printInBrowser({ pageSize = "A4", landscape = false, filenameBase }: PrintOptions): PrintResult {
  const paper = document.createElement("style");
  const isCanvas = document.querySelector(".document-print-host [data-print-canvas]") !== null;
  const margin = isCanvas ? "0" : "14mm 12mm 16mm";
  paper.textContent = `@page { size: ${pageSize} ${landscape ? "landscape" : "portrait"}; margin: ${margin}; }`;
  document.head.append(paper);
  // Browsers propose the page's title as the name of the file.
  const { title } = document;
  if (filenameBase) document.title = filenameBase;
  try {
    window.print();
    return normalizePrintResult({ success: true });
  } catch {
    return normalizePrintResult({}, translate("The browser print dialog could not be opened."));
  } finally {
    document.title = title;
    setTimeout(() => paper.remove(), hostTailMs);
  }
}
