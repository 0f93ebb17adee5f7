// A small tool in a window of its own, to stay beside the work: calculator, scratchpad or exchange rates.
import { IconButton } from "../../design-system/Button.js";
import { CloseIcon } from "../../design-system/icons.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { useDocumentTitle } from "../../lib/useDocumentTitle.js";
import { Calculator } from "./Calculator.js";
import { CurrencyConverter } from "./CurrencyConverter.js";
import { miniTools } from "./miniTools.js";
import { Scratchpad } from "./Scratchpad.js";

/**
 * Puts one tool under a header with its icon, title and close button. The name of the tool chooses
 * twice, once in miniTools for the header and once in the main part for the component, so a new
 * tool needs both. Closing goes through the desktop application where it offers that, else through
 * the browser's own window.close.
 */
export function MiniWindow({ tool }: { tool: string }) {
  const translate = useTranslate();
  // An unknown name gets the calculator's title and icon, and the main part falls back to the
  // calculator too, so the two agree.
  const shown = miniTools[tool] ?? miniTools.calculator;
  const title = translate(shown?.title ?? "");
  const ToolIcon = shown?.icon;
  useDocumentTitle(title);
  return (
    <div className="flex h-window flex-col bg-page text-ink">
      <header
        data-window-drag=""
        className="flex h-9 shrink-0 items-center gap-2 border-b border-line-2 bg-frame ps-3 pe-1"
      >
        {ToolIcon && <ToolIcon className="text-ink-2" />}
        <h1 className="font-semibold">{title}</h1>
        <IconButton
          icon={CloseIcon}
          size="small"
          label={translate("Close window")}
          className="ms-auto"
          onClick={() => (window.desktop?.close ?? window.close)()}
        />
      </header>
      <main className="flex min-h-0 flex-1 flex-col overflow-y-auto">
        {tool === "scratchpad" ? <Scratchpad /> : tool === "fx-rates" ? <CurrencyConverter /> : <Calculator />}
      </main>
    </div>
  );
}
