// How large everything is. At rest it is only the figure; its two steps show when one reaches for it.
import { useTranslate } from "../../i18n/useTranslate.js";
import { interfaceZoom, zoomSteps } from "../../lib/appearance/applyAppearance.js";
import { saveWorkspaceTemplate, useWorkspaceTemplate } from "../../lib/appearance/workspaceTemplate.js";

/**
 * Shared by all three buttons. The figure adds a wider minimum and turns bold away from 100, so a
 * changed zoom is noticeable even while the steps are hidden.
 */
const buttonClasses =
  "flex h-7.5 min-w-5 items-center justify-center rounded-control text-ink-2 hover:text-ink disabled:text-ink-3";

export function ZoomControl() {
  const translate = useTranslate();
  const { template } = useWorkspaceTemplate();
  // A percentage, read from the template on each render. The control keeps no copy, so the figure
  // moves only when the template does.
  const zoom = interfaceZoom(template);
  // Takes the whole new percentage, not a difference: the steps add to or subtract from the
  // current zoom, and the reset passes 100. The result is discarded, so nothing here waits for the
  // saving.
  const change = (value: number) => void saveWorkspaceTemplate({ _uiZoom: value }, true);
  // Transparent rather than removed: the steps keep their room, so the figure does not jump, and
  // they can still be reached with the Tab key, which reveals them through focus-within. Both
  // variants depend on the group class of the fieldset.
  const stepClasses = `${buttonClasses} opacity-0 group-focus-within:opacity-100 group-hover:opacity-100`;
  return (
    <fieldset className="group flex items-center tabular-nums max-medium:hidden">
      <legend className="sr-only">{translate("Interface zoom")}</legend>
      <button
        type="button"
        aria-label={translate("Zoom out")}
        disabled={zoom <= zoomSteps.smallest}
        onClick={() => change(zoom - zoomSteps.step)}
        className={stepClasses}
      >
        −
      </button>
      <button
        type="button"
        title={translate("Reset zoom to 100%")}
        aria-label={translate("Interface zoom {zoom}%. Reset to 100%.", { zoom })}
        onClick={() => change(100)}
        className={`${buttonClasses} min-w-10 ${zoom === 100 ? "" : "font-semibold text-ink"}`}
      >
        {zoom}%
      </button>
      <button
        type="button"
        aria-label={translate("Zoom in")}
        disabled={zoom >= zoomSteps.largest}
        onClick={() => change(zoom + zoomSteps.step)}
        className={stepClasses}
      >
        +
      </button>
    </fieldset>
  );
}
