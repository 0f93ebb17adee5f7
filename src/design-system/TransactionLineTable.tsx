// The lines of a document as a grid that is filled without the mouse. Only the current cell is a field; an empty line waits at the end.
import { useRef } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { classNames } from "./classNames.js";
import { LineCards } from "./transaction/LineCards.js";
import { LineRow } from "./transaction/LineRow.js";
import { amountWidth, hasRule, isNumberColumn, type LineColumn, removeWidth } from "./transaction/lineColumn.js";
import { useLineKeyboard } from "./transaction/useLineKeyboard.js";
import { useResponsiveLayout } from "./useResponsiveLayout.js";

export type { LineColumn } from "./transaction/lineColumn.js";

export type TransactionLineTableProps<Line> = {
  /** What the lines are, read out to those who cannot see them. */
  label?: string;
  columns: readonly LineColumn<Line>[];
  lines: readonly Line[];
  onChange: (lines: Line[]) => void;
  /** An empty line, as the one at the end. */
  makeLine: () => Line;
  /** What else follows from a new value: a product brings its price. */
  changeLine?: (line: Line, key: string, value: string) => Line;
  disabled?: boolean;
};

export function TransactionLineTable<Line extends object>(props: TransactionLineTableProps<Line>) {
  const { columns, lines, onChange, makeLine, disabled = false } = props;
  const translate = useTranslate();
  const region = useRef<HTMLDivElement>(null);
  const { mode } = useResponsiveLayout(region);
  const first = useRef(JSON.stringify(lines));
  const label = props.label ?? translate("Line items");
  const shown = mode === "wide" ? columns : columns.filter(({ isDetail }) => !isDetail);
  const details = columns.filter((column) => !shown.includes(column));

  // A value and the key that ends it come in one event: what follows must know the value before anything is drawn again.
  const latest = useRef(lines);
  latest.current = lines;
  const change = (next: Line[]) => {
    latest.current = next;
    onChange(next);
  };
  const withBlankLine = () => {
    const last = latest.current.at(-1);
    const needsBlank = !disabled && (last === undefined || !isBlankLine(last, makeLine()));
    return needsBlank ? [...latest.current, makeLine()] : latest.current;
  };
  const all = withBlankLine();
  const setValue = (index: number, key: string, value: string) => {
    const current = withBlankLine();
    const line = current[index];
    if (!line || String(Reflect.get(line, key) ?? "") === value) return;
    const next = props.changeLine ? props.changeLine(line, key, value) : { ...line, [key]: value };
    const kept = Math.max(latest.current.length, index + 1);
    change(current.map((other, place) => (place === index ? next : other)).slice(0, kept));
  };
  const remove = (index: number) => change(latest.current.filter((_, place) => place !== index));
  const keyboard = useLineKeyboard({
    table: region,
    lineCount: () => withBlankLine().length,
    columnCount: shown.length,
    isBlank: (index) => isBlankLine(withBlankLine()[index] ?? makeLine(), makeLine()),
    remove,
  });
  const shared = { columns, details, setValue, remove };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a window may have many parts, and this one is worth a name
    <div
      ref={region}
      role="region"
      aria-label={label}
      data-layout-mode={mode}
      data-modal-changed={JSON.stringify(lines) !== first.current || undefined}
      className="flex flex-1 flex-col"
    >
      {mode === "compact" ? (
        <LineCards {...shared} lines={all} isBlank={(index) => index >= lines.length} disabled={disabled} />
      ) : (
        <table className="w-full flex-1 table-fixed border-separate border-spacing-0" onKeyDown={keyboard.onKeyDown}>
          <caption className="sr-only">{label}</caption>
          <colgroup>
            <col style={{ width: 42 }} />
            {shown.map((column) => (
              <col
                key={column.key}
                style={{
                  width:
                    column.width ?? (column.type === "amount" || column.type === "result" ? amountWidth : undefined),
                }}
              />
            ))}
            <col style={{ width: removeWidth }} />
          </colgroup>
          <thead>
            <tr className="text-label text-ink-2">
              <th scope="col" className={headClasses}>
                <span className="sr-only">{translate("Row number")}</span>
              </th>
              {shown.map((column, index) => (
                <th
                  key={column.key}
                  scope="col"
                  className={classNames(
                    headClasses,
                    "truncate px-2.5",
                    isNumberColumn(column) ? "money" : "text-start",
                    hasRule(shown, index) && "border-s border-s-line-2",
                  )}
                >
                  {column.label}
                </th>
              ))}
              <th scope="col" className={headClasses}>
                <span className="sr-only">{translate("Line actions")}</span>
              </th>
            </tr>
          </thead>
          <tbody>
            {all.map((line, index) => (
              <LineRow
                // biome-ignore lint/suspicious/noArrayIndexKey: only the current cell keeps anything, and it goes with its line
                key={index}
                {...shared}
                columns={shown}
                line={line}
                index={index}
                isBlank={index >= lines.length}
                current={keyboard.current?.line === index ? keyboard.current.column : null}
                entry={keyboard.entry.line === index ? keyboard.entry.column : null}
                disabled={disabled}
                onEnter={(column) => keyboard.go(index, column)}
              />
            ))}
            {/* The sheet goes on below the last line, and the money rule with it. */}
            <tr inert>
              <td className="p-0" />
              {shown.map((column, index) => (
                <td key={column.key} className={hasRule(shown, index) ? "border-s border-s-line-2 p-0" : "p-0"} />
              ))}
              <td className="p-0" />
            </tr>
          </tbody>
        </table>
      )}
    </div>
  );
}

const headClasses = "sticky top-0 z-2 h-7.5 border-b border-line bg-well p-0 font-medium";

function isBlankLine<Line extends object>(line: Line, blank: Line): boolean {
  return Object.keys(blank).every(
    (key) => String(Reflect.get(line, key) ?? "") === String(Reflect.get(blank, key) ?? ""),
  );
}
