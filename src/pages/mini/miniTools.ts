// The small windows that stay beside the work: which there are, and how one is opened.
import { CalculatorIcon, CurrencyIcon, type Icon, JournalIcon } from "../../design-system/icons.js";
import { textToTranslate } from "../../i18n/useTranslate.js";

export const miniTools: Readonly<Record<string, { title: string; icon: Icon }>> = {
  calculator: { title: textToTranslate("Calculator"), icon: CalculatorIcon },
  scratchpad: { title: textToTranslate("Scratchpad"), icon: JournalIcon },
  "fx-rates": { title: textToTranslate("Exchange rates"), icon: CurrencyIcon },
};

/** The desktop keeps it in front of every other window. One that is open already comes forward. */
export function openMiniTool(tool: string): void {
  if (window.desktop?.openMiniWindow) void window.desktop.openMiniWindow(tool);
  else window.open(`/mini/${tool}`, `kelo-${tool}`, "popup,width=320,height=470")?.focus();
}
