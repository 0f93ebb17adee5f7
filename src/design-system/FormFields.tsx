// The fields of a form, made from a list that describes them.
import { type ReactNode, useMemo } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { AmountInput } from "./AmountInput.js";
import { ChoiceSelect } from "./ChoiceSelect.js";
import { Switch } from "./Choices.js";
import { classNames } from "./classNames.js";
import { DateInput } from "./DateInput.js";
import { Field } from "./Field.js";
import { Input } from "./Input.js";
import { PictureInput } from "./PictureInput.js";
import { SearchableSelect } from "./SearchableSelect.js";
import type { SelectOption } from "./selectOptions.js";
import { TextArea } from "./TextArea.js";
import { readField } from "./table/tableColumn.js";

/**
 * Turns a list of field descriptions into a two-column form that keeps no values itself. Each
 * value is read from the parent's object by its key, drawn by the control that suits the field's
 * type, and every change goes back up with that key. Labels, hints and errors are placed around
 * the control, except for a switch, which carries its own label. Choice controls work on text, so
 * option values are turned into text on the way in and looked up again on the way out.
 */
export type FormField = {
  key: string;
  /** As `textToTranslate` marks it, or translated already. */
  label: string;
  /** One line of help. */
  description?: string;
  type?:
    | "text"
    | "email"
    | "tel"
    | "url"
    | "number"
    | "date"
    | "select"
    | "textarea"
    | "boolean"
    | "timezone"
    | "picture";
  /**
   * A value of 3 is offered as "3" and comes back as the number 3. Null and "" both become "", so
   * of two such options the first is the one returned.
   */
  options?: readonly (SelectOption & { value: string | number | null })[];
  required?: boolean;
  placeholder?: string;
  /** A number without limits is an amount. */
  min?: number;
  max?: number;
  step?: number;
  maxLength?: number;
  /** What the browser may fill in: "tel", "street-address". */
  autoComplete?: string;
  /** A picture's longest side in pixels, and the longest text that carries it. */
  picture?: { side: number; characters: number; square?: boolean };
  /** Over the whole width. */
  full?: boolean;
};

type FormFieldsProps = {
  fields: readonly FormField[];
  values: object;
  /**
   * The value's type follows the field: true or false from a switch, a number or "" from a number
   * input with limits, and the option's own value from a select.
   */
  onChange: (key: string, value: unknown) => void;
  /** What is wrong with each field, by its key. */
  errors?: Readonly<Record<string, string>>;
  disabled?: boolean;
  /** With one, links can lead to a field: "company" makes its phone "#company-phone". */
  anchor?: string;
  className?: string;
};

export function FormFields({ fields, values, onChange, errors = {}, disabled, anchor, className }: FormFieldsProps) {
  const translate = useTranslate();
  return (
    <div className={classNames("grid grid-cols-2 gap-x-3 gap-y-4 max-narrow:grid-cols-1", className)}>
      {fields.map((field) => {
        const control = {
          field,
          value: readField(values, field.key),
          disabled,
          onChange: (value: unknown) => onChange(field.key, value),
        };
        // These types take both columns even without the flag. A field with no type counts as ""
        // here and matches none of them.
        const isWide = field.full || ["textarea", "boolean", "picture"].includes(field.type ?? "");
        // The scroll margin keeps a field that a link leads to away from the edge of the screen.
        const place = {
          id: anchor && `${anchor}-${field.key}`,
          className: classNames("scroll-my-20", isWide && "col-span-full"),
        };
        // A switch says what it does beside itself.
        if (field.type === "boolean") {
          return (
            <div key={field.key} {...place}>
              <FieldControl {...control} />
              {field.description && <p className="ms-8.5 text-label text-ink-3">{translate(field.description)}</p>}
            </div>
          );
        }
        return (
          <div key={field.key} {...place}>
            <Field
              label={translate(field.label)}
              required={field.required}
              hint={field.description && translate(field.description)}
              error={errors[field.key]}
            >
              <FieldControl {...control} />
            </Field>
          </div>
        );
      })}
    </div>
  );
}

type FieldControlProps = {
  field: FormField;
  value: unknown;
  disabled: boolean | undefined;
  onChange: (value: unknown) => void;
};

/**
 * The order of the cases matters: the special controls come first, and what is left becomes a
 * plain input that passes its type to the browser.
 */
function FieldControl({ field, value, disabled, onChange }: FieldControlProps): ReactNode {
  const translate = useTranslate();
  const { type = "text", min, max, step, maxLength, placeholder, autoComplete = "off", picture } = field;
  // Only null and undefined turn into empty text, so a 0 still shows as "0".
  const text = value === null || value === undefined ? "" : String(value);
  if (type === "boolean") {
    // Strictly true, so a 1 or the text "true" leaves the switch off.
    return <Switch label={translate(field.label)} checked={value === true} disabled={disabled} onChange={onChange} />;
  }
  if (type === "select" || type === "timezone") {
    return <OptionControl field={field} value={text} disabled={disabled} onChange={onChange} />;
  }
  if (type === "date") return <DateInput value={text} disabled={disabled} onChange={onChange} />;
  if (type === "picture" && picture) {
    return <PictureInput value={text} disabled={disabled} {...picture} onChange={onChange} />;
  }
  // A single limit is enough to leave this case: with a min of 0 the field becomes a plain number
  // input instead.
  if (type === "number" && min === undefined && max === undefined && step === undefined) {
    return <AmountInput value={text} disabled={disabled} onChange={onChange} />;
  }
  const common = { value: text, maxLength, placeholder, disabled, autoComplete };
  if (type === "textarea") return <TextArea {...common} onChange={(event) => onChange(event.target.value)} />;
  // Without a step the browser would accept whole numbers only and find 2.5 invalid, hence "any".
  // An emptied number is passed on as "", because Number("") would make it 0.
  return (
    <Input
      {...common}
      type={type}
      min={min}
      max={max}
      step={step ?? (type === "number" ? "any" : undefined)}
      className={type === "number" ? "max-w-40" : undefined}
      onChange={({ target }) =>
        onChange(type === "number" && target.value !== "" ? Number(target.value) : target.value)
      }
    />
  );
}

/** A long list is searched by a few letters, a short one is seen at a glance. */
function OptionControl({ field, value, disabled, onChange }: FieldControlProps & { value: string }) {
  const translate = useTranslate();
  // Built again only when the field or the language function changes, as the list of time zones is
  // long. A parent that makes new field objects on each render loses this saving.
  const options = useMemo(
    () =>
      field.type === "timezone"
        ? ["UTC", ...Intl.supportedValuesOf("timeZone")].map((zone) => ({ value: zone, label: zone }))
        : (field.options ?? []).map((option) => ({
            ...option,
            value: String(option.value ?? ""),
            label: translate(option.label),
          })),
    [field, translate],
  );
  /** The value as it was given, which may be a number. */
  const choose = (chosen: string) =>
    onChange(
      field.options ? (field.options.find((option) => String(option.value ?? "") === chosen)?.value ?? null) : chosen,
    );
  const { placeholder, required } = field;
  const common = { value, options, disabled, placeholder, required, onChange: choose };
  // Counted after the list is built: 12 options still give the plain select, 13 the one with a
  // search.
  return options.length > 12 ? <SearchableSelect {...common} /> : <ChoiceSelect {...common} />;
}
