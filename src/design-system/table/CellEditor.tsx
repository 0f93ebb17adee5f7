// Changes one cell in its place. Enter and Tab keep what was typed, Escape does not.
import { type KeyboardEvent, useRef, useState } from "react";
import { readTypedAmount } from "../../lib/typedAmount.js";
import { ChoiceSelect } from "../ChoiceSelect.js";
import { classNames } from "../classNames.js";
import { isRightAligned, type TableColumn } from "./tableColumn.js";

type CellEditorProps<Row> = {
  column: TableColumn<Row>;
  /** What the editor begins with. */
  text: string;
  label: string;
  /** Gets the key that ended the edit, to go on from there. */
  onCommit: (value: unknown, key?: KeyboardEvent) => void;
  onCancel: () => void;
};

export function CellEditor<Row>({ column, text, label, onCommit, onCancel }: CellEditorProps<Row>) {
  const [typed, setTyped] = useState(text);
  const isSettled = useRef(false);
  const isNumber = column.editType === "number";
  const commit = (value: unknown, key?: KeyboardEvent) => {
    // Closing the editor also takes the focus from it, which must not count as a second answer.
    if (isSettled.current) return;
    isSettled.current = true;
    onCommit(value, key);
  };
  const cancel = () => {
    isSettled.current = true;
    onCancel();
  };
  if (column.editType === "select") {
    return (
      <span ref={openList} className="contents">
        <ChoiceSelect
          aria-label={label}
          value={text}
          options={(column.editOptions ?? []).map((option) => ({ ...option, value: String(option.value) }))}
          onChange={(value) => commit(column.editOptions?.find((option) => String(option.value) === value)?.value)}
          className="h-full rounded-none border-0"
          onKeyDown={(event) => {
            event.stopPropagation();
            if (event.currentTarget.getAttribute("aria-expanded") === "true") return;
            if (event.key === "Escape") cancel();
            else if (event.key === "Tab") commit(text, event);
          }}
        />
      </span>
    );
  }
  const value = () => (isNumber && typed.trim() !== "" ? toNumber(typed) : typed);
  return (
    <input
      // biome-ignore lint/a11y/noAutofocus: the person has just opened this cell to write in it
      autoFocus
      aria-label={label}
      autoComplete="off"
      inputMode={isNumber ? "decimal" : undefined}
      dir={isNumber ? "ltr" : undefined}
      value={typed}
      onFocus={(event) => event.target.value === text && text.length !== 1 && event.target.select()}
      onChange={(event) => setTyped(event.target.value)}
      onBlur={() => commit(value())}
      onKeyDown={(event) => {
        event.stopPropagation();
        if (event.nativeEvent.isComposing) return;
        if (event.key === "Escape") cancel();
        else if (event.key === "Enter" || event.key === "Tab") commit(value(), event);
        else return;
        event.preventDefault();
      }}
      className={classNames("size-full bg-page px-2.5 text-ink outline-none", isRightAligned(column) && "money")}
    />
  );
}

/** Whoever opens a cell with a few choices wants to see them. */
function openList(element: HTMLElement | null): void {
  const button = element?.querySelector("button");
  button?.focus();
  if (button?.getAttribute("aria-expanded") !== "true") button?.click();
}

function toNumber(typed: string): number | string {
  const text = readTypedAmount(typed);
  const number = Number(text);
  return Number.isFinite(number) ? number : text;
}
