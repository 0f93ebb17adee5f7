// One form of the settings: what the server holds, what was changed, and what it says when the changes are saved.
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useRef, useState } from "react";
import type { FormField } from "../../design-system/FormFields.js";
import { readField } from "../../design-system/table/tableColumn.js";
import { ApiError, messageOf } from "../../lib/apiErrors.js";
import type { SettingValidation } from "../../lib/settings/settingsEntry.js";
import { validateSettingValue } from "../../lib/settings/settingsValidation.js";
import { useSettingsDraft } from "./settingsDrafts.js";

export type SettingsSource<Values extends object> = {
  /** Names the form, and its fields in links: "company" has "#company-phone". */
  name: string;
  fields: readonly FormField[];
  load: () => Promise<Values>;
  /** Gets the changed fields alone, and answers all that holds afterwards. */
  save: (changes: Partial<Values>, saved: Values) => Promise<Values>;
  /** What to say then. */
  savedText: string;
};

export type SettingsForm<Values extends object = object> = {
  name: string;
  /** Nothing while it loads. */
  values: Values | undefined;
  loadError: unknown;
  retry: () => unknown;
  dirty: boolean;
  saving: boolean;
  errors: Readonly<Record<string, string>>;
  /** What is wrong with no field in particular. */
  problem: string;
  /** Said after a save, until something is changed again. */
  message: string;
  setValue: (key: string, value: unknown) => void;
  discard: () => void;
  /** False when something stands against it. */
  save: () => Promise<boolean>;
};

type Outcome = Pick<SettingsForm, "errors" | "problem" | "message">;

const noOutcome: Outcome = { errors: {}, problem: "", message: "" };

export function useSettingsForm<Values extends object>(source: SettingsSource<Values>): SettingsForm<Values> {
  const queryClient = useQueryClient();
  const queryKey = ["settings-form", source.name];
  const { data: saved, error, refetch } = useQuery({ queryKey, queryFn: source.load });
  const [changes, setChanges] = useSettingsDraft(source.name);
  const [outcome, setOutcome] = useState(noOutcome);
  const [saving, setSaving] = useState(false);
  const isSaving = useRef(false);
  const dirty = Object.keys(changes).length > 0;

  const setValue = (key: string, value: unknown) => {
    // What is typed while a save runs would be lost to its answer.
    if (isSaving.current) return;
    setOutcome((current) => ({ ...noOutcome, errors: without(current.errors, key) }));
    const others = without(changes, key);
    setChanges(isSame(value, readField(saved, key)) ? others : { ...others, [key]: value });
  };
  const save = async (): Promise<boolean> => {
    if (!saved || !dirty || isSaving.current) return false;
    const errors = problemsOf(source.fields, { ...saved, ...changes });
    setOutcome({ ...noOutcome, errors });
    if (Object.keys(errors).length > 0) return false;
    isSaving.current = true;
    setSaving(true);
    try {
      // The draft holds fields of these values alone.
      queryClient.setQueryData(queryKey, await source.save(changes as Partial<Values>, saved));
      setChanges({});
      setOutcome({ ...noOutcome, message: source.savedText });
      return true;
    } catch (failure) {
      const field = refusedField(source.fields, failure);
      const text = messageOf(failure);
      setOutcome({ ...noOutcome, ...(field ? { errors: { [field.key]: text } } : { problem: text }) });
      return false;
    } finally {
      isSaving.current = false;
      setSaving(false);
    }
  };
  return {
    ...outcome,
    name: source.name,
    values: saved && { ...saved, ...changes },
    loadError: saved ? null : error,
    retry: refetch,
    dirty,
    saving,
    setValue,
    discard: () => {
      setChanges({});
      setOutcome(noOutcome);
    },
    save,
  };
}

function without<Value>(record: Readonly<Record<string, Value>>, key: string): Record<string, Value> {
  const { [key]: _, ...others } = record;
  return others;
}

/** An emptied field is the same as one that never had anything. */
function isSame(value: unknown, saved: unknown): boolean {
  const content = (held: unknown) => JSON.stringify(held === "" || held === undefined ? null : held);
  return content(value) === content(saved);
}

const checkedTypes: readonly string[] = ["number", "email", "url", "timezone"] satisfies SettingValidation["type"][];

function problemsOf(fields: readonly FormField[], values: object): Record<string, string> {
  const problems = fields.flatMap(({ key, label, type = "text", required, min, max, maxLength }) => {
    const checked = (checkedTypes.includes(type) ? type : "text") as SettingValidation["type"];
    const validation = { type: checked, required, min, max, maxLength };
    const [problem] = validateSettingValue({ label, validation }, readField(values, key)).errors;
    return problem ? [[key, problem]] : [];
  });
  return Object.fromEntries(problems);
}

/** Servers name what they refuse in their sentence: "City must be …", "Enter a valid phone number …". */
function refusedField(fields: readonly FormField[], failure: unknown): FormField | undefined {
  if (!(failure instanceof ApiError) || failure.status < 400 || failure.status >= 500) return undefined;
  const sentence = wordsOf(String(readField(failure.details, "message") ?? failure.message));
  const nameIn = (field: FormField) =>
    [field.label, field.key].map(wordsOf).find((name) => ` ${sentence} `.includes(` ${name} `))?.length ?? 0;
  return fields.filter((field) => nameIn(field) > 0).sort((first, second) => nameIn(second) - nameIn(first))[0];
}

function wordsOf(text: string): string {
  return text
    .replace(/([a-z])([A-Z])/g, "$1 $2")
    .toLowerCase()
    .replace(/[^\p{L}\d]+/gu, " ")
    .trim();
}
