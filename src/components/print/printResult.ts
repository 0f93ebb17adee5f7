// What came of a print, in one form whatever the desktop or the browser answered.
import { isRecord } from "../../../lib/isRecord.js";
import { translate } from "../../i18n/useTranslate.js";
import { showToast } from "../../lib/toasts.js";

/** With every field of the raw answer, such as `filePath`. */
export type PrintResult = Record<string, unknown> & {
  status: "success" | "cancelled" | "failure";
  success: boolean;
  cancelled: boolean;
  error: string | null;
};

export function normalizePrintResult(raw: unknown, fallbackMessage?: string): PrintResult {
  const answer = isRecord(raw) ? raw : {};
  if (answer.success === true) {
    return { ...answer, status: "success", success: true, cancelled: false, error: null };
  }
  const message =
    [answer.failureReason, answer.error].find((text) => typeof text === "string" && text !== "") ??
    fallbackMessage ??
    translate("The print action could not be completed.");
  const reason = String(message);
  if (answer.cancelled === true || /^(print job )?cancell?ed\b/i.test(reason)) {
    return { ...answer, status: "cancelled", success: false, cancelled: true, error: null };
  }
  return { ...answer, status: "failure", success: false, cancelled: false, error: reason };
}

/** Runs a print and tells the person when it failed. It never throws, and a cancelled print stays silent. */
export async function runPrintAction(
  action: () => unknown,
  { title, fallbackMessage }: { title: string; fallbackMessage?: string },
): Promise<PrintResult> {
  const result = await Promise.resolve()
    .then(action)
    .catch((error: unknown) => ({ success: false, error: error instanceof Error ? error.message : "" }))
    .then((answer) => normalizePrintResult(answer, fallbackMessage));
  if (result.status === "failure") showToast({ title, message: result.error ?? "", tone: "error" });
  return result;
}
