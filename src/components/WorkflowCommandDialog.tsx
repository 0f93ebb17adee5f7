// Carries out one step of a workflow that needs a few answers first: approve with a note, assign to a person.
import { useMemo, useRef } from "react";
import type { FormField } from "../design-system/FormFields.js";
import { RecordEditor } from "../design-system/RecordEditor.js";
import { sendJson } from "../lib/apiRequest.js";
import { keepSubmissionAttempt, type SubmissionAttempt } from "../lib/submissionAttempt.js";

export type CommandField = Omit<FormField, "key"> & { name: string; value?: string };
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
  const attempt = useRef<SubmissionAttempt>(null);
  const latest = useRef(command);
  // While the window leaves, it still shows what it was about.
  latest.current = command ?? latest.current;
  const { title = "", path = "", description, fields = [], confirmLabel = title } = latest.current ?? {};
  const answers = useMemo(
    () => command && Object.fromEntries(command.fields.map(({ name, value = "" }) => [name, value])),
    [command],
  );
  return (
    <RecordEditor
      title={title}
      description={description}
      submitLabel={confirmLabel}
      record={answers}
      fields={() => fields.map(({ name, ...field }) => ({ ...field, key: name }))}
      onSave={async (values) => {
        attempt.current = keepSubmissionAttempt(attempt.current, path, values);
        const answer = await sendJson("POST", path, values, { idempotencyKey: attempt.current.key });
        attempt.current = null;
        onDone?.(answer);
      }}
      onClose={onClose}
    />
  );
}
