// The control for one value of a line, the same in the grid and in the form that a phone shows.
import { AmountInput } from "../AmountInput.js";
import { ChoiceSelect } from "../ChoiceSelect.js";
import { DateInput } from "../DateInput.js";
import type { FieldControlProps } from "../fieldContext.js";
import { Input } from "../Input.js";
import { SearchableSelect } from "../SearchableSelect.js";
import { readField } from "../table/tableColumn.js";
import type { LineColumn } from "./lineColumn.js";

type LineControlProps<Line> = Pick<FieldControlProps, "aria-label" | "aria-invalid"> & {
  column: LineColumn<Line>;
  line: Line;
  /**
   * Gets a text for every type of column, numbers and dates included.
   */
  onChange: (value: string) => void;
};

export function LineControl<Line>({ column, line, onChange, ...control }: LineControlProps<Line>) {
  const { type = "text", options = [], placeholder } = column;
  const value = readField(line, column.key);
  // Tests for null and undefined only, so that 0 shows as "0" and not as an empty field.
  const text = value === null || value === undefined ? "" : String(value);
  // `control` carries the aria attributes that the grid passes, since its cells have no `Field`
  // around them to give a label.
  const shared = { ...control, value: text };
  if (type === "select") {
    return (
      <SearchableSelect
        {...shared}
        density="compact"
        placeholder={placeholder}
        options={options}
        onSearchChange={column.onSearchChange}
        onChange={onChange}
      />
    );
  }
  if (type === "choice") {
    // `text` is a string, so the options must be as well to match it: 7 becomes "7", and an option
    // without a value becomes "", the text of an empty field.
    const choices = options.map((option) => ({ ...option, value: String(option.value ?? "") }));
    return <ChoiceSelect {...shared} placeholder={placeholder} options={choices} onChange={onChange} />;
  }
  if (type === "amount") return <AmountInput {...shared} density="compact" onChange={onChange} />;
  if (type === "quantity")
    return <AmountInput {...shared} density="compact" decimals={decimalsOf(text)} onChange={onChange} />;
  if (type === "date") return <DateInput {...shared} density="compact" onChange={onChange} />;
  return (
    <Input
      {...shared}
      density="compact"
      placeholder={placeholder}
      autoComplete="off"
      onChange={(event) => onChange(event.target.value)}
    />
  );
}

/** A quantity shows as many decimals as it has. */
export function decimalsOf(text: string): number {
  // "12.50" gives 2, while "12" and "12." give 0. Only a point counts, so "1,5" gives 0 too.
  return /\.(\d+)$/.exec(text)?.[1]?.length ?? 0;
}
