// A form for one record, made from a list of its fields.
import { type FormEvent, useId, useState } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { messageOf } from "../lib/apiErrors.js";
import { Button } from "./Button.js";
import { type FormField, FormFields } from "./FormFields.js";
import { Modal } from "./Modal.js";
import { readField } from "./table/tableColumn.js";
import { ActionNote } from "./transaction/ActionNote.js";

type RecordEditorProps<Row extends object> = {
  title: string;
  description?: string;
  /** "Save", unless something else happens to the values. */
  submitLabel?: string;
  /** The record as it is when the form opens; null while it is closed. */
  record: Row | null;
  /**
   * Asked again in every render with the values as typed so far, so one field can appear or change
   * by what stands in another.
   */
  fields: (values: Row) => readonly FormField[];
  /**
   * May return a promise or not. If it throws or rejects, the window stays open and shows the
   * message.
   */
  onSave: (values: Row) => unknown;
  onClose: () => void;
};

export function RecordEditor<Row extends object>(props: RecordEditorProps<Row>) {
  const { record } = props;
  // Outlives `record`, which turns null on closing, so the window still has its contents while it
  // is being closed. A different record raises the id, and as the id is the window's key, typed
  // values and messages start afresh. Records are compared by identity: a new object passed while
  // the form is open also discards what was typed.
  const [opened, setOpened] = useState<{ record: Row; id: number } | null>(null);
  // Each opening begins with what the record holds then.
  if (record && record !== opened?.record) setOpened({ record, id: (opened?.id ?? 0) + 1 });
  if (!opened) return null;
  return <EditorWindow {...props} key={opened.id} record={opened.record} open={record !== null} />;
}

type EditorWindowProps<Row extends object> = RecordEditorProps<Row> & { record: Row; open: boolean };

function EditorWindow<Row extends object>(props: EditorWindowProps<Row>) {
  const { title, description, submitLabel, record, fields, onSave, onClose, open } = props;
  const translate = useTranslate();
  const formId = useId();
  // The record is read at mounting alone; later changes reach the form through a new key.
  const [values, setValues] = useState(record);
  const [isSaving, setIsSaving] = useState(false);
  const [problem, setProblem] = useState("");
  const [wasTried, setWasTried] = useState(false);
  // A label ending in " *" is a short way to ask for a value: "Name *" becomes the label "Name"
  // and is required. An explicit `required` wins, even when it is false.
  const shown = fields(values).map((field) => ({
    ...field,
    label: field.label.replace(/ \*$/, ""),
    required: field.required ?? field.label.endsWith(" *"),
  }));
  // Worked out in every render, so a message goes as soon as its field is filled. Blanks alone
  // count as empty, while 0 counts as filled because it is compared as the text "0".
  const problems = Object.fromEntries(
    shown
      .filter(({ key, required }) => required && String(readField(values, key) ?? "").trim() === "")
      .map(({ key }) => [key, translate("Fill this in")]),
  );

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    // The keys can submit again while the first saving is still under way, which would save the
    // record twice.
    if (isSaving) return;
    setWasTried(true);
    setProblem("");
    // The messages appear from the first try on, so a form just opened is not full of complaints.
    if (Object.keys(problems).length > 0) return;
    setIsSaving(true);
    try {
      // Closing comes after the wait, so a failed saving skips it and nothing typed is lost.
      await onSave(withNumbers(values, shown));
      onClose();
    } catch (error) {
      setProblem(messageOf(error));
    } finally {
      setIsSaving(false);
    }
  };
  return (
    <Modal
      open={open}
      title={title}
      description={description}
      confirmOnClose="auto"
      submitting={isSaving}
      onClose={onClose}
      footer={
        <>
          <ActionNote error={problem} />
          <Button variant="plain" disabled={isSaving} onClick={onClose}>
            {translate("Cancel")}
          </Button>
          <Button
            type="submit"
            form={formId}
            variant="primary"
            keys="Ctrl+Enter"
            data-modal-submit="true"
            busy={isSaving}
            busyLabel={translate("Saving")}
          >
            {submitLabel ?? translate("Save")}
          </Button>
        </>
      }
    >
      <form id={formId} noValidate onSubmit={submit}>
        <FormFields
          fields={shown}
          values={values}
          errors={wasTried ? problems : undefined}
          onChange={(key, value) => setValues({ ...values, [key]: value })}
        />
      </form>
    </Modal>
  );
}

/** What was typed as a figure is sent as one, and nothing as nothing. */
function withNumbers<Row extends object>(values: Row, fields: readonly FormField[]): Row {
  // Inputs hand over text: "12.5" becomes 12.5, and an emptied field becomes null, since
  // Number("") would make it 0.
  const numbers = fields
    .filter(({ type }) => type === "number")
    .map(({ key }) => {
      const value = readField(values, key);
      return [key, value === "" || value === null || value === undefined ? null : Number(value)];
    });
  // Only the number fields are replaced, in a copy. Whatever else the record holds, also what has
  // no field in the form, is passed on as it was.
  return { ...values, ...Object.fromEntries(numbers) };
}
