// Ties a control to the label, the hint and the error of the field around it, so that they are read out together.
import { type AriaAttributes, createContext, useContext } from "react";

export type FieldDescription = {
  controlId: string;
  labelId: string;
  hintId?: string;
  errorId?: string;
  required?: boolean;
  /** Anything but nothing means that the field is wrong. */
  error?: unknown;
};

export type FieldControlProps = Pick<
  AriaAttributes,
  "aria-label" | "aria-labelledby" | "aria-describedby" | "aria-invalid" | "aria-required"
> & { id?: string; required?: boolean };

const FieldContext = createContext<FieldDescription | null>(null);
export const FieldContextProvider = FieldContext.Provider;

/** The control's own properties, completed from the field around it. */
export function useFieldControlProps<Props extends FieldControlProps>(props: Props): Props {
  const field = useContext(FieldContext);
  if (!field) return props;
  const describedBy = mergeIdLists(props["aria-describedby"], field.hintId, field.errorId);
  return {
    ...props,
    id: props.id ?? field.controlId,
    required: props.required ?? (field.required || undefined),
    "aria-required": props["aria-required"] ?? (field.required || undefined),
    "aria-labelledby": props["aria-labelledby"] ?? (props["aria-label"] ? undefined : field.labelId),
    "aria-describedby": describedBy || undefined,
    "aria-invalid": props["aria-invalid"] ?? (field.error ? true : undefined),
  };
}

export function mergeIdLists(...lists: (string | undefined)[]): string {
  return [...new Set(lists.flatMap((list) => list?.split(/\s+/) ?? []).filter(Boolean))].join(" ");
}
