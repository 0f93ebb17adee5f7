// Chooses one of a few, with the keys of a native select.
import { type KeyboardEvent, useId, useMemo, useRef, useState } from "react";
import { foldSearchText } from "../lib/foldSearchText.js";
import { classNames } from "./classNames.js";
import { FloatingPanel } from "./FloatingPanel.js";
import { type FieldControlProps, useFieldControlProps } from "./fieldContext.js";
import { fieldClasses } from "./Input.js";
import { OpenListIcon } from "./icons.js";
import { OptionList, optionId } from "./OptionList.js";
import { type NormalizedOption, normalizeSelectOptions, type SelectOption } from "./selectOptions.js";

/**
 * Draws a button with a floating list and reports a new choice through onChange. Options are
 * normalized to text values for the list, and the picked one is traced back to the caller's own
 * option, so a value need not be text. Clicks and keys both go through open, close and choose,
 * which share isOpen and the highlighted index. That index counts in the normalized list, disabled
 * options included, and -1 means that nothing is highlighted.
 */
export type ChoiceSelectProps<Value> = FieldControlProps & {
  value: Value;
  onChange: (value: Value) => void;
  options: readonly (SelectOption & { value: Value })[];
  placeholder?: string;
  disabled?: boolean;
  controlSize?: "compact" | "default";
  className?: string;
  onKeyDown?: (event: KeyboardEvent<HTMLButtonElement>) => void;
};

/**
 * Keys that follow each other faster than this form one search text; after a longer pause the next
 * key starts a new one.
 */
const typeaheadPauseMs = 650;

export function ChoiceSelect<Value>({
  value,
  onChange,
  options,
  placeholder,
  disabled = false,
  controlSize = "default",
  className,
  onKeyDown,
  ...control
}: ChoiceSelectProps<Value>) {
  // A button element has no required attribute, so it is taken out before the rest is spread.
  const { required: _, ...props } = useFieldControlProps(control);
  const listId = useId();
  const button = useRef<HTMLButtonElement>(null);
  // Kept in a ref because the typed text is never drawn, and the next key must see it at once.
  const typeahead = useRef({ text: "", at: 0 });
  const [isOpen, setIsOpen] = useState(false);
  const [highlighted, setHighlighted] = useState(-1);

  const all = useMemo(() => normalizeSelectOptions(options), [options]);
  // Null and undefined compare as empty text. The lookup in choose converts the same way, and the
  // two must stay alike.
  const chosenValue = String(value ?? "");
  const chosenIndex = all.findIndex((option) => option.value === chosenValue);
  const chosen = all[chosenIndex];

  const open = (index = chosenIndex) => {
    setHighlighted(index);
    setIsOpen(true);
  };
  const close = () => setIsOpen(false);
  const choose = (option: NormalizedOption | undefined) => {
    // Matches by text, so of two options with the values 1 and "1" the first would be reported for
    // both.
    const picked = option && options.find((given) => String(given.value ?? "") === option.value);
    // A disabled option, the current value or no option at all closes the list without a call to
    // onChange.
    if (picked && !option.disabled && option.value !== chosenValue) onChange(picked.value);
    close();
  };
  const handleKey = (event: KeyboardEvent<HTMLButtonElement>) => {
    // The caller's handler goes first and can claim a key with preventDefault. Keys that belong to
    // an input method's composition are left alone too.
    onKeyDown?.(event);
    if (event.defaultPrevented || disabled || event.nativeEvent.isComposing) return;
    // Ctrl and Enter save the window around the list.
    if (event.ctrlKey || event.metaKey) return;
    const { key } = event;
    // Decides what a space means: part of the search text shortly after a letter, otherwise the
    // key that opens the list or chooses.
    const isTyping = typeahead.current.text !== "" && Date.now() - typeahead.current.at < typeaheadPauseMs;
    // Returns before preventDefault, so that the focus still moves on.
    if (key === "Tab") return close();
    if (key === "Escape") {
      // With the list closed, Escape travels on to whatever surrounds the field; with it open, the
      // event stops here and closes the list alone.
      if (!isOpen) return;
      event.stopPropagation();
      close();
    } else if (["ArrowDown", "ArrowUp", "Home", "End"].includes(key)) {
      const from = isOpen ? highlighted : chosenIndex;
      // On a closed list an arrow only opens it at the chosen option, while Home and End open it
      // at the first or last enabled one.
      if (!isOpen && key.startsWith("Arrow")) open();
      else open(nextEnabled(all, key, from));
    } else if (key === "Enter" || (key === " " && !isTyping)) {
      if (isOpen) choose(all[highlighted]);
      else open();
    } else if (key.length === 1 && !event.altKey) {
      typeahead.current = { text: (isTyping ? typeahead.current.text : "") + key, at: Date.now() };
      const found = findByTypeahead(all, typeahead.current.text, isOpen ? highlighted : chosenIndex);
      // Typing moves the highlight and opens the list but does not change the value. Without a
      // match the highlight stays, yet the text is kept and the next key extends it.
      if (found >= 0) open(found);
    } else return;
    // Reached only by keys that were handled. It keeps arrows from scrolling the page, and Enter
    // from also clicking the button, which would toggle the list again.
    event.preventDefault();
  };

  return (
    <>
      <button
        {...props}
        ref={button}
        type="button"
        role="combobox"
        disabled={disabled}
        aria-haspopup="listbox"
        aria-expanded={isOpen}
        aria-controls={listId}
        aria-activedescendant={isOpen && highlighted >= 0 ? optionId(listId, highlighted) : undefined}
        data-modal-value={chosenValue}
        onClick={() => (isOpen ? close() : open())}
        onKeyDown={handleKey}
        className={classNames(
          fieldClasses,
          "flex items-center gap-2 ps-2 pe-1.5 text-start",
          controlSize === "compact" ? "h-6.5" : "h-7.5",
          className,
        )}
      >
        <span className={classNames("min-w-0 flex-1 truncate", !chosen && "text-ink-3")}>
          {chosen?.label ?? placeholder}
        </span>
        <OpenListIcon className="text-ink-3" />
      </button>
      <FloatingPanel open={isOpen} onClose={close} anchor={button} matchAnchorWidth role="presentation">
        <OptionList
          id={listId}
          options={all}
          highlighted={highlighted}
          chosen={chosenValue}
          label={props["aria-label"]}
          onHighlight={setHighlighted}
          onChoose={choose}
        />
      </FloatingPanel>
    </>
  );
}

