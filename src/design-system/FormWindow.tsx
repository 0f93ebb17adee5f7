// A short form in a window: it saves once, and stays open with the reason when that fails.
import { type ReactNode, useId } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { useSubmission } from "../lib/useSubmission.js";
import { Button } from "./Button.js";
import { FormError } from "./Field.js";
import { Modal } from "./Modal.js";

/**
 * Shows a caller's fields inside a `Modal` and runs one asynchronous save for them. The submit
 * button and the form's own submit event both lead to `submit` from `useSubmission`, whose `busy`
 * blocks closing and whose `problem` is shown under the fields. The caller owns the window's life:
 * `open` is constant here, so the window goes away when the caller stops rendering it in answer to
 * `onClose`.
 */
type FormWindowProps = {
  title: string;
  description?: string;
  submitLabel: string;
  size?: "sm" | "md" | "lg";
  danger?: boolean;
  /** The window closes after it; what it throws is shown. */
  onSubmit: () => Promise<unknown>;
  onClose: () => void;
  children: ReactNode;
};

export function FormWindow({ title, description, submitLabel, size = "sm", danger, ...props }: FormWindowProps) {
  const translate = useTranslate();
  // The submit button sits in the footer, outside the form element, so its `form` attribute needs
  // this id to submit the form.
  const formId = useId();
  const { busy, problem, submit } = useSubmission(async () => {
    await props.onSubmit();
    // Reached only when `onSubmit` has resolved; a rejection skips it and leaves the window where
    // it is.
    props.onClose();
  });
  return (
    <Modal
      open
      size={size}
      title={title}
      description={description}
      maximizable={false}
      confirmOnClose="auto"
      submitting={busy}
      onClose={props.onClose}
      footer={
        <>
          <Button disabled={busy} onClick={props.onClose}>
            {translate("Cancel")}
          </Button>
          <Button
            type="submit"
            form={formId}
            data-modal-submit="true"
            variant={danger ? "confirmDanger" : "primary"}
            busy={busy}
          >
            {submitLabel}
          </Button>
        </>
      }
    >
      <form id={formId} onSubmit={submit} className="flex flex-col gap-3">
        {props.children}
        <FormError message={problem} />
      </form>
    </Modal>
  );
}
