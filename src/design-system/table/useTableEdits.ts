// What was typed into the cells of a table and is not saved yet. Nothing typed is ever lost to a save that runs or fails.
import { useCallback, useRef, useState } from "react";
import { isRecord } from "../../../lib/isRecord.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import type { RowKey } from "./useTableSelection.js";

/** Row by row, the new value of each changed column. */
export type PendingEdits = Record<string, Record<string, unknown>>;
/** What a page may answer to a save, when only some rows were taken. */
export type SaveOutcome = { savedKeys?: readonly RowKey[]; error?: string };

export type TableEditOptions = {
  /** Saves what was typed. A thrown error or the answer false keeps it all; a `SaveOutcome` names the rows that were taken. */
  onSaveEdits?: (edits: PendingEdits) => unknown;
  onDiscardEdits?: () => void;
};

export function useTableEdits({ onSaveEdits, onDiscardEdits }: TableEditOptions) {
  const translate = useTranslate();
  const [pending, setPending] = useState<PendingEdits>({});
  const [isSaving, setIsSaving] = useState(false);
  const [error, setError] = useState("");
  const latest = useRef(pending);
  const change = useCallback((next: PendingEdits) => {
    latest.current = next;
    setPending(next);
  }, []);

  const save = async () => {
    if (isSaving || !onSaveEdits) return;
    const sent = latest.current;
    setError("");
    setIsSaving(true);
    try {
      const outcome = await onSaveEdits(sent);
      if (outcome === false) throw new Error(translate("Changes were not saved. Review the error and try again."));
      const { savedKeys, error: reason = "" }: SaveOutcome = isRecord(outcome) ? outcome : {};
      change(withoutSaved(latest.current, sent, savedKeys?.map(String) ?? Object.keys(sent)));
      setError(reason);
    } catch (failure) {
      const message = failure instanceof Error ? failure.message : "";
      setError(message || translate("Changes could not be saved. Try again."));
    } finally {
      setIsSaving(false);
    }
  };
  return {
    pending,
    isSaving,
    error,
    canSave: Boolean(onSaveEdits),
    save,
    set: (rowKey: string, columnKey: string, value: unknown) =>
      change({ ...latest.current, [rowKey]: { ...latest.current[rowKey], [columnKey]: value } }),
    discard: () => {
      change({});
      setError("");
      onDiscardEdits?.();
    },
  };
}

export type TableEdits = ReturnType<typeof useTableEdits>;

/** What was typed while the save ran differs from what was sent, and stays. */
export function withoutSaved(current: PendingEdits, sent: PendingEdits, savedKeys: readonly string[]): PendingEdits {
  const rows = Object.entries(current).map(([rowKey, values]): [string, Record<string, unknown>] => {
    if (!savedKeys.includes(rowKey)) return [rowKey, values];
    const left = Object.entries(values).filter(([key, value]) => value !== sent[rowKey]?.[key]);
    return [rowKey, Object.fromEntries(left)];
  });
  return Object.fromEntries(rows.filter(([, values]) => Object.keys(values).length > 0));
}
