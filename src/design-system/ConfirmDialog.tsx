// A question before a step that cannot be undone. Cancel has the focus, so that Enter does no harm.
import type { ReactNode } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { Button } from "./Button.js";
import { Modal } from "./Modal.js";

/**
 * Puts a question into a Modal with two buttons and hands the answer to the caller. It keeps no
 * state: the caller controls open, and has to clear it after either answer.
 */
export type ConfirmVariant = "default" | "info" | "success" | "warning" | "danger";

type ConfirmDialogProps = {
  open: boolean;
  title: string;
  description?: ReactNode;
  /** Named by verb and thing: "Void invoice". */
  confirmLabel?: string;
  cancelLabel?: string;
  /**
   * Only "danger" changes the look of the confirm button; the other values all give the primary
   * one.
   */
  variant?: ConfirmVariant;
  /**
   * Disables Cancel and keeps the confirm button busy while the step runs.
   */
  submitting?: boolean;
  /**
   * If this returns a promise, Button stays busy until it settles, even when submitting is not
   * passed; Cancel remains usable then.
   */
  onConfirm: () => unknown;
  onCancel: () => void;
  onAfterClose?: () => void;
};

export function ConfirmDialog({
  open,
  title,
  description,
  confirmLabel,
  cancelLabel,
  variant = "default",
  submitting = false,
  onConfirm,
  onCancel,
  onAfterClose,
}: ConfirmDialogProps) {
  const translate = useTranslate();
  // Text goes to the Modal as its description, any other node into its body, so it appears in one
  // place only.
  const isText = typeof description === "string";
  // The initial focus is found through data-confirm-cancel, so the selector and the attribute on
  // the Cancel button must change together.
  return (
    <Modal
      open={open}
      role="alertdialog"
      size="sm"
      title={title}
      description={isText ? description : undefined}
      closeOnBackdrop={false}
      submitShortcut={false}
      submitting={submitting}
      initialFocusSelector="[data-confirm-cancel]"
      onClose={onCancel}
      onAfterClose={onAfterClose}
      footer={
        <>
          <Button data-confirm-cancel="true" data-modal-cancel="true" disabled={submitting} onClick={onCancel}>
            {cancelLabel ?? translate("Cancel")}
          </Button>
          <Button
            data-modal-submit="true"
            variant={variant === "danger" ? "confirmDanger" : "primary"}
            busy={submitting}
            onClick={onConfirm}
          >
            {confirmLabel ?? translate("Confirm")}
          </Button>
        </>
      }
    >
      {!isText && description}
    </Modal>
  );
}
