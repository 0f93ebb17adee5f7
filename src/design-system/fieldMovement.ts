// On a phone, Enter leads through a form field by field, and the keyboard never covers the field it writes in.
import type { KeyboardEvent } from "react";
import { isNarrowLayout } from "../lib/layoutMode.js";
import { runScrollMethod } from "../lib/runScrollMethod.js";

const containers = '[data-ui-modal-region="body"], form, [data-responsive-form]';
const fields =
  'input:not([type="hidden"], [type="checkbox"], [type="radio"], [type="button"], [type="submit"]), select, textarea';

export function revealFieldOnKeyboard({ currentTarget }: { currentTarget: Element }): void {
  if (document.documentElement.dataset.virtualKeyboard === "open") reveal(currentTarget);
}

/** Call it after the owner's own key handler. */
export function moveToNextFieldOnEnter(event: KeyboardEvent<HTMLInputElement>): void {
  const input = event.currentTarget;
  const hasModifier = event.shiftKey || event.ctrlKey || event.metaKey || event.altKey;
  if (event.key !== "Enter" || event.defaultPrevented || event.nativeEvent.isComposing || hasModifier) return;
  if (input.enterKeyHint !== "next" || input.getAttribute("aria-expanded") === "true" || !isNarrowLayout()) return;
  const container = input.closest(containers);
  if (!container) return;
  event.preventDefault();
  const reachable = [...container.querySelectorAll<HTMLInputElement>(fields)].filter(isReachable);
  const next = reachable[reachable.indexOf(input) + 1];
  // After the last field the keyboard on the screen goes away.
  if (!next) input.blur();
  next?.focus({ preventScroll: true });
  if (next) reveal(next);
}

function isReachable(field: HTMLInputElement): boolean {
  const isHidden = field.closest('[hidden], [inert], [aria-hidden="true"]') || field.getClientRects().length === 0;
  return !field.disabled && !field.readOnly && !isHidden;
}

function reveal(element: Element): void {
  runScrollMethod(element, "scrollIntoView", { block: "nearest", inline: "nearest", behavior: "instant" });
}
