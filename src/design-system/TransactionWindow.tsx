// The window in which documents are written: invoices, bills, journals. It saves once, and never closes over unsaved work.
import { createContext, type ReactNode, useRef, useState } from "react";
import { useWorkspaceDirtyState } from "../components/shell/unsavedWork.js";
import { useTranslate } from "../i18n/useTranslate.js";
import { Button } from "./Button.js";
import { classNames } from "./classNames.js";
import { DocumentIcon, OpenListIcon } from "./icons.js";
import { Modal, type ModalProps } from "./Modal.js";
import { type MenuItem, ShellDropdownMenu } from "./ShellDropdownMenu.js";
import { ActionNote } from "./transaction/ActionNote.js";

/** True for everything inside a transaction window. */
export const TransactionWindowContext = createContext(false);

type TransactionWindowProps = Omit<ModalProps, "closeOnBackdrop" | "presentation" | "role"> & {
  /** What saving will do: "Takes 30 items from the main warehouse when saved". */
  note?: ReactNode;
  /** Why it could not be saved. It takes the place of the note and the focus. */
  error?: ReactNode;
  /** Named by verb and thing, "Save invoice". */
  submitLabel?: string;
  submitBusyLabel?: string;
  submitDisabled?: boolean;
  /** Runs once at a time. While its promise lasts, the window stays open. */
  onSubmit?: () => unknown;
  /** A second choice before the main one, "Save and print". */
  otherActions?: ReactNode;
};

export function TransactionWindow({
  note,
  error,
  submitLabel,
  submitBusyLabel,
  submitDisabled,
  onSubmit,
  otherActions,
  size = "xl",
  submitting = false,
  footer,
  contentClassName,
  children,
  ...modal
}: TransactionWindowProps) {
  const translate = useTranslate();
  useWorkspaceDirtyState(modal.open && modal.dirty === true);
  const [isRunning, setIsRunning] = useState(false);
  const isTaken = useRef(false);
  const submit = async () => {
    // The second of two quick clicks comes before anything has been drawn again.
    if (isTaken.current) return;
    isTaken.current = true;
    setIsRunning(true);
    try {
      await onSubmit?.();
    } finally {
      isTaken.current = false;
      setIsRunning(false);
    }
  };
  return (
    <TransactionWindowContext value={true}>
      <Modal
        confirmOnClose="auto"
        maximizable
        {...modal}
        size={size}
        submitting={submitting || isRunning}
        closeOnBackdrop={false}
        contentClassName={classNames("flex flex-col !p-0", contentClassName)}
        footer={
          footer ?? (
            <>
              <ActionNote error={error}>{note}</ActionNote>
              <Button
                variant="plain"
                data-transaction-cancel="true"
                disabled={isRunning}
                // The window's own way out asks before anything is lost.
                onClick={(event) =>
                  event.currentTarget.closest("dialog")?.dispatchEvent(new Event("cancel", { cancelable: true }))
                }
              >
                {translate("Cancel")}
              </Button>
              {otherActions}
              {onSubmit && (
                <Button
                  variant="primary"
                  keys="Ctrl+Enter"
                  data-modal-submit="true"
                  disabled={submitDisabled}
                  busy={submitting || isRunning}
                  busyLabel={submitBusyLabel ?? translate("Saving")}
                  onClick={submit}
                >
                  {submitLabel ?? translate("Save")}
                </Button>
              )}
            </>
          )
        }
      >
        {children}
      </Modal>
    </TransactionWindowContext>
  );
}

type DocumentMenuProps = {
  onPreview?: () => unknown;
  onPrint?: () => unknown;
  onSavePdf?: () => unknown;
  disabled?: boolean;
};

/** What can be done with the document on paper, for the window's `titleActions`. */
export function DocumentMenu({ onPreview, onPrint, onSavePdf, disabled = false }: DocumentMenuProps) {
  const translate = useTranslate();
  const items: (MenuItem | false | undefined)[] = [
    onPreview && { key: "preview", label: translate("Preview A5"), onClick: onPreview },
    onPrint && { key: "print", label: translate("Print A5"), onClick: onPrint },
    onSavePdf && { key: "pdf", label: translate("Save PDF"), onClick: onSavePdf },
  ];
  return (
    <ShellDropdownMenu
      label={translate("Document options")}
      align="end"
      disabled={disabled}
      items={items.filter((item) => item !== undefined && item !== false)}
    >
      <DocumentIcon className="narrow:hidden" />
      <span className="max-narrow:hidden">{translate("Document")}</span>
      <OpenListIcon />
    </ShellDropdownMenu>
  );
}
