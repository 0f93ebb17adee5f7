// A form for one record, made from a list of its fields.
import { type FormEvent, useId, useState } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { messageOf } from "../lib/apiErrors.js";
import { AmountInput } from "./AmountInput.js";
import { Button } from "./Button.js";
import { ChoiceSelect } from "./ChoiceSelect.js";
import { DateInput } from "./DateInput.js";
import { Field } from "./Field.js";
import { Input } from "./Input.js";
import { Modal } from "./Modal.js";
import { SearchableSelect } from "./SearchableSelect.js";
import type { SelectOption } from "./selectOptions.js";
import { TextArea } from "./TextArea.js";
import { readField } from "./table/tableColumn.js";
import { ActionNote } from "./transaction/ActionNote.js";

export type RecordField = {
  key: string;
  /** With " *" at its end the field is required. */
  label: string;
  type?: "text" | "email" | "tel" | "number" | "date" | "select" | "textarea";
  options?: readonly (SelectOption & { value: string | number | null })[];
  required?: boolean;
  placeholder?: string;
  hint?: string;
  min?: number;
  step?: number;
  /** Over the whole width. */
  full?: boolean;
};

type RecordEditorProps<Row extends object> = {
  title: string;
  /** The record as it is when the form opens; null while it is closed. */
  record: Row | null;
  fields: (values: Row) => readonly RecordField[];
  onSave: (values: Row) => unknown;
  onClose: () => void;
};

export function RecordEditor<Row extends object>(props: RecordEditorProps<Row>) {
  const { record } = props;
  const [opened, setOpened] = useState<{ record: Row; id: number } | null>(null);
  // Each opening begins with what the record holds then.
  if (record && record !== opened?.record) setOpened({ record, id: (opened?.id ?? 0) + 1 });
  if (!opened) return null;
  return <EditorWindow {...props} key={opened.id} record={opened.record} open={record !== null} />;
}

type EditorWindowProps<Row extends object> = RecordEditorProps<Row> & { record: Row; open: boolean };

function EditorWindow<Row extends object>({ title, record, fields, onSave, onClose, open }: EditorWindowProps<Row>) {
  const translate = useTranslate();
  const formId = useId();
  const [values, setValues] = useState(record);
  const [isSaving, setIsSaving] = useState(false);
  const [problem, setProblem] = useState("");
  const [wasTried, setWasTried] = useState(false);
  const shown = fields(values).map((field) => ({
    ...field,
    label: field.label.replace(/ \*$/, ""),
    required: field.required ?? field.label.endsWith(" *"),
  }));
  const isMissing = ({ key, required }: RecordField) => required && String(readField(values, key) ?? "").trim() === "";

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (isSaving) return;
    setWasTried(true);
    setProblem("");
    if (shown.some(isMissing)) return;
    setIsSaving(true);
    try {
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
            {translate("Save")}
          </Button>
        </>
      }
    >
      <form id={formId} noValidate onSubmit={submit} className="grid grid-cols-2 gap-3 max-narrow:grid-cols-1">
        {shown.map((field) => (
          <Field
            key={field.key}
            label={field.label}
            required={field.required}
            hint={field.hint}
            error={wasTried && isMissing(field) ? translate("Fill this in") : undefined}
            className={field.full || field.type === "textarea" ? "col-span-full" : undefined}
          >
            <RecordControl
              field={field}
              value={readField(values, field.key)}
              onChange={(value) => setValues({ ...values, [field.key]: value })}
            />
          </Field>
        ))}
      </form>
    </Modal>
  );
}

/** What was typed as a figure is sent as one, and nothing as nothing. */
function withNumbers<Row extends object>(values: Row, fields: readonly RecordField[]): Row {
  const numbers = fields
    .filter(({ type }) => type === "number")
    .map(({ key }) => {
      const value = readField(values, key);
      return [key, value === "" || value === null || value === undefined ? null : Number(value)];
    });
  return { ...values, ...Object.fromEntries(numbers) };
}

type RecordControlProps = { field: RecordField; value: unknown; onChange: (value: unknown) => void };

function RecordControl({ field, value, onChange }: RecordControlProps) {
  const { type = "text", options = [], placeholder, min, step } = field;
  const text = value === null || value === undefined ? "" : String(value);
  if (type === "select") {
    const choose = (chosen: string) =>
      onChange(options.find((option) => String(option.value ?? "") === chosen)?.value ?? null);
    // A long list is searched by a few letters, a short one is seen at a glance.
    if (options.length > 12)
      return <SearchableSelect value={text} options={options} placeholder={placeholder} onChange={choose} />;
    const choices = options.map((option) => ({ ...option, value: String(option.value ?? "") }));
    return <ChoiceSelect value={text} options={choices} placeholder={placeholder} onChange={choose} />;
  }
  if (type === "date") return <DateInput value={text} onChange={onChange} />;
  if (type === "textarea")
    return <TextArea value={text} placeholder={placeholder} onChange={(event) => onChange(event.target.value)} />;
  if (type === "number" && step === undefined && min === undefined)
    return <AmountInput value={text} onChange={onChange} />;
  return (
    <Input
      type={type}
      min={min}
      step={step ?? (type === "number" ? "any" : undefined)}
      value={text}
      placeholder={placeholder}
      onChange={(event) => onChange(event.target.value)}
    />
  );
}
