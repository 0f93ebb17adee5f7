// Draws a document in its layout into any element, outside of the page's own views.
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import type { PrintCanvas as Canvas } from "../../../lib/printTemplatePolicy/printCanvas.js";
import { PrintCanvas } from "./PrintCanvas.js";
import type { PrintDocument } from "./printDocument.js";

/** Gives the function that removes it. Printing waits until the drawing says that it is ready. */
export function renderPrintCanvas(host: HTMLElement, canvas: Canvas, printed: PrintDocument): () => void {
  const root = createRoot(host);
  // At once, so that whoever looks next finds a drawing to wait for.
  flushSync(() => root.render(<PrintCanvas canvas={canvas} document={printed} />));
  return () => root.unmount();
}
