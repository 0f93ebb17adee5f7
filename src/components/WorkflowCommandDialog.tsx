// Carries out one step of a workflow that needs a few answers first: approve with a note, assign to a person.
import { type FormEvent, useId, useRef, useState } from "react";
import { Button } from "../design-system/Button.js";
import { ChoiceSelect } from "../design-system/ChoiceSelect.js";
import { DateInput } from "../design-system/DateInput.js";
import { Field, FormError } from "../design-system/Field.js";
import { Input } from "../design-system/Input.js";
import { Modal } from "../design-system/Modal.js";
import type { SelectOption } from "../design-system/selectOptions.js";
import { TextArea } from "../design-system/TextArea.js";
import { useTranslate } from "../i18n/useTranslate.js";
import { messageOf } from "../lib/apiErrors.js";
import { sendJson } from "../lib/apiRequest.js";
import { keepSubmissionAttempt, type SubmissionAttempt } from "../lib/submissionAttempt.js";

export type CommandField = {
  name: string;
  label: string;
  type?: "text" | "textarea" | "number" | "date" | "select" | "email" | "password";
  value?: string;
  required?: boolean;
  options?: readonly (SelectOption & { value: string })[];
};
export type WorkflowCommand = {
  title: string;
  /** Gets the answers as a POST. */
  path: string;
  description?: string;
  fields: readonly CommandField[];
  confirmLabel?: string;
};

type WorkflowCommandDialogProps = {
  command: WorkflowCommand | null;
  onClose: () => void;
  onDone?: (answer: unknown) => void;
};

export function WorkflowCommandDialog({ command, onClose, onDone }: WorkflowCommandDialogProps) {
  return command && <CommandForm key={command.path} command={command} onClose={onClose} onDone={onDone} />;
}

function CommandForm({ command, onClose, onDone }: WorkflowCommandDialogProps & { command: WorkflowCommand }) {
  const translate = useTranslate();
  const formId = useId();
  const attempt = useRef<SubmissionAttempt>(null);
  const [values, setValues] = useState(() =>
    Object.fromEntries(command.fields.map(({ name, value }) => [name, value ?? ""])),
  );
  const [isSending, setIsSending] = useState(false);
  const [problem, setProblem] = useState("");
  const isComplete = command.fields.every(({ name, required }) => !required || values[name]?.trim());

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!isComplete || isSending) return;
    setIsSending(true);
    setProblem("");
    attempt.current = keepSubmissionAttempt(attempt.current, command.path, values);
    try {
      const answer = await sendJson("POST", command.path, values, { idempotencyKey: attempt.current.key });
      onDone?.(answer);
      onClose();
    } catch (error) {
      setProblem(messageOf(error));
      setIsSending(false);
    }
  };
  return (
    <Modal
      open
      title={command.title}
      description={command.description}
      confirmOnClose="auto"
      submitting={isSending}
      onClose={onClose}
      footer={
        <>
          <FormError message={problem} className="me-auto" />
          <Button variant="plain" disabled={isSending} onClick={onClose}>
            {translate("Cancel")}
          </Button>
          <Button
            type="submit"
            form={formId}
            data-modal-submit="true"
            variant="primary"
            busy={isSending}
            disabled={!isComplete}
          >
            {command.confirmLabel ?? command.title}
          </Button>
        </>
      }
    >
      <form id={formId} onSubmit={submit} className="flex flex-col gap-3">
        {command.fields.map((field) => (
          <Field key={field.name} label={field.label} required={field.required}>
            <CommandControl
              field={field}
              value={values[field.name] ?? ""}
              onChange={(value) => setValues({ ...values, [field.name]: value })}
            />
          </Field>
        ))}
      </form>
    </Modal>
  );
}

type CommandControlProps = { field: CommandField; value: string; onChange: (value: string) => void };

function CommandControl({ field, value, onChange }: CommandControlProps) {
  if (field.type === "date") return <DateInput value={value} onChange={onChange} />;
  if (field.type === "select") return <ChoiceSelect value={value} onChange={onChange} options={field.options ?? []} />;
  if (field.type === "textarea") return <TextArea value={value} onChange={(event) => onChange(event.target.value)} />;
  return <Input type={field.type ?? "text"} value={value} onChange={(event) => onChange(event.target.value)} />;
}
