// The list under a select: what can be chosen, what helps to choose, and the matched letters in bold.
import { Fragment, type ReactNode, useEffect, useRef } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { classNames } from "./classNames.js";
import { CheckIcon } from "./icons.js";
import type { NormalizedOption } from "./selectOptions.js";

type OptionListProps = {
  id: string;
  /**
   * Given in the order of display. Rows past the first 200 are not drawn but counted in the line
   * at the end, so 230 options give 200 rows and "30 more".
   */
  options: readonly NormalizedOption[];
  /**
   * A position in `options`, while `chosen` is a value. The two are independent: the arrow keys
   * move the one without touching the other.
   */
  highlighted: number;
  chosen: string;
  typed?: string;
  label?: string;
  emptyText?: string;
  onHighlight: (index: number) => void;
  onChoose: (option: NormalizedOption) => void;
};

/** More would only slow the page down: who has so many to choose from types a few letters. */
const mostShown = 200;

/**
 * Holds no state of its own: the owner keeps the highlight and the choice, and hears of both
 * through callbacks. Pressing a row has its default prevented, so the focus stays in the owner's
 * input and its blur handler does not run before the click arrives. Disabled rows neither take the
 * highlight nor can be chosen.
 */
export function OptionList({
  id,
  options,
  highlighted,
  chosen,
  typed = "",
  label,
  emptyText,
  onHighlight,
  onChoose,
}: OptionListProps) {
  const translate = useTranslate();
  const list = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // The id is escaped because a generated one may hold signs, such as a colon, that mean
    // something else in a selector. "nearest" leaves the list still when the row is already in
    // view.
    list.current?.querySelector(`#${CSS.escape(optionId(id, highlighted))}`)?.scrollIntoView({ block: "nearest" });
  }, [id, highlighted]);
  return (
    <div
      ref={list}
      id={id}
      role="listbox"
      tabIndex={-1}
      aria-label={label}
      className="min-h-0 overflow-y-auto overscroll-contain p-1"
    >
      {options.length === 0 && <p className="px-2 py-1.25 text-ink-3">{emptyText ?? translate("Nothing found")}</p>}
      {options.slice(0, mostShown).map((option, index) => (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the keys are handled by the control, which keeps the focus
        <div
          key={option.value}
          id={optionId(id, index)}
          role="option"
          tabIndex={-1}
          aria-selected={option.value === chosen}
          aria-disabled={option.disabled || undefined}
          onPointerMove={() => index !== highlighted && !option.disabled && onHighlight(index)}
          onPointerDown={(event) => event.preventDefault()}
          onClick={() => !option.disabled && onChoose(option)}
          className={classNames(
            "flex min-h-7.5 items-center gap-4 rounded-control px-2 py-1 pointer-coarse:min-h-10",
            option.disabled ? "text-ink-3" : index === highlighted && "bg-accent-soft",
          )}
        >
          <span className="min-w-0 flex-1 truncate">{withMatches(option.label, typed)}</span>
          {option.status !== undefined && <span className="shrink-0 text-ink-3">{option.status}</span>}
          {option.count !== undefined && <span className="money min-w-14 shrink-0">{option.count}</span>}
          {option.value === chosen && <CheckIcon className="text-accent-text" />}
        </div>
      ))}
      {options.length > mostShown && (
        <p className="px-2 py-1.25 text-ink-3">
          {translate("{count} more. Type to narrow the list.", { count: options.length - mostShown })}
        </p>
      )}
    </div>
  );
}

/**
 * The control that keeps the focus builds the same id for `aria-activedescendant`, so both sides
 * must go through this function.
 */
export function optionId(listId: string, index: number): string {
  return `${listId}-${index}`;
}

/**
 * Each typed word is looked for on its own, in any order and without regard to case. "be an" in
 * "Anna Berg" finds "An" at 0 and "Be" at 5, and the label is put together from "An" in bold, "na
 * ", "Be" in bold and "rg".
 */
function withMatches(label: string, typed: string): ReactNode {
  const words = typed.trim().split(/\s+/).filter(Boolean);
  if (words.length === 0) return label;
  // Signs with a meaning in a pattern are escaped, so that "a.b" finds just a real dot and a lone
  // "(" does not throw while someone is typing.
  const pattern = words.map((word) => word.replace(/[.*+?^${}()|[\]\\]/g, "\\$&")).join("|");
  const matches = [...label.matchAll(new RegExp(pattern, "gi"))];
  // No match counts as an end at 0. The first match thus begins its plain text at the start of the
  // label, and a label without matches is shown whole.
  const endOf = (match: RegExpExecArray | undefined) => (match ? match.index + match[0].length : 0);
  return (
    <>
      {matches.map((match, index) => (
        <Fragment key={match.index}>
          {label.slice(endOf(matches[index - 1]), match.index)}
          <strong className="font-semibold">{match[0]}</strong>
        </Fragment>
      ))}
      {label.slice(endOf(matches.at(-1)))}
    </>
  );
}
