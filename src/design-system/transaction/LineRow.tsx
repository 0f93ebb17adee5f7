// One line of a document: words and figures at rest, and one field where the person is.
import { useState } from "react";
import { Money } from "../../components/Money.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { formatDay } from "../../lib/dateTimeFormat.js";
import { formatMoney } from "../../lib/moneyFormat.js";
import { IconButton } from "../Button.js";
import { classNames } from "../classNames.js";
import { Field } from "../Field.js";
import { CloseIcon, ForwardIcon } from "../icons.js";
import { readField } from "../table/tableColumn.js";
import { decimalsOf, LineControl } from "./LineControl.js";
import { hasRule, isNumberColumn, type LineColumn } from "./lineColumn.js";

type LineRowProps<Line> = {
  /**
   * The columns drawn as cells; `current` and `entry` count through this list alone, not through
   * `details`.
   */
  columns: readonly LineColumn<Line>[];
  details: readonly LineColumn<Line>[];
  line: Line;
  index: number;
  /** The empty line at the end. */
  isBlank: boolean;
  /** The column whose cell is a field now. */
  current: number | null;
  /** The column through which Tab enters the lines. */
  entry: number | null;
  disabled: boolean;
  setValue: (index: number, key: string, value: string) => void;
  remove: (index: number) => void;
  /**
   * Called by focus as by a click; the owner answers by passing a new `current`, and only then
   * does the cell become a field.
   */
  onEnter: (column: number) => void;
};

/**
 * Draws the row of cells and, when opened, a second row for the details. At most one cell is a
 * field, the one that `current` names; the others show a `RestingValue`. Values and position are
 * held by the owner, and only the unfolding is kept here.
 */
export function LineRow<Line extends object>(props: LineRowProps<Line>) {
  const { columns, details, line, index, isBlank, current, entry, disabled } = props;
  const translate = useTranslate();
  const [isOpen, setIsOpen] = useState(false);
  const number = index + 1;
  // An error in the details keeps them open whatever `isOpen` says, or its message would be out of
  // sight.
  const hasHiddenError = details.some((column) => column.errorOf?.(line));
  // The remove button is out of the Tab order, so Tab does not stop there between two lines. The
  // row of details leaves the cell under the number empty and spans the rest: with 5 columns
  // `colSpan` is 6, the columns and the cell of buttons.
  return (
    <>
      <tr className="group/line" aria-label={translate("Line {number}", { number })}>
        <td className="h-8.5 border-b border-line ps-2 text-center text-code text-ink-3 tabular-nums">{number}</td>
        {columns.map((column, place) => {
          const error = column.errorOf?.(line) ?? undefined;
          // A "result" is never a field: it can be the current cell and shows the outline, yet
          // keeps its resting value.
          const isCurrent = current === place && column.type !== "result" && !disabled;
          // `useLineKeyboard` finds the cell to focus by `data-line-cell`, so both must write it
          // alike, as in "2:1". The open cell has no tabIndex, since the field in it takes the
          // Tab. Focus bubbles in React, so `onFocus` checks that the cell itself got it.
          // `data-invalid` is set at rest only, as the open field has `aria-invalid`; `ActionNote`
          // looks for either and focuses the first it finds.
          return (
            // biome-ignore lint/a11y/useKeyWithClickEvents: by keys the cell is entered through its focus
            <td
              key={column.key}
              data-line-cell={`${index}:${place}`}
              data-invalid={error && !isCurrent ? true : undefined}
              title={error}
              tabIndex={disabled || isCurrent ? undefined : entry === place ? 0 : -1}
              onFocus={(event) => event.target === event.currentTarget && props.onEnter(place)}
              onClick={() => !isCurrent && !disabled && props.onEnter(place)}
              className={classNames(
                "h-8.5 truncate border-b border-line",
                isNumberColumn(column) && "money",
                hasRule(columns, place) && "border-s border-s-line-2",
                isCurrent ? fieldInCell : "px-2.5 py-0",
                current === place ? "outline-2 -outline-offset-2 outline-accent-text" : "outline-0",
                error && !isCurrent && "text-negative underline decoration-dotted underline-offset-4",
              )}
            >
              {isCurrent ? (
                <LineControl
                  column={column}
                  line={line}
                  aria-label={translate("{column}, line {number}", { column: column.label, number })}
                  aria-invalid={error ? true : undefined}
                  onChange={(value) => props.setValue(index, column.key, value)}
                />
              ) : (
                <RestingValue column={column} line={line} isBlank={isBlank} />
              )}
              {error && <span className="sr-only">{error}</span>}
            </td>
          );
        })}
        <td className="border-b border-line p-0 text-center">
          {details.length > 0 && !isBlank && (
            <button
              type="button"
              aria-expanded={isOpen || hasHiddenError}
              aria-label={translate("More details for line {number}", { number })}
              onClick={() => setIsOpen(!isOpen)}
              className="inline-flex size-5 items-center justify-center rounded-badge text-ink-3 hover:text-ink"
            >
              <ForwardIcon className={isOpen || hasHiddenError ? "rotate-90" : "turns"} />
            </button>
          )}
          {!isBlank && !disabled && (
            <IconButton
              icon={CloseIcon}
              size="small"
              tabIndex={-1}
              label={translate("Remove line {number}", { number })}
              aria-keyshortcuts="Control+Delete"
              onClick={() => props.remove(index)}
              className={classNames(
                "inline-flex align-middle text-ink-3 opacity-0 group-focus-within/line:opacity-100 group-hover/line:opacity-100 pointer-coarse:opacity-100",
                details.length > 0 && "!size-5",
              )}
            />
          )}
        </td>
      </tr>
      {details.length > 0 && (isOpen || hasHiddenError) && (
        <tr>
          <td className="border-b border-line" />
          <td colSpan={columns.length + 1} className="border-b border-line px-2.5 py-2">
            <div className="flex flex-wrap gap-3">
              {details.map((column) => (
                <Field key={column.key} label={column.label} error={column.errorOf?.(line)} className="w-50">
                  <LineControl
                    column={column}
                    line={line}
                    onChange={(value) => props.setValue(index, column.key, value)}
                  />
                </Field>
              ))}
            </div>
          </td>
        </tr>
      )}
    </>
  );
}

