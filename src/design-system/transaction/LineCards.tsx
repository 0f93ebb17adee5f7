// The lines of a document on a phone: each a small form, one below the other.
import { useTranslate } from "../../i18n/useTranslate.js";
import { Button } from "../Button.js";
import { classNames } from "../classNames.js";
import { Field } from "../Field.js";
import { CloseIcon } from "../icons.js";
import { readField } from "../table/tableColumn.js";
import { LineControl } from "./LineControl.js";
import type { LineColumn } from "./lineColumn.js";

type LineCardsProps<Line> = {
  /**
   * The first column and the text columns take the full width, the others half: a name, an amount
   * and a date make two rows, the last two side by side.
   */
  columns: readonly LineColumn<Line>[];
  lines: readonly Line[];
  /**
   * While true, the card shows its first field alone and no button to remove it. The other fields
   * appear when the answer turns false.
   */
  isBlank: (index: number) => boolean;
  /**
   * Turns the controls into plain text and takes the remove buttons away.
   */
  disabled: boolean;
  setValue: (index: number, key: string, value: string) => void;
  remove: (index: number) => void;
};

/**
 * Keeps no values itself: each control reads from `line` and reports through `setValue` with the
 * line's index. The cards are keyed by that index, so after a removal the next line moves into the
 * card that stays.
 */
export function LineCards<Line extends object>({
  columns,
  lines,
  isBlank,
  disabled,
  setValue,
  remove,
}: LineCardsProps<Line>) {
  const translate = useTranslate();
  return (
    <ol>
      {lines.map((line, index) => {
        const number = index + 1;
        return (
          <li
            // biome-ignore lint/suspicious/noArrayIndexKey: the fields take their values from the line
            key={index}
            aria-label={translate("Line {number}", { number })}
            className="grid grid-cols-2 gap-3 border-b border-line px-5 py-3"
          >
            {columns.map((column, place) =>
              // The empty line at the end begins with what it is about.
              isBlank(index) && place > 0 ? null : (
                <Field
                  key={column.key}
                  label={column.label}
                  error={column.errorOf?.(line)}
                  className={classNames((place === 0 || (column.type ?? "text") === "text") && "col-span-2")}
                >
                  {column.type === "result" || disabled ? (
                    <span>{column.render?.(line) ?? String(readField(line, column.key) ?? "")}</span>
                  ) : (
                    <LineControl column={column} line={line} onChange={(value) => setValue(index, column.key, value)} />
                  )}
                </Field>
              ),
            )}
            {!isBlank(index) && !disabled && (
              <Button
                variant="plain"
                size="small"
                icon={CloseIcon}
                className="-ms-2 justify-self-start"
                onClick={() => remove(index)}
              >
                {translate("Remove line {number}", { number })}
              </Button>
            )}
          </li>
        );
      })}
    </ol>
  );
}