/** Where a key leads in the list: it stops at the ends and passes over what cannot be chosen. */
function nextEnabled(options: readonly NormalizedOption[], key: string, from: number): number {
  // Keeps positions of the full list. With option 1 of four disabled this is [0, 2, 3]: ArrowDown
  // from 0 gives 2, and from 3 it finds nothing and stays at 3.
  const enabled = options.flatMap((option, index) => (option.disabled ? [] : [index]));
  const [first = -1] = enabled;
  const last = enabled.at(-1) ?? -1;
  // With nothing highlighted, ArrowUp leads to the first option as well. If every option is
  // disabled, the result is -1.
  if (key === "Home" || (from < 0 && key !== "End")) return first;
  if (key === "End") return last;
  if (key === "ArrowDown") return enabled.find((index) => index > from) ?? last;
  return enabled.findLast((index) => index < from) ?? first;
}

/** The same letter again leads to the next option that begins with it. */
function findByTypeahead(options: readonly NormalizedOption[], typed: string, current: number): number {
  const folded = foldSearchText(typed);
  const [letter = ""] = folded;
  // "bb" is "b" repeated and searches for "b", while "be" is searched as it stands.
  const query = folded === letter.repeat(folded.length) ? letter : folded;
  // Starts after the current row and wraps round, trying that row last: with four options and
  // current 1 the order is 2, 3, 0, 1. A current of -1 gives 0, 1, 2, 3.
  const order = [...options.keys()].map((index) => (index + current + 1) % options.length);
  const matches = (index: number) => {
    const option = options[index];
    return query !== "" && option && !option.disabled && foldSearchText(option.label).startsWith(query);
  };
  return order.find(matches) ?? -1;
}
