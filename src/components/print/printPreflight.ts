// Looks at a prepared page before it goes to a printer: nothing that must be read may be cut off.
import { translate } from "../../i18n/useTranslate.js";

const longestWaitMs = 4000;
const pollMs = 16;
const smallestPoints = 8;
const tolerancePixels = 2;

/** Waits for the drawing inside the element, and throws when it may not be printed. */
export async function preflightPrintCanvas(element: HTMLElement): Promise<void> {
  const canvas = element.matches("[data-print-canvas]")
    ? element
    : element.querySelector<HTMLElement>("[data-print-canvas]");
  // Plain content needs no check.
  if (!canvas) return;
  // The drawing may come a moment after its host.
  const start = Date.now();
  while (canvas.dataset.canvasPreflight === "pending" && Date.now() - start < longestWaitMs) {
    await new Promise((resolve) => setTimeout(resolve, pollMs));
  }
  if (canvas.dataset.canvasPreflight !== "ready") {
    const usual = translate("The print preview is still being prepared. Wait for it to finish before printing.");
    throw new Error(canvas.dataset.canvasError || usual);
  }
  if (canvas.getBoundingClientRect().width > 0) return refuseOverflow(canvas);

  // In a closed panel nothing has a size: a copy beside the screen has.
  const copy = canvas.cloneNode(true);
  if (!(copy instanceof HTMLElement)) return;
  copy.setAttribute("aria-hidden", "true");
  copy.style.cssText = "position:fixed;left:-20000px;top:0;visibility:hidden;width:max-content;height:auto";
  document.body.append(copy);
  try {
    await document.fonts.ready;
    const sizes = fitProtectedTexts(copy);
    const shown = [...canvas.querySelectorAll<HTMLElement>(protectedTexts)];
    for (const [index, size] of sizes.entries()) if (size && shown[index]) shown[index].style.fontSize = size;
    refuseOverflow(copy);
  } finally {
    copy.remove();
  }
}

const protectedTexts = "[data-print-role] [data-print-content]";

/** Makes protected texts smaller until they fit, down to what can still be read. Gives the size each one got. */
export function fitProtectedTexts(root: HTMLElement): string[] {
  return [...root.querySelectorAll<HTMLElement>(protectedTexts)].map((text) => {
    let points = Number.parseFloat(getComputedStyle(text).fontSize) * 0.75;
    while (points > smallestPoints && isOverflowing(text)) {
      points = Math.max(smallestPoints, points - 0.5);
      text.style.fontSize = `${points}pt`;
    }
    return text.style.fontSize;
  });
}

function refuseOverflow(canvas: HTMLElement): void {
  const boxes = [...canvas.querySelectorAll<HTMLElement>("[data-print-content], [data-print-flow]")];
  const tooSmall = boxes.find((box) => box.clientWidth > 0 && isOverflowing(box));
  if (!tooSmall) return;
  const name = tooSmall.closest<HTMLElement>("[data-print-element]")?.dataset.printElement ?? "document";
  throw new Error(
    translate("The {name} block exceeds its printable area. Enlarge it in Change print layout.", { name }),
  );
}

function isOverflowing({ scrollHeight, clientHeight, scrollWidth, clientWidth }: HTMLElement): boolean {
  return scrollHeight - clientHeight > tolerancePixels || scrollWidth - clientWidth > tolerancePixels;
}
