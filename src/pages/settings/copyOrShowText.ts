// Hands a text over that is shown only once: into the clipboard, or else in a window to be copied by hand.
import { promptText } from "../../design-system/dialogs.js";
import { translate } from "../../i18n/useTranslate.js";
import { showToast } from "../../lib/toasts.js";

export async function copyOrShowText(value: string, label: string): Promise<void> {
  const text = value.trim();
  if (!text) return;
  try {
    await navigator.clipboard.writeText(text);
    showToast({ title: translate("{label} copied", { label }), tone: "success" });
  } catch {
    // Browsers refuse it on addresses without a certificate.
    await promptText({
      title: translate("Copy this {label}", { label: label.toLowerCase() }),
      description: translate("Copying to the clipboard was blocked, so select the text below and copy it manually."),
      defaultValue: text.replaceAll("\n", " "),
      readOnly: true,
      confirmLabel: translate("Done"),
      cancelLabel: translate("Close"),
    });
  }
}