/** The cell itself is the frame, so the field in it has none. */
const fieldInCell = classNames(
  "overflow-visible p-0 [&_button]:h-full [&_input]:h-full [&_input]:rounded-none [&_input]:border-0 [&_input]:bg-transparent",
  "[&_input]:px-2.5 [&_input]:shadow-none! [&_span]:h-full [&>button]:rounded-none [&>button]:border-0 [&>button]:bg-transparent [&>button]:shadow-none!",
);

type RestingValueProps<Line> = { column: LineColumn<Line>; line: Line; isBlank: boolean };

function RestingValue<Line>({ column, line, isBlank }: RestingValueProps<Line>) {
  const value = readField(line, column.key);
  const isEmpty = value === null || value === undefined || value === "";
  // Stands before `render`, so the empty line shows its placeholder and not what `render` would
  // make of a missing value.
  if (isBlank && isEmpty) return <span className="text-ink-3">{column.placeholder}</span>;
  // Comes before the test for empty, because the key of a "result" may name no field: its value is
  // then undefined, and only `render` can show it.
  if (column.render) return column.render(line);
  if (isEmpty) return null;
  const text = String(value);
  if (column.type === "amount") return <Money value={value} currency={column.currency} showCode={false} />;
  // "1.250" asks for 3 decimals and "4" for none, so a quantity rests with the decimals it was
  // entered with.
  if (column.type === "quantity") return formatMoney(text, { decimals: decimalsOf(text), placeholder: text });
  if (column.type === "date") return formatDay(text, { year: "always" });
  // Both sides are compared as text, so an option with the value 7 is found for "7". With no
  // match, or no options at all, the text itself is shown, which covers plain text columns.
  return column.options?.find((option) => String(option.value) === text)?.label ?? text;
}
