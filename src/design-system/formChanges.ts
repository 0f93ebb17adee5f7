// Knows whether a person changed anything in a window, so that closing it never loses work unasked.
import { type FocusEvent, useRef } from "react";

const controls = "input, select, textarea, [data-modal-value]";

type ChangeWatch = {
  /** Put it on the element around the form. */
  onFocusCapture: (event: FocusEvent) => void;
  hasChanges: () => boolean;
};

/** Remembers each control's value when it is first entered, and compares it when asked. */
export function useFormChanges(): ChangeWatch {
  const originals = useRef(new Map<Element, string>());
  return {
    onFocusCapture({ target }) {
      const isControl = target.matches(controls) && !target.closest('[data-modal-ignore-dirty="true"]');
      if (isControl && !originals.current.has(target)) originals.current.set(target, readControlValue(target));
    },
    hasChanges: () =>
      [...originals.current].some(
        ([control, original]) => control.isConnected && readControlValue(control) !== original,
      ),
  };
}

export function readControlValue(control: Element): string {
  if (control instanceof HTMLElement && control.dataset.modalValue !== undefined) return control.dataset.modalValue;
  if (control instanceof HTMLSelectElement && control.multiple) {
    return JSON.stringify([...control.selectedOptions].map((option) => option.value));
  }
  if (control instanceof HTMLInputElement) {
    if (control.type === "checkbox" || control.type === "radio") return control.checked ? "1" : "0";
    if (control.type === "file") {
      const files = [...(control.files ?? [])];
      return JSON.stringify(files.map((file) => [file.name, file.size, file.type, file.lastModified]));
    }
  }
  return "value" in control ? String(control.value ?? "") : "";
}
