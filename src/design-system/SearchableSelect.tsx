// Chooses one of many by typing a few letters: accounts, people, products.
import { type KeyboardEvent, useId, useMemo, useRef, useState } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { classNames } from "./classNames.js";
import { FloatingPanel } from "./FloatingPanel.js";
import type { FieldControlProps } from "./fieldContext.js";
import { Input, type InputProps } from "./Input.js";
import { OpenListIcon } from "./icons.js";
import { OptionList, optionId } from "./OptionList.js";
import { matchOptions, type NormalizedOption, normalizeSelectOptions, type SelectOption } from "./selectOptions.js";

export type SearchableSelectProps = FieldControlProps & {
  value: unknown;
  /** Gets the chosen value as text, and the empty text when the field was emptied. */
  onChange: (value: string) => void;
  options: readonly SelectOption[];
  placeholder?: string;
  /** For lists that the server searches: gets what is typed, and the options are then shown as they come. */
  onSearchChange?: (typed: string) => void;
  disabled?: boolean;
  density?: InputProps["density"];
  className?: string;
  autoFocus?: boolean;
  onKeyDown?: (event: KeyboardEvent<HTMLInputElement>) => void;
};

/**
 * The input keeps the focus throughout, and the list is steered from here by index. Typing narrows
 * the options and opens the list; a choice, leaving the field or Escape ends the typing, after
 * which the input shows the label of the chosen option again.
 */
export function SearchableSelect({
  value,
  onChange,
  options,
  placeholder,
  onSearchChange,
  className,
  onKeyDown,
  ...control
}: SearchableSelectProps) {
  const translate = useTranslate();
  const listId = useId();
  const input = useRef<HTMLInputElement>(null);
  // Null means that nothing was typed and the chosen label is shown. The empty text is different:
  // the user deleted everything, which on leaving can empty the field.
  const [typed, setTyped] = useState<string | null>(null);
  const [isOpen, setIsOpen] = useState(false);
  const [highlighted, setHighlighted] = useState(0);

  const all = useMemo(() => normalizeSelectOptions(options), [options]);
  // Options are compared as text, so a value of 7 finds the option "7", and null or undefined
  // stand for nothing chosen.
  const chosenValue = String(value ?? "");
  const chosen = all.find((option) => option.value === chosenValue);
  // Options searched by the server are not matched again, as that could drop rows the server found
  // by something other than the label.
  const shown = useMemo(
    () => (typed === null || onSearchChange ? all : matchOptions(all, typed)),
    [all, typed, onSearchChange],
  );

  const open = () => {
    // Starts on the chosen option. When it is not among those shown, the search gives -1 and the
    // first row is taken.
    setHighlighted(
      Math.max(
        0,
        shown.findIndex((option) => option.value === chosenValue),
      ),
    );
    setIsOpen(true);
  };
  const close = () => {
    setIsOpen(false);
    setTyped(null);
    // Gives the owner its unfiltered list back, but only if letters were typed; otherwise there is
    // nothing to undo.
    if (typed) onSearchChange?.("");
  };
  // Gets undefined when no option matched, and then just closes. Choosing what is already chosen
  // closes too, without reporting a change.
  const choose = (option: NormalizedOption | undefined) => {
    if (option && !option.disabled && option.value !== chosenValue) onChange(option.value);
    close();
  };
  /** Leaving takes what the typed letters had found, and nothing when everything was deleted. */
  const settle = () => {
    // A required field is not emptied: its typed text is dropped and the old label comes back.
    if (typed === "" && chosenValue && !control.required) onChange("");
    else if (typed) choose(shown[highlighted]);
    close();
  };
  const handleKey = (event: KeyboardEvent<HTMLInputElement>) => {
    // The owner sees each key first and can keep it from the list by preventing its default.
    onKeyDown?.(event);
    // While letters are being composed, as in Japanese, Enter and the arrows belong to the input
    // method. Combinations with Ctrl or Meta are left to shortcuts.
    if (event.defaultPrevented || event.nativeEvent.isComposing || event.ctrlKey || event.metaKey) return;
    // Steps stop at both ends and do not wrap: with 20 options, PageDown from index 15 aims at 23
    // and lands on 19. With none the upper end is -1, and the outer maximum brings the index back
    // to 0.
    const steps: Record<string, number> = { ArrowDown: 1, ArrowUp: -1, PageDown: 8, PageUp: -8 };
    const step = steps[event.key];
    if (step !== undefined) {
      event.preventDefault();
      // The first press only opens the list, with the chosen option highlighted; the next one
      // moves.
      if (!isOpen) open();
      else setHighlighted(Math.max(0, Math.min(shown.length - 1, highlighted + step)));
    } else if (event.key === "Enter" && isOpen) {
      // Keeps Enter from submitting the form around the field. With the list closed it is not
      // caught and submits as usual.
      event.preventDefault();
      choose(shown[highlighted]);
    } else if (event.key === "Escape" && isOpen) {
      event.preventDefault();
      // One press closes just the list and does not reach a window around it. Once the list is
      // closed, Escape passes through.
      event.stopPropagation();
      close();
    } else if (event.key === "Tab" && isOpen) settle();
  };

  return (
    <span className={classNames("relative flex min-w-0", className)}>
      <Input
        {...control}
        ref={input}
        role="combobox"
        autoComplete="off"
        spellCheck={false}
        aria-expanded={isOpen}
        aria-controls={listId}
        aria-autocomplete="list"
        aria-activedescendant={isOpen && shown.length > 0 ? optionId(listId, highlighted) : undefined}
        placeholder={placeholder ?? translate("Type to search…")}
        value={typed ?? chosen?.label ?? ""}
        onChange={(event) => {
          setTyped(event.target.value);
          // The old index would point at some other option in the narrowed list, so the highlight
          // goes to the first.
          setHighlighted(0);
          setIsOpen(true);
          onSearchChange?.(event.target.value);
        }}
        onClick={() => !isOpen && !control.disabled && open()}
        onBlur={() => isOpen && settle()}
        onKeyDown={handleKey}
        className="truncate pe-7"
      />
      <OpenListIcon className="pointer-events-none absolute end-2 top-1/2 -translate-y-1/2 text-ink-3" />
      <FloatingPanel open={isOpen} onClose={close} anchor={input} matchAnchorWidth role="presentation">
        <OptionList
          id={listId}
          options={shown}
          highlighted={highlighted}
          chosen={chosenValue}
          typed={typed ?? ""}
          label={control["aria-label"]}
          onHighlight={setHighlighted}
          onChoose={choose}
        />
      </FloatingPanel>
    </span>
  );
}
