// The window that opens over a page: for documents, records, questions, sheets and drawers.
import {
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { useTranslate } from "../i18n/useTranslate.js";
import { IconButton } from "./Button.js";
import { ConfirmDialog } from "./ConfirmDialog.js";
import { classNames } from "./classNames.js";
import { useFormChanges } from "./formChanges.js";
import { CloseIcon, MaximiseIcon, RestoreIcon } from "./icons.js";
import { showDialog } from "./modalStack.js";
import { usePresence } from "./motion/usePresence.js";
import { PageLayoutContext, PagePartsContext } from "./pageLayout.js";
import { useWindowDrag } from "./useWindowDrag.js";

/**
 * Draws a dialog element into the document's body and keeps it there until its way out has been
 * shown. `Modal` decides whether the window is present, `ModalWindow` draws it, and `useShowModal`
 * opens the element and places the focus. Escape, a press beside the panel and the close button
 * all meet in `requestClose`, which does nothing while closing is disabled, asks when work may be
 * lost, or calls `onClose`. The window never closes itself: the owner must answer `onClose` by
 * turning `open` off.
 */
export type ModalProps = {
  open: boolean;
  title: ReactNode;
  /** Beside the title: the number of the document. */
  context?: ReactNode;
  description?: ReactNode;
  /** At the end of the head, before the window's own buttons. */
  titleActions?: ReactNode;
  /** sm asks a question, md holds a short form, lg a record, xl a document with lines. */
  size?: "sm" | "md" | "lg" | "xl";
  presentation?: "window" | "bottom-sheet" | "drawer-start" | "drawer-end";
  /**
   * "alertdialog" replaces the head with a plain title, so there is no close button, maximising,
   * dragging, `context`, `titleActions` or dot of unsaved work. The footer has to offer the
   * answers, though Escape and the backdrop still ask to close.
   */
  role?: "dialog" | "alertdialog";
  footer?: ReactNode;
  children?: ReactNode;
  /** The person has closed the window: the owner turns `open` off. */
  onClose: () => void;
  /** Called when the window is gone. */
  onAfterClose?: () => void;
  /**
   * While true, Escape, the backdrop and the close button do nothing. Buttons in the footer belong
   * to the caller, who must disable them as well.
   */
  submitting?: boolean;
  closeDisabled?: boolean;
  closeOnBackdrop?: boolean;
  /** "auto" asks before closing when something in it was changed. */
  confirmOnClose?: "auto" | false;
  closeConfirmMessage?: string;
  /** Ctrl and Enter press the button marked `data-modal-submit`. */
  submitShortcut?: boolean;
  /**
   * Searched in the whole dialog, not only its body. When nothing matches, the usual search for a
   * first field goes on.
   */
  initialFocusSelector?: string;
  returnFocusRef?: RefObject<HTMLElement | null>;
  /**
   * Off unless given, and without effect on sheets, drawers and questions.
   */
  maximizable?: boolean;
  draggable?: boolean;
  /** Shows the dot of unsaved work. */
  dirty?: boolean;
  panelClassName?: string;
  contentClassName?: string;
};

export function Modal(props: ModalProps) {
  const { present, value, state } = usePresence(props.open, props, { feature: "modal", token: "exit" });
  // Starts at the current value, so a modal that is first rendered closed does not report that it
  // has gone.
  const wasPresent = useRef(present);
  useEffect(() => {
    // The owner's present function: the one of the open window does not know yet how it was answered.
    if (wasPresent.current && !present) props.onAfterClose?.();
    // Must follow the comparison. The effect runs after each render, and only a step from present
    // to absent calls `onAfterClose`, once. Removing the whole `Modal` while it is open does not
    // call it.
    wasPresent.current = present;
  });
  return present ? <ModalWindow {...value} open={props.open} state={state} /> : null;
}

/**
 * For windows and bottom sheets; drawers have a fixed `max-w-90` and ignore `size`. Only xl also
 * sets a height, so a document does not change the window's height as lines come and go.
 */
const widths = { sm: "max-w-90", md: "max-w-140", lg: "max-w-190", xl: "max-w-274 h-200" };
const presentations = {
  window: "items-center justify-center p-4 max-narrow:p-0",
  "bottom-sheet": "items-end justify-center",
  "drawer-start": "justify-start",
  "drawer-end": "justify-end",
};

function ModalWindow({ state, ...props }: ModalProps & { state: "open" | "closed" }) {
  const translate = useTranslate();
  const { size = "md", presentation = "window", role = "dialog", submitting = false, submitShortcut = true } = props;
  const dialog = useRef<HTMLDialogElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  const titleId = useId();
  const descriptionId = useId();
  // Lives in `ModalWindow`, which is unmounted once the window is gone, so each opening starts at
  // normal size.
  const [isMaximized, setIsMaximized] = useState(false);
  const [isAsking, setIsAsking] = useState(false);
  const changes = useFormChanges();
  const isWindow = presentation === "window";
  const isQuestion = role === "alertdialog";
  // Dragging is on by default: only an explicit false turns it off. A maximised window has nowhere
  // to go, and sheets and drawers belong to their edge.
  const drag = useWindowDrag(panel, isWindow && !isMaximized && props.draggable !== false);
  const isCloseDisabled = props.closeDisabled || submitting;
  useShowModal(dialog, panel, state === "open", props);
  // A function and not a value, because it looks at the document at the moment of the question.
  // Besides the changes that `useFormChanges` tracks, content can report its own with
  // `data-modal-changed="true"`. Without `confirmOnClose="auto"` neither counts.
  const mayLoseWork = () =>
    props.confirmOnClose === "auto" &&
    (changes.hasChanges() || dialog.current?.querySelector('[data-modal-changed="true"]') != null);
  useReloadGuard(mayLoseWork);

  // Footer buttons that call the owner's `onClose` directly do not come through here and so skip
  // the question.
  const requestClose = () => {
    if (isCloseDisabled) return;
    if (mayLoseWork()) setIsAsking(true);
    else props.onClose();
  };
  // Clicks the marked button instead of submitting a form, so it also works where there is no
  // form, and a disabled button ignores it. A key that the content has already handled, seen by
  // `defaultPrevented`, is left alone. The meta key is there for Mac keyboards.
  const pressSubmit = (event: KeyboardEvent) => {
    if (!submitShortcut || event.key !== "Enter" || !(event.ctrlKey || event.metaKey) || event.defaultPrevented) return;
    event.preventDefault();
    dialog.current?.querySelector<HTMLElement>('[data-modal-submit="true"]')?.click();
  };

  return createPortal(
    <dialog
      ref={dialog}
      role={role}
      aria-modal="true"
      aria-labelledby={titleId}
      aria-describedby={props.description ? descriptionId : undefined}
      data-state={state}
      inert={state === "closed"}
      onFocusCapture={changes.onFocusCapture}
      onCancel={(event) => {
        // A cancel event can also come from inside, as when a file chooser is dismissed; that is
        // no wish to close the window.
        if (event.target !== event.currentTarget) return;
        // The browser would otherwise close the element by itself, while the owner still holds
        // `open` as true and no question has been asked.
        event.preventDefault();
        requestClose();
      }}
      // What happens in here is no business of the page that opened it, though React would pass it on.
      onKeyDown={(event) => {
        pressSubmit(event);
        // Also keeps Ctrl and Enter in a window rendered inside this one from pressing the submit
        // buttons of both.
        event.stopPropagation();
      }}
      onSubmit={(event) => event.stopPropagation()}
      onPointerDown={(event) => {
        // The dialog element fills the screen and is itself the backdrop, so a press that hits it
        // directly is outside the panel. Since the start of the press counts, selecting text and
        // letting go outside the panel does not close the window.
        const isOutside = event.target === event.currentTarget;
        if (isOutside && event.button === 0 && props.closeOnBackdrop !== false) requestClose();
      }}
      className={classNames(
        "fixed inset-0 m-0 flex size-full max-h-none max-w-none overflow-hidden bg-scrim text-body text-ink",
        "animate-fade-in overscroll-contain backdrop:bg-transparent data-[state=closed]:animate-fade-out",
        presentations[presentation],
      )}
    >
      <div
        ref={panel}
        tabIndex={-1}
        data-ui-region={isWindow ? "modal" : "drawer"}
        data-state={state}
        className={classNames(
          "flex w-full flex-col overflow-hidden bg-raised shadow-window outline-none",
          "animate-window-in data-[state=closed]:animate-window-out",
          isWindow && (isMaximized ? "size-full max-w-none" : `max-h-full rounded-window ${widths[size]}`),
          isWindow && !isQuestion && "max-narrow:size-full max-narrow:max-w-none max-narrow:rounded-none",
          isQuestion && "max-narrow:m-4",
          presentation === "bottom-sheet" && `max-h-[85%] rounded-t-window ${widths[size]}`,
          presentation.startsWith("drawer") && "h-full max-w-90",
          props.panelClassName,
        )}
      >
        {isQuestion ? (
          <div className="px-4 pt-3.5">
            <h2 id={titleId} className="font-semibold">
              {props.title}
            </h2>
            {props.description && (
              <p id={descriptionId} className="mt-0.5 text-ink-2">
                {props.description}
              </p>
            )}
          </div>
        ) : (
          <header
            onPointerDown={drag.onPointerDown}
            className="flex h-11.5 shrink-0 items-center gap-2.5 border-b border-line-2 ps-5 pe-3"
          >
            {props.dirty && <UnsavedDot />}
            <h2 id={titleId} className="truncate text-heading">
              {props.title}
            </h2>
            {props.context && <span className="truncate text-ink-3">{props.context}</span>}
            <span className="ms-auto flex items-center gap-1">
              {props.titleActions}
              {isWindow && props.maximizable && (
                <IconButton
                  icon={isMaximized ? RestoreIcon : MaximiseIcon}
                  label={isMaximized ? translate("Restore dialog size") : translate("Maximize dialog")}
                  aria-pressed={isMaximized}
                  disabled={isCloseDisabled}
                  className="max-narrow:hidden"
                  onClick={() => {
                    drag.reset();
                    setIsMaximized(!isMaximized);
                  }}
                />
              )}
              <IconButton
                icon={CloseIcon}
                label={translate("Close dialog")}
                aria-keyshortcuts="Escape"
                disabled={isCloseDisabled}
                onClick={requestClose}
              />
            </span>
          </header>
        )}
        <div
          data-ui-modal-region="body"
          className={classNames(
            "min-h-0 flex-auto overflow-y-auto overscroll-contain",
            isQuestion ? "px-4" : "px-5 py-4",
            props.contentClassName,
          )}
        >
          {!isQuestion && props.description && (
            <p id={descriptionId} className="mb-3 max-w-160 text-ink-2">
              {props.description}
            </p>
          )}
          {/* A table in a window is no list page, though the page behind it may be one. */}
          <PageLayoutContext value={null}>
            <PagePartsContext value={null}>{props.children}</PagePartsContext>
          </PageLayoutContext>
        </div>
        {props.footer && (
          <footer
            className={classNames(
              "flex shrink-0 flex-wrap items-center justify-end gap-2",
              isQuestion ? "p-4" : "min-h-13.5 border-t border-line-2 px-5 py-2.5",
            )}
          >
            {props.footer}
          </footer>
        )}
      </div>
      <ConfirmDialog
        open={isAsking}
        title={translate("Discard your changes?")}
        description={props.closeConfirmMessage ?? translate("What you changed here has not been saved.")}
        confirmLabel={translate("Discard changes")}
        cancelLabel={translate("Keep editing")}
        variant="danger"
        onCancel={() => setIsAsking(false)}
        onConfirm={() => {
          // Calls the owner's `onClose` and not `requestClose`, which would find the same changes
          // and ask again.
          setIsAsking(false);
          props.onClose();
        }}
      />
    </dialog>,
    document.body,
  );
}

/** The mark of work that is not saved yet, the same on windows and tabs. */
export function UnsavedDot() {
  // The dot has no text, so its role and label give it a name for screen readers.
  const translate = useTranslate();
  return <span role="img" aria-label={translate("Not saved")} className="size-1.5 shrink-0 rounded-full bg-chart-3" />;
}

/** Reloading or closing the page asks first, as closing the window does. */
function useReloadGuard(mayLoseWork: () => boolean): void {
  const latest = useRef(mayLoseWork);
  // Renewed at each render, because the listener below is added only once and would otherwise keep
  // asking the function of the first render.
  latest.current = mayLoseWork;
  useEffect(() => {
    // Preventing this event makes the browser show its own question; the wording cannot be set
    // here.
    const ask = (event: BeforeUnloadEvent) => latest.current() && event.preventDefault();
    window.addEventListener("beforeunload", ask);
    return () => window.removeEventListener("beforeunload", ask);
  }, []);
}

/** Opens the window with the focus on what is filled in first. */
function useShowModal(
  dialog: RefObject<HTMLDialogElement | null>,
  panel: RefObject<HTMLElement | null>,
  isOpen: boolean,
  { initialFocusSelector, returnFocusRef }: ModalProps,
): void {
  const latest = useRef({ initialFocusSelector, returnFocusRef });
  // Read through a ref so that a new selector or return target does not run the effect again,
  // which would close and reopen the window and move the focus while someone is typing.
  latest.current = { initialFocusSelector, returnFocusRef };
  // A layout effect, so the dialog is open and has its focus before the browser paints. When
  // `isOpen` turns false, the cleanup of the open run comes first and the branch below then shows
  // the element again, no longer modal, for its way out.
  useLayoutEffect(() => {
    const element = dialog.current;
    if (!element) return;
    if (!isOpen) {
      // On its way out it is only a picture: the page already has the keys again.
      element.open = true;
      return;
    }
    const close = showDialog(element);
    const body = panel.current?.querySelector('[data-ui-modal-region="body"]');
    // The first match wins: the wanted element, the first editable control in the body, a submit
    // button, then the panel, which can take the focus through its `tabIndex` of -1. Searching the
    // body alone for fields keeps controls in the head from being chosen. A window with only text,
    // Cancel and a submit button therefore starts on the submit button.
    const first =
      element.querySelector<HTMLElement>(latest.current.initialFocusSelector ?? "[autofocus]") ??
      body?.querySelector<HTMLElement>(
        'input:not([type="hidden"], [readonly], :disabled), select:not(:disabled), textarea:not([readonly], :disabled), [role="combobox"]:not(:disabled)',
      ) ??
      // With nothing to fill in, Enter goes on.
      element.querySelector<HTMLElement>('[type="submit"], [data-modal-submit="true"]') ??
      panel.current;
    // Without `preventScroll` a field far down would scroll the body away from its beginning.
    first?.focus({ preventScroll: true });
    // The return target is read at closing time, so an element that was mounted while the window
    // was open can still receive the focus.
    return () => close(latest.current.returnFocusRef?.current);
  }, [dialog, panel, isOpen]);
}
