// How pages tell people what happened: a short message at the corner, also kept in the inbox of notices.
import { translate } from "../i18n/useTranslate.js";
import { noticeId, recordToastNotice } from "./notices.js";
import { playToneBeep } from "./toneBeep.js";

export type ToastTone = "info" | "success" | "warning" | "error" | "progress";
export type ToastAction = { label: string; onClick: () => unknown };

export type ToastOptions = {
  /** Give the id of an earlier toast to change that one. */
  id?: string;
  title?: string;
  message?: string;
  tone?: ToastTone;
  timeoutMs?: number;
  /** Stays until it is closed; errors do so by themselves. */
  sticky?: boolean;
  /** 0 to 100. */
  progress?: number | null;
  category?: string;
  dedupeKey?: string;
  priority?: number;
  action?: ToastAction;
};

export type Toast = Required<Omit<ToastOptions, "id" | "action">> & {
  id: string;
  repeatCount: number;
  action: ToastAction | null;
};

const priorities: Record<ToastTone, number> = { progress: 1, info: 1, success: 2, warning: 3, error: 4 };

export function showToast(options: ToastOptions): string | undefined;
export function showToast(message: string, tone?: ToastTone): string | undefined;
export function showToast(first: string | ToastOptions, tone?: ToastTone): string | undefined {
  if (typeof window === "undefined") return undefined;
  const toast = normaliseToast(first, tone);
  playToneBeep(toast.tone);
  if (toast.tone !== "progress") recordToastNotice(toast);
  window.dispatchEvent(new CustomEvent("accounting:toast", { detail: toast }));
  return toast.id;
}

export const toast = Object.assign(showToast, {
  /** Shows how far something is. Call it again with the returned id, and end it with `showToast` and the same id. */
  progress: (message: string, options: ToastOptions = {}) => showToast({ ...options, message, tone: "progress" }),
});

export function normaliseToast(first: string | ToastOptions, givenTone?: ToastTone): Toast {
  const given: ToastOptions = typeof first === "string" ? { message: first, tone: givenTone } : first;
  const tone = given.tone ?? "info";
  const message = given.message?.trim() ?? "";
  return {
    id: given.id ?? noticeId(),
    title: given.title?.trim() || defaultTitle(tone),
    message,
    tone,
    timeoutMs: given.timeoutMs ?? readingTimeMs(tone, message),
    sticky: given.sticky ?? (tone === "error" || tone === "progress"),
    progress: Number.isFinite(given.progress) ? Math.min(100, Math.max(0, Number(given.progress))) : null,
    category: given.category?.trim() ?? "",
    dedupeKey: given.dedupeKey?.trim() ?? "",
    priority: given.priority ?? priorities[tone],
    repeatCount: 1,
    action: given.action ?? null,
  };
}

function defaultTitle(tone: ToastTone): string {
  if (tone === "success") return translate("Done");
  if (tone === "warning") return translate("Check this");
  if (tone === "error") return translate("That did not work");
  if (tone === "progress") return translate("Working");
  return translate("Notice");
}

/** Long enough to be read at leisure, and a warning longer than good news. */
function readingTimeMs(tone: ToastTone, message: string): number {
  return Math.min(12_000, (tone === "warning" ? 6000 : 4000) + message.length * 40);
}
