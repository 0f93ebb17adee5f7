// Yes or no, and one of a few: check box, radio buttons, switch, and a row of segments.
import { type InputHTMLAttributes, type ReactNode, useEffect, useId, useRef } from "react";
import { useUiLanguage } from "../i18n/uiLanguage.js";
import { formatLocaleNumber } from "../lib/moneyFormat.js";
import { classNames } from "./classNames.js";
import { useFieldControlProps } from "./fieldContext.js";

/**
 * Wraps native checkbox and radio inputs in drawn shapes, so that the browser keeps handling keys,
 * focus and checking. The drawn marks hold no state and follow the input through CSS alone. The
 * radio groups and the switch take their value from the caller and only report changes, so nothing
 * moves until the caller passes the new value back. Labels enclose their input, which makes the
 * text clickable as well.
 */
type CheckboxProps = Omit<InputHTMLAttributes<HTMLInputElement>, "type"> & {
  label?: ReactNode;
  /** Some of what it stands for is chosen, not all. */
  indeterminate?: boolean;
};

/**
 * The word peer lets the marks react to the input's state. It reaches later siblings only, so each
 * mark has to follow its input inside the same parent.
 */
const boxClasses = classNames(
  "peer size-3.75 shrink-0 appearance-none border border-field bg-page transition-colors duration-120",
  "checked:border-accent checked:bg-accent indeterminate:border-accent indeterminate:bg-accent disabled:opacity-50",
);
/**
 * The tick lies over the input and lets the pointer through, so that a click on it still reaches
 * the box.
 */
const markClasses = "pointer-events-none absolute text-on-accent opacity-0 peer-checked:opacity-100";

export function Checkbox({ label, indeterminate = false, className, ...given }: CheckboxProps) {
  const box = useRef<HTMLInputElement>(null);
  const props = useFieldControlProps(given);
  // The mixed state exists only as a DOM property, without an HTML attribute, so it is written to
  // the element after mounting and whenever the prop changes.
  useEffect(() => {
    if (box.current) box.current.indeterminate = indeterminate;
  }, [indeterminate]);
  // The class name goes to the input when there is no label, and to the label otherwise, never to
  // both. A box that is both checked and mixed shows the dash, because the tick hides itself then.
  const control = (
    <span className="relative inline-flex items-center justify-center">
      <input
        {...props}
        ref={box}
        type="checkbox"
        className={classNames(boxClasses, "rounded-badge", !label && className)}
      />
      <svg
        viewBox="0 0 15 15"
        className={classNames(markClasses, "size-3.75 peer-indeterminate:hidden")}
        aria-hidden="true"
      >
        <path d="m4 7.8 2.5 2.5L11 5.4" fill="none" stroke="currentColor" strokeWidth="1.8" />
      </svg>
      <span className="pointer-events-none absolute hidden h-0.5 w-1.75 bg-on-accent peer-indeterminate:block" />
    </span>
  );
  // Without a label the bare box has no text of its own, so the caller has to name it, for
  // instance with aria-label.
  return label ? <Labelled className={className} control={control} label={label} /> : control;
}

type RadioGroupProps<Value extends string> = {
  legend: string;
  value: Value;
  /**
   * The value is also the React key, so it must be unique within the group.
   */
  options: readonly { value: Value; label: ReactNode; disabled?: boolean }[];
  /**
   * A click on the option that is already checked fires no change event, so this reports only a
   * different choice.
   */
  onChange: (value: Value) => void;
  className?: string;
};

export function RadioGroup<Value extends string>({
  legend,
  value,
  options,
  onChange,
  className,
}: RadioGroupProps<Value>) {
  // Radio buttons of one name exclude each other. A generated name keeps two groups on the same
  // page apart.
  const name = useId();
  return (
    <fieldset className={classNames("flex flex-wrap gap-x-4 gap-y-1.5", className)}>
      <legend className="sr-only">{legend}</legend>
      {options.map((option) => (
        <Labelled
          key={option.value}
          label={option.label}
          control={
            <span className="relative inline-flex items-center justify-center">
              <input
                type="radio"
                name={name}
                checked={option.value === value}
                disabled={option.disabled}
                onChange={() => onChange(option.value)}
                className={classNames(boxClasses, "rounded-full")}
              />
              <span className="pointer-events-none absolute hidden size-1.25 rounded-full bg-on-accent peer-checked:block" />
            </span>
          }
        />
      ))}
    </fieldset>
  );
}

