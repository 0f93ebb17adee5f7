// The button, in the five ranks a screen needs. One filled button on a screen: the next step.
import {
  type ButtonHTMLAttributes,
  type MouseEvent,
  type ReactNode,
  type Ref,
  useEffect,
  useRef,
  useState,
} from "react";
import { formatShortcutLabel } from "../lib/shortcutLabel.js";
import { classNames } from "./classNames.js";
import { CheckIcon, type Icon } from "./icons.js";
import { Spinner } from "./Spinner.js";

export type ButtonVariant = "primary" | "outline" | "plain" | "danger" | "confirmDanger";

export type ButtonProps = Omit<ButtonHTMLAttributes<HTMLButtonElement>, "onClick"> & {
  ref?: Ref<HTMLButtonElement>;
  /** `danger` opens a destructive step, `confirmDanger` carries it out in the confirmation. */
  variant?: ButtonVariant;
  size?: "small" | "normal" | "comfortable";
  icon?: Icon;
  /** The keys that do the same, "Ctrl+Enter". */
  keys?: string;
  busy?: boolean;
  /** What the button says while busy, "Saving". */
  busyLabel?: string;
  /** Shows a tick for a moment when the work is done. */
  confirmDone?: boolean;
  /** A promise keeps the button busy until it settles, so that a second click cannot save twice. */
  onClick?: (event: MouseEvent<HTMLButtonElement>) => unknown;
};

const variants: Record<ButtonVariant, string> = {
  primary: "bg-accent text-on-accent not-disabled:hover:bg-accent-hover not-disabled:active:bg-accent-hover",
  outline: "border border-field bg-page text-ink not-disabled:hover:bg-hover not-disabled:active:bg-press",
  plain: "text-ink-2 not-disabled:hover:bg-hover not-disabled:hover:text-ink not-disabled:active:bg-press",
  danger: "border border-field bg-page text-negative not-disabled:hover:bg-hover not-disabled:active:bg-press",
  confirmDanger: "bg-danger text-on-accent not-disabled:hover:brightness-95 not-disabled:active:brightness-90",
};

const sizes = { small: "h-6.5 px-2 gap-1", normal: "h-7.5 px-3 gap-1.5", comfortable: "h-8.5 px-4 gap-2" };

/** The same look for a link that leads on. */
export function buttonClasses({
  variant = "outline",
  size = "normal",
  className,
}: Pick<ButtonProps, "variant" | "size" | "className">): string {
  return classNames(
    "inline-flex shrink-0 select-none items-center justify-center whitespace-nowrap rounded-control font-semibold no-underline",
    "transition-colors duration-120 disabled:border disabled:border-line-2 disabled:bg-well disabled:text-ink-3",
    "pointer-coarse:min-h-9",
    sizes[size],
    variants[variant],
    className,
  );
}

export function Button({
  variant = "outline",
  size = "normal",
  icon: ButtonIcon,
  keys,
  busy = false,
  busyLabel,
  confirmDone = false,
  type = "button",
  disabled,
  className,
  children,
  onClick,
  ...rest
}: ButtonProps) {
  const { working, done, run } = useClickWork(onClick, confirmDone);
  const isBusy = busy || working;
  const isOnAccent = variant === "primary" || variant === "confirmDanger";
  return (
    <button
      {...rest}
      type={type}
      disabled={disabled}
      aria-busy={isBusy || undefined}
      aria-disabled={isBusy || undefined}
      onClick={isBusy ? (event) => event.preventDefault() : run}
      className={buttonClasses({
        variant,
        size,
        className: classNames(isBusy && isOnAccent && "opacity-80", className),
      })}
    >
      {isBusy ? <Spinner /> : done ? <CheckIcon /> : ButtonIcon && <ButtonIcon />}
      {isBusy && busyLabel ? <BusyLabel label={busyLabel} resting={children} /> : children}
      {keys && (
        <span
          dir="ltr"
          className={classNames("ms-1 text-code font-normal pointer-coarse:hidden", !isOnAccent && "text-ink-3")}
        >
          {formatShortcutLabel(keys)}
        </span>
      )}
    </button>
  );
}

/** A square button that shows only an icon; its label is read aloud and shown on hover. */
export function IconButton({
  icon: ButtonIcon,
  label,
  size = "normal",
  className,
  onClick,
  type = "button",
  ...rest
}: Omit<ButtonProps, "icon" | "children" | "variant" | "keys" | "busyLabel"> & { icon: Icon; label: string }) {
  const { working, run } = useClickWork(onClick, false);
  const { busy, confirmDone: _, ...attributes } = rest;
  const isBusy = busy || working;
  return (
    <button
      {...attributes}
      type={type}
      title={label}
      aria-label={label}
      aria-busy={isBusy || undefined}
      onClick={isBusy ? undefined : run}
      className={classNames(
        "inline-flex shrink-0 items-center justify-center rounded-control text-ink-2 transition-colors duration-120",
        "not-disabled:hover:bg-hover not-disabled:hover:text-ink not-disabled:active:bg-press disabled:opacity-50",
        "pointer-coarse:min-h-9 pointer-coarse:min-w-9",
        size === "small" ? "size-6.5" : size === "comfortable" ? "size-8.5" : "size-7.5",
        className,
      )}
    >
      {isBusy ? <Spinner /> : <ButtonIcon />}
    </button>
  );
}

/** The busy word takes the room of the resting one, so that nothing beside the button moves. */
function BusyLabel({ label, resting }: { label: string; resting: ReactNode }) {
  return (
    <span className="grid text-start">
      <span aria-hidden="true" className="invisible col-start-1 row-start-1">
        {resting}
      </span>
      <span className="col-start-1 row-start-1">{label}</span>
    </span>
  );
}

function useClickWork(onClick: ButtonProps["onClick"], confirmDone: boolean) {
  const [state, setState] = useState<"idle" | "working" | "done">("idle");
  const shown = useRef(true);
  useEffect(() => {
    shown.current = true;
    return () => {
      shown.current = false;
    };
  }, []);
  useEffect(() => {
    if (state !== "done") return;
    const timer = setTimeout(() => setState("idle"), 1400);
    return () => clearTimeout(timer);
  }, [state]);

  function run(event: MouseEvent<HTMLButtonElement>) {
    const result = onClick?.(event);
    if (!(result instanceof Promise)) return;
    setState("working");
    const finish = (next: "idle" | "done") => shown.current && setState(next);
    result.then(
      () => finish(confirmDone ? "done" : "idle"),
      (error) => {
        finish("idle");
        throw error;
      },
    );
  }
  return { working: state === "working", done: state === "done", run };
}
