// A field for more than one line; it grows with what is written.
import type { Ref, TextareaHTMLAttributes } from "react";
import { classNames } from "./classNames.js";
import { useFieldControlProps } from "./fieldContext.js";
import { revealFieldOnKeyboard } from "./fieldMovement.js";
import { fieldClasses } from "./Input.js";

type TextAreaProps = TextareaHTMLAttributes<HTMLTextAreaElement> & { ref?: Ref<HTMLTextAreaElement> };

/**
 * className, rows and onFocus are set after the spread, so they win over whatever
 * useFieldControlProps returns under those names. The height follows the text up to max-h-60;
 * beyond that the text scrolls.
 */
export function TextArea({ className, rows = 2, onFocus, ...given }: TextAreaProps) {
  const props = useFieldControlProps(given);
  return (
    <textarea
      {...props}
      rows={rows}
      onFocus={(event) => {
        // The caller's handler runs first, then the field's own reveal, so passing onFocus adds to
        // it.
        onFocus?.(event);
        revealFieldOnKeyboard(event);
      }}
      className={classNames(fieldClasses, "field-sizing-content max-h-60 px-2 py-1.25", className)}
    />
  );
}