type SwitchProps = {
  checked: boolean;
  onChange: (checked: boolean) => void;
  label: ReactNode;
  disabled?: boolean;
  className?: string;
};

export function Switch({ checked, onChange, label, disabled, className }: SwitchProps) {
  // The sizes depend on each other: the track is 6.5 wide and the knob 2.75. Switched on, the knob
  // starts at 3.25 and leaves 6.5 - 3.25 - 2.75 = 0.5 at the end, the same gap it has at the start
  // when off. Positions count from the start edge, so the switch mirrors itself in right-to-left
  // languages.
  return (
    <Labelled
      className={className}
      label={label}
      control={
        <span className="relative inline-flex items-center">
          <input
            type="checkbox"
            role="switch"
            aria-checked={checked}
            checked={checked}
            disabled={disabled}
            onChange={(event) => onChange(event.target.checked)}
            className="peer h-3.75 w-6.5 shrink-0 appearance-none rounded-full bg-field transition-colors duration-120 checked:bg-accent disabled:opacity-50"
          />
          <span className="pointer-events-none absolute start-0.5 size-2.75 rounded-full bg-on-accent transition-[inset-inline-start] duration-120 peer-checked:start-3.25" />
        </span>
      }
    />
  );
}

/**
 * Shares everything with the radio group except the options: a segment may carry a count, but
 * cannot be disabled on its own.
 */
type SegmentsProps<Value extends string> = Omit<RadioGroupProps<Value>, "options"> & {
  options: readonly { value: Value; label: ReactNode; count?: number }[];
  /** Joined in one frame, as a choice in a form; apart from each other, as filters above a list. */
  framed?: boolean;
};

/** One of a few, side by side: ready-made filters with their counts, or a short choice in a form. */
export function Segments<Value extends string>({
  legend,
  value,
  options,
  onChange,
  framed = false,
  className,
}: SegmentsProps<Value>) {
  const name = useId();
  // The radio inputs are hidden from sight but not removed, so arrow keys and screen readers still
  // work on them. The label draws the checked state and the focus ring for its input through the
  // has- classes.
  return (
    <fieldset
      className={classNames(
        "flex h-7.5 shrink-0",
        framed ? "w-fit divide-x divide-field overflow-hidden rounded-control border border-field" : "gap-0.5",
        className,
      )}
    >
      <legend className="sr-only">{legend}</legend>
      {options.map((option) => (
        <label
          key={option.value}
          className={classNames(
            "flex items-center gap-1.5 px-2.5 whitespace-nowrap text-ink-2 transition-colors duration-120 hover:bg-hover",
            "has-checked:bg-press has-checked:font-semibold has-checked:text-ink",
            "has-focus-visible:outline-2 has-focus-visible:-outline-offset-2 has-focus-visible:outline-accent-text",
            !framed && "rounded-control",
          )}
        >
          <input
            type="radio"
            name={name}
            checked={option.value === value}
            onChange={() => onChange(option.value)}
            className="sr-only"
          />
          {option.label}
          {option.count !== undefined && <Count value={option.count} />}
        </label>
      ))}
    </fieldset>
  );
}

/**
 * Zero is shown too, since Segments leaves the count out only when it is undefined.
 */
function Count({ value }: { value: number }) {
  const { locale } = useUiLanguage();
  return <span className="font-normal text-ink-3 tabular-nums">{formatLocaleNumber(value, locale)}</span>;
}

/**
 * Nesting ties the text to the control without an id, so the control passed in should hold exactly
 * one input.
 */
function Labelled({ control, label, className }: { control: ReactNode; label: ReactNode; className?: string }) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is passed in
    <label className={classNames("inline-flex items-center gap-2 pointer-coarse:min-h-9", className)}>
      {control}
      <span>{label}</span>
    </label>
  );
}
