// A control with its label above, and below it the help or what is wrong.
import { type FormEvent, type ReactNode, useId, useState } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { classNames } from "./classNames.js";
import { FieldContextProvider } from "./fieldContext.js";
import { ErrorIcon } from "./icons.js";

type FieldProps = {
  label: ReactNode;
  required?: boolean;
  /** One line of help. */
  hint?: ReactNode;
  /** One sentence that says what is wrong. */
  error?: ReactNode;
  /** A link or a small choice at the end of the label's line. */
  aside?: ReactNode;
  className?: string;
  children: ReactNode;
};

export function Field({ label, required = false, hint, aside, className, children, ...given }: FieldProps) {
  const id = useId();
  const { mistake, ...watch } = useMistakeOnSubmit();
  const error = given.error || mistake;
  const ids = { controlId: `${id}control`, labelId: `${id}label`, hintId: `${id}hint`, errorId: `${id}error` };
  return (
    <div {...watch} className={classNames("relative flex min-w-0 flex-col", className)}>
      <label id={ids.labelId} htmlFor={ids.controlId} className="mb-1 truncate text-label text-ink-2">
        {label}
        {required && <span className="text-negative"> *</span>}
      </label>
      <FieldContextProvider
        value={{
          ...ids,
          hintId: hint ? ids.hintId : undefined,
          errorId: error ? ids.errorId : undefined,
          required,
          error,
        }}
      >
        {children}
      </FieldContextProvider>
      {/* After the control, since who types his way through a form wants the next field first. */}
      {aside && <div className="absolute end-0 top-0 text-label text-ink-2">{aside}</div>}
      {error ? (
        <p id={ids.errorId} className="mt-1 text-label text-negative">
          {error}
        </p>
      ) : (
        hint && (
          <p id={ids.hintId} className="mt-1 text-label text-ink-3">
            {hint}
          </p>
        )
      )}
    </div>
  );
}

/** What the browser finds wrong when a form is sent is said here, in the language of the page and not in its own bubble. */
function useMistakeOnSubmit() {
  const translate = useTranslate();
  const [mistake, setMistake] = useState("");
  return {
    mistake,
    onInput: () => setMistake(""),
    onInvalidCapture: (event: FormEvent<HTMLElement>) => {
      const { target } = event;
      if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement)) return;
      event.preventDefault();
      const { validity, type, validationMessage } = target;
      setMistake(
        validity.valueMissing
          ? translate("Fill this in")
          : type === "email"
            ? translate("Enter an email address, like name@example.com.")
            : validationMessage,
      );
      if (target.form?.querySelector("input:invalid, textarea:invalid") === target) target.focus();
    },
  };
}

/** Why a form could not be saved, for the start of its foot. */
export function FormError({ message, className }: { message?: ReactNode; className?: string }) {
  if (!message) return null;
  return (
    <p
      role="alert"
      aria-live="assertive"
      className={classNames("flex animate-fade-in items-start gap-1.5 text-negative", className)}
    >
      <ErrorIcon className="mt-0.5" />
      <span>{message}</span>
    </p>
  );
}
