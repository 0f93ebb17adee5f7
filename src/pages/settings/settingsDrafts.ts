// What has been typed in the settings and not saved yet. It waits while the person looks at other settings.
import { createContext, useCallback, useContext, useMemo, useState } from "react";
import { useLocation } from "react-router";

type Draft = {
  /** The page that has the form. */
  page: string;
  changes: Readonly<Record<string, unknown>>;
};
/** By the name of the form. A form without changes has none. */
export type SettingsDrafts = Readonly<Record<string, Draft>>;

type DraftKeeper = { drafts: SettingsDrafts; keep: (form: string, draft: Draft | null) => void };

export const SettingsDraftsContext = createContext<DraftKeeper>({ drafts: {}, keep: () => {} });

export function useDraftKeeper(): DraftKeeper {
  const [drafts, setDrafts] = useState<SettingsDrafts>({});
  const keep = useCallback((form: string, draft: Draft | null) => {
    setDrafts((current) => {
      const { [form]: _, ...others } = current;
      return draft ? { ...others, [form]: draft } : others;
    });
  }, []);
  return useMemo(() => ({ drafts, keep }), [drafts, keep]);
}

const nothing = {};

export function useSettingsDraft(form: string) {
  const { drafts, keep } = useContext(SettingsDraftsContext);
  const { pathname: page } = useLocation();
  const changes = drafts[form]?.changes ?? nothing;
  const setChanges = (next: Readonly<Record<string, unknown>>) =>
    keep(form, Object.keys(next).length > 0 ? { page, changes: next } : null);
  return [changes, setChanges] as const;
}
