// The actions in the head of a page, as data: which is the next step, and how they are named where room is short.
import type { ReactNode } from "react";
import { Link } from "react-router";
import { Button, type ButtonVariant, buttonClasses } from "./Button.js";
import { type Icon, OpenListIcon } from "./icons.js";
import { type MenuItem, ShellDropdownMenu } from "./ShellDropdownMenu.js";

export type HeaderAction = {
  key?: string;
  label: string;
  shortLabel?: string;
  icon?: Icon;
  /** The address of a page; without one, `onClick` is called. */
  to?: string;
  onClick?: () => unknown;
  /** Without one it is the page's next step, and filled. There is one of these. */
  variant?: Extract<ButtonVariant, "primary" | "outline" | "danger">;
  disabled?: boolean;
  hidden?: boolean;
  keys?: string;
  /** Turns the button into a menu. */
  items?: readonly MenuItem[];
};

export function actionKey(action: HeaderAction, position: number): string {
  return action.key || action.label || String(position);
}

/** "New" for "New invoice"; other labels stay whole. */
export function actionShortLabel({ label, shortLabel }: HeaderAction): string {
  return shortLabel ?? /^(New|Add|Create)(?=\s)/i.exec(label)?.[0] ?? label;
}

/** The same for lists that show the same, though their functions are new with each drawing. */
export function actionsSignature(actions: readonly HeaderAction[]): string {
  return actions
    .map((action, position) =>
      JSON.stringify([
        actionKey(action, position),
        action.label,
        action.shortLabel,
        action.to,
        action.variant,
        action.disabled,
        action.hidden,
        action.items?.map((item) => ("label" in item ? [item.label, "disabled" in item && item.disabled] : item.type)),
      ]),
    )
    .join("|");
}

type ActionButtonProps = { action: HeaderAction; variant?: ButtonVariant; children?: ReactNode };

export function ActionButton({ action, variant = action.variant ?? "primary", children }: ActionButtonProps) {
  const { label, icon: ActionIcon, to, disabled, items, onClick, keys } = action;
  const text = children ?? label;
  if (items) {
    return (
      <ShellDropdownMenu
        label={label}
        items={items}
        align="end"
        disabled={disabled}
        triggerClassName={buttonClasses({ variant })}
      >
        {ActionIcon && <ActionIcon />}
        {text}
        <OpenListIcon className="-me-1" />
      </ShellDropdownMenu>
    );
  }
  if (to !== undefined && !disabled) {
    return (
      <Link to={to} className={buttonClasses({ variant })}>
        {ActionIcon && <ActionIcon />}
        {text}
      </Link>
    );
  }
  return (
    <Button variant={variant} icon={ActionIcon} disabled={disabled} keys={keys} onClick={onClick}>
      {text}
    </Button>
  );
}
