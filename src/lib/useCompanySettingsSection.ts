// Some fields of the company's profile as one settings page edits them: only what was changed there is saved.
import { useQuery } from "@tanstack/react-query";
import { useRef, useState } from "react";
import { useWorkspaceDirtyState } from "../components/shell/unsavedWork.js";
import { translate } from "../i18n/useTranslate.js";
import { messageOf } from "./apiErrors.js";
import { getJson, sendJson } from "./apiRequest.js";

/**
 * Lays what was typed over the company's profile and sends back only the fields that differ from
 * it. The query fills company first, setField collects edits in changes, and save sends them and
 * puts the server's answer in place of the query's data. The draft is worked out anew on each
 * render, so profile and edits are never mixed in state. A failed save keeps the edits, and retry
 * drops them and reads again.
 */
type CompanyProfile = { id: number };

/** The fields are named once by the page; `Profile` says what they hold. */
export function useCompanySettingsSection<Profile extends object>(fields: readonly (keyof Profile & string)[]) {
  type Company = Profile & CompanyProfile;
  const { data, error, isFetching, refetch } = useQuery({
    queryKey: ["company-settings"],
    queryFn: () => getJson<Company>("/settings/company"),
  });
  // The answer to the last save. It goes before the query's data until retry clears it.
  const [saved, setSaved] = useState<Company | null>(null);
  const [changes, setChanges] = useState<Partial<Profile>>({});
  const [saving, setSaving] = useState(false);
  // A ref changes at once, while saving changes only with the next render, so a second call in
  // between is still turned away.
  const isSaving = useRef(false);
  const [outcome, setOutcome] = useState({ error: "", message: "" });

  const company = saved ?? data ?? null;
  // Compared as JSON text, so lists and objects count by content. A name changed from "A" to "B"
  // and back to "A" is still in changes but is not sent.
  const changed = fields.filter(
    (field) => field in changes && JSON.stringify(changes[field]) !== JSON.stringify(company?.[field]),
  );
  const dirty = company !== null && changed.length > 0;
  useWorkspaceDirtyState(dirty);

  const setField = <Name extends keyof Profile & string>(field: Name, value: Profile[Name]) => {
    // What is typed while a save runs would be lost to its answer.
    if (isSaving.current) return;
    // A field outside the list would show in the draft but be left out of every save, so it is
    // refused at once.
    if (!fields.includes(field)) throw new Error(`Unknown company section field: ${field}`);
    setOutcome({ error: "", message: "" });
    setChanges((current) => ({ ...current, [field]: value }));
  };
  const save = async (): Promise<boolean> => {
    if (!company || !dirty || isSaving.current) return false;
    isSaving.current = true;
    setSaving(true);
    setOutcome({ error: "", message: "" });
    try {
      const body = Object.fromEntries(changed.map((field) => [field, changes[field]]));
      setSaved(await sendJson<Company>("PUT", "/settings/company", { legalEntityId: company.id, ...body }));
      // The edits go only after the answer has arrived, so a request that throws leaves them in
      // the draft.
      setChanges({});
      setOutcome({ error: "", message: translate("Changes saved.") });
      return true;
    } catch (failure) {
      setOutcome({ error: messageOf(failure, translate("Save failed")), message: "" });
      return false;
    } finally {
      isSaving.current = false;
      setSaving(false);
    }
  };
  return {
    company,
    draft: company && { ...company, ...changes },
    original: company,
    dirty,
    loading: isFetching && !company,
    saving,
    error: outcome.error || (error ? messageOf(error, translate("Could not load company settings")) : ""),
    message: outcome.message,
    setField,
    save,
    /** Reads the profile again and gives up what was typed. */
    retry: async () => {
      setSaved(null);
      setChanges({});
      setOutcome({ error: "", message: "" });
      await refetch();
    },
  };
}
