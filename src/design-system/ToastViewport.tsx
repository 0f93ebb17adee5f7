// The corner where messages appear, above pages and windows alike. It stands once in the client.
import { useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { useTranslate } from "../i18n/useTranslate.js";
import { ApiError } from "../lib/apiErrors.js";
import { showToast, type Toast, type ToastTone } from "../lib/toasts.js";
import { IconButton } from "./Button.js";
import { classNames } from "./classNames.js";
import { CloseIcon, DownloadIcon, ErrorIcon, type Icon, InfoIcon, SuccessIcon, WarningIcon } from "./icons.js";
import { useTopLayer } from "./modalStack.js";
import { MotionProgress } from "./motion/MotionProgress.js";

const looks: Record<ToastTone, [Icon, string]> = {
  info: [InfoIcon, "text-ink-2"],
  success: [SuccessIcon, "text-positive"],
  warning: [WarningIcon, "text-warning"],
  error: [ErrorIcon, "text-negative"],
  progress: [DownloadIcon, "text-ink-2"],
};
/**
 * Limits what is drawn, not what is kept. With five toasts the last three show; closing one brings
 * the second back, and its time starts from the beginning because its card is mounted anew.
 */
const mostAtOnce = 3;

export function ToastViewport() {
  const translate = useTranslate();
  // The messages are drawn into this element. When it changes, React mounts the cards again in the
  // new place, so their times start over.
  const host = useTopLayer();
  const [toasts, setToasts] = useState<readonly Toast[]>([]);
  useEffect(() => {
    const show = (event: Event) => {
      if (!(event instanceof CustomEvent)) return;
      const toast: Toast = event.detail;
      // The updater form matters: these listeners are added once, and a list read from this
      // closure would stay the empty first one.
      setToasts((shown) => withToast(shown, toast));
    };
    // A refused action that its page has no words for: no failure is silent. Who is signed out sees so anyway.
    const tell = (event: PromiseRejectionEvent) => {
      const failure: unknown = event.reason;
      // Rejections that are not an ApiError keep the browser's default handling.
      if (!(failure instanceof ApiError) || failure.status === 401) return;
      event.preventDefault();
      showToast({ message: failure.message, tone: "error" });
    };
    window.addEventListener("accounting:toast", show);
    window.addEventListener("unhandledrejection", tell);
    return () => {
      window.removeEventListener("accounting:toast", show);
      window.removeEventListener("unhandledrejection", tell);
    };
  }, []);
  // Runs on a change of host, not on each toast, so a success message that arrives while a window
  // is open still shows. Warnings are dropped here along with info and success.
  useEffect(() => {
    // Good news must not lie over the buttons of a window that opens. What matters stays, and all of it among the notices.
    if (host !== document.body) setToasts((shown) => shown.filter(({ tone }) => ["error", "progress"].includes(tone)));
  }, [host]);
  const close = (id: string) => setToasts((shown) => shown.filter((toast) => toast.id !== id));
  return createPortal(
    <section
      aria-label={translate("Messages")}
      aria-live="polite"
      className="pointer-events-none fixed end-4 bottom-15.5 z-70 flex w-80 max-w-[calc(100vw-2rem)] flex-col gap-2 print:hidden"
    >
      {toasts.slice(-mostAtOnce).map((toast) => (
        <ToastCard key={toast.id} toast={toast} onClose={() => close(toast.id)} />
      ))}
    </section>,
    host,
  );
}

function ToastCard({ toast, onClose }: { toast: Toast; onClose: () => void }) {
  const translate = useTranslate();
  const [ToneIcon, color] = looks[toast.tone];
  // Leaving the card with the pointer starts the full time again, not what was left of it.
  const { timer, hold } = useTimeout(toast, onClose);
  return (
    <div
      role={toast.tone === "error" ? "alert" : undefined}
      onPointerEnter={hold}
      onPointerLeave={timer}
      className="pointer-events-auto flex animate-window-in gap-2.5 rounded-float bg-raised p-3 text-body text-ink shadow-float"
    >
      <ToneIcon className={classNames("mt-0.5", color)} />
      <div className="min-w-0 flex-1">
        <p className="font-semibold">
          {toast.title}
          {toast.repeatCount > 1 && <span className="ms-1.5 font-normal text-ink-3">×{toast.repeatCount}</span>}
        </p>
        {toast.message && <p className="text-ink-2 break-words">{toast.message}</p>}
        {toast.tone === "progress" && toast.progress !== null && (
          <MotionProgress percent={toast.progress} label={toast.title} className="mt-1.5 rounded-full" />
        )}
      </div>
      {toast.action && (
        <button
          type="button"
          className="h-5 shrink-0 rounded-control font-medium text-accent-text hover:underline"
          onClick={() => {
            toast.action?.onClick();
            onClose();
          }}
        >
          {toast.action.label}
        </button>
      )}
      {toast.sticky && toast.tone !== "progress" && (
        <IconButton
          icon={CloseIcon}
          size="small"
          className="-my-1 -me-1"
          label={translate("Close")}
          onClick={onClose}
        />
      )}
    </div>
  );
}

/** The time runs only while the message can be read: not under the pointer, not in a hidden tab. */
function useTimeout({ id, sticky, timeoutMs, message, repeatCount }: Toast, onEnd: () => void) {
  // onClose is a new function on each render. Read through this ref it stays current without being
  // a dependency, which would restart the time on every render.
  const end = useRef(onEnd);
  end.current = onEnd;
  const running = useRef<ReturnType<typeof setTimeout>>(undefined);
  const hold = () => clearTimeout(running.current);
  const timer = () => {
    // Clearing first keeps one timeout per card at most, however often timer is called.
    hold();
    // Hiding the tab also calls timer, which then only clears; showing it again starts the full
    // timeoutMs.
    if (!sticky && !document.hidden) running.current = setTimeout(() => end.current(), timeoutMs);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: a changed message starts its time anew
  useEffect(() => {
    // A repeat raises repeatCount and so restarts the time, though the words are the same. A
    // change of progress alone does not.
    timer();
    document.addEventListener("visibilitychange", timer);
    return () => {
      hold();
      document.removeEventListener("visibilitychange", timer);
    };
  }, [id, sticky, timeoutMs, message, repeatCount]);
  return { timer, hold };
}

/** The same id replaces its toast; the same words only count up. */
function withToast(shown: readonly Toast[], toast: Toast): readonly Toast[] {
  const isSame = (other: Toast) =>
    other.tone === toast.tone && other.title === toast.title && other.message === toast.message;
  // The id is checked before the words, and the toast is replaced where it stands, so the order
  // holds.
  if (shown.some(({ id }) => id === toast.id)) return shown.map((other) => (other.id === toast.id ? toast : other));
  // Progress toasts are matched by id only: two with the same words stay two.
  const repeated = toast.tone === "progress" ? undefined : shown.find(isSame);
  if (!repeated) return [...shown, toast];
  // Takes the newer toast's action and time but keeps the older id, which is the card's key, so
  // the card stays mounted. A count of 1 becomes 2 and shows as ×2.
  const counted = { ...toast, id: repeated.id, repeatCount: repeated.repeatCount + 1 };
  return shown.map((other) => (other === repeated ? counted : other));
}
