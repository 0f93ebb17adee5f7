// The text field. Its content is selected on focus, so that typing replaces it.
import { type FocusEvent, type InputHTMLAttributes, type ReactNode, type Ref, useId } from "react";
import { useWorkspaceTemplate } from "../lib/appearance/workspaceTemplate.js";
import { classNames } from "./classNames.js";
import { useFieldControlProps } from "./fieldContext.js";
import { moveToNextFieldOnEnter, revealFieldOnKeyboard } from "./fieldMovement.js";

/**
 * Renders one text-like input whose defaults depend on its type: keyboard, writing direction,
 * alignment and Enter key hint. The caller's props first pass through `useFieldControlProps`, and
 * the result is spread on the element before the derived values, so those have the last word but
 * fall back on what was given. Focus and key events go to the caller's handler first and then to
 * the shared field movement.
 */
export type InputProps = InputHTMLAttributes<HTMLInputElement> & {
  ref?: Ref<HTMLInputElement>;
  /** A caption of its own, for a control outside of a `Field`. */
  label?: ReactNode;
  density?: "compact" | "comfortable";
  autoSelectOnFocus?: boolean;
};

const leftToRightTypes = ["number", "email", "url", "tel", "date", "time", "datetime-local", "month", "week"];
const leftToRightModes = ["numeric", "decimal", "tel", "email", "url"];
/**
 * Types that are left out, such as date and time, keep the browser's own behaviour on focus.
 */
const selectableTypes = ["text", "search", "tel", "url", "email", "password", "number"];

/** The look that all controls for one value share. */
export const fieldClasses = classNames(
  "w-full min-w-0 rounded-control border border-field bg-page text-ink transition-[border-color,box-shadow] duration-120",
  "placeholder:text-ink-3 [&[readonly]]:border-line-2 [&[readonly]]:bg-well disabled:border-line-2 disabled:bg-well disabled:text-ink-3",
  "focus:border-accent-text focus:shadow-focus focus:outline-none aria-expanded:border-accent-text",
  "aria-invalid:border-negative",
);

export function Input({ label, density, autoSelectOnFocus = true, className, ...given }: InputProps) {
  const { template } = useWorkspaceTemplate();
  // A density given on the control wins over the one from the workspace template.
  const size = density ?? template.formDisplay.formDensity;
  // `useId` may put colons in its ids, which would need escaping in a CSS selector.
  const ownId = `input-${useId().replaceAll(":", "")}`;
  const props = useFieldControlProps(given);
  const type = props.type ?? "text";
  // An explicit `inputMode` wins. For numbers, a step of 1 or "1" gives "numeric", while 0.01
  // gives "decimal"; a missing step becomes NaN and so gives "decimal" too.
  const inputMode =
    props.inputMode ?? (type === "number" ? (Number(props.step) === 1 ? "numeric" : "decimal") : undefined);
  const isLeftToRight = leftToRightTypes.includes(type) || leftToRightModes.includes(given.inputMode ?? "");
  // The generated id is used only with a caption, because `htmlFor` needs a target. Without
  // either, the element gets no id.
  const id = props.id ?? (label ? ownId : undefined);
  const input = (
    <input
      {...props}
      id={id}
      inputMode={inputMode}
      enterKeyHint={props.enterKeyHint ?? (type === "search" ? "search" : "next")}
      dir={props.dir ?? (isLeftToRight ? "ltr" : undefined)}
      aria-invalid={props["aria-invalid"] || undefined}
      data-ui-control="input"
      data-ui-size={size === "compact" ? "compact" : "default"}
      onFocus={(event) => {
        // The caller's handler must run before `selectContent`: by calling `preventDefault` on the
        // event it can keep the content from being selected.
        props.onFocus?.(event);
        revealFieldOnKeyboard(event);
        if (autoSelectOnFocus) selectContent(event, type);
      }}
      onKeyDown={(event) => {
        props.onKeyDown?.(event);
        moveToNextFieldOnEnter(event);
      }}
      className={classNames(
        fieldClasses,
        size === "compact" ? "h-7.5 px-2" : "h-8.5 px-2.5",
        type === "number" && "text-right tabular-nums",
        className,
      )}
    />
  );
  if (!label) return input;
  return (
    <label htmlFor={id} className="flex flex-col gap-1 text-label text-ink-2">
      {label}
      {input}
    </label>
  );
}

function selectContent(event: FocusEvent<HTMLInputElement>, type: string): void {
  const input = event.currentTarget;
  const isEditable = !input.readOnly && !input.disabled;
  // A read-only field is left alone, since nothing typed could replace its content.
  if (!event.defaultPrevented && isEditable && selectableTypes.includes(type)) input.select();
}
