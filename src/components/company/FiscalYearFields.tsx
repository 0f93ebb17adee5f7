// When the company's fiscal year begins: on 1 January, or every year on a day of its own.
import { ChoiceSelect } from "../../design-system/ChoiceSelect.js";
import { Field } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { useTranslate } from "../../i18n/useTranslate.js";

/**
 * Lets the user choose between the calendar year and a custom start, and shows the month and day
 * inputs only for the custom choice. The component holds no state of its own: it draws what form
 * contains and reports each edit through onField with the field's name. The parent has to store
 * that value and pass it back in form, or the inputs show the old one again.
 */
export type FiscalYearForm = {
  useCustomFiscalYear: boolean;
  fiscalYearStartMonth?: number | null;
  fiscalYearStartDay?: number | null;
};

type FiscalYearFieldsProps = {
  form: FiscalYearForm;
  /**
   * The value is a boolean for useCustomFiscalYear and a number for the month and the day. The
   * type does not tie name to value, so a new caller must keep to that pairing.
   */
  onField: (name: keyof FiscalYearForm, value: boolean | number) => void;
  disabled?: boolean;
};

export function FiscalYearFields({ form, onField, disabled = false }: FiscalYearFieldsProps) {
  const translate = useTranslate();
  // The fallback is for display: a null month shows 3 while form still holds null, and nothing is
  // reported until the user edits the box. Only null and undefined take the fallback.
  const number = (name: "fiscalYearStartMonth" | "fiscalYearStartDay", fallback: number, max: number) => (
    <Input
      type="number"
      min={1}
      max={max}
      step={1}
      disabled={disabled}
      value={form[name] ?? fallback}
      onChange={(event) => onField(name, Number(event.target.value))}
    />
  );
  return (
    <section>
      <h2 className="font-semibold">{translate("Fiscal calendar")}</h2>
      <p className="text-label text-ink-3">
        {translate("Choose calendar year or a custom fiscal year anchor such as 21 March.")}
      </p>
      <div className="mt-2 grid grid-cols-[1fr_100px_100px] gap-3 max-narrow:grid-cols-2">
        <Field label={translate("Fiscal year mode")} className="max-narrow:col-span-2">
          <ChoiceSelect
            disabled={disabled}
            value={form.useCustomFiscalYear ? "custom" : "calendar"}
            placeholder={translate("Fiscal year mode...")}
            options={[
              { value: "custom", label: translate("Custom anchor (for example 21 March)") },
              { value: "calendar", label: translate("Calendar year (January to December)") },
            ]}
            onChange={(mode) => onField("useCustomFiscalYear", mode === "custom")}
          />
        </Field>
        {form.useCustomFiscalYear && (
          <>
            <Field label={translate("Start month")}>{number("fiscalYearStartMonth", 3, 12)}</Field>
            <Field label={translate("Start day")}>{number("fiscalYearStartDay", 21, 31)}</Field>
          </>
        )}
      </div>
    </section>
  );
}
