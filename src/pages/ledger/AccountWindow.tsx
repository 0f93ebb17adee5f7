// Opens a new account in the ledger, or changes one.
import { useState } from "react";
import { ChoiceSelect } from "../../design-system/ChoiceSelect.js";
import { Checkbox } from "../../design-system/Choices.js";
import { Field } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { SearchableSelect } from "../../design-system/SearchableSelect.js";
import { TransactionWindow } from "../../design-system/TransactionWindow.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { sendJson } from "../../lib/apiRequest.js";
import { type Account, accountTypes, reportingClasses } from "./accounts.js";

/**
 * Holds an account as text and ticks while it is edited, then turns it back into what the server
 * takes. The two makers of a form, blank or from an account, supply `start`; the window copies it
 * once and works on the copy. Saving checks the needed fields, sends, tells the caller and then
 * closes, and a failure leaves the window open with everything typed. Closing has two steps: the
 * window hides itself first, and the caller hears of it afterwards.
 */
export type AccountForm = {
  /**
   * Decides between the two uses: with an id the account is changed, without one it is created.
   */
  id?: number;
  code: string;
  name: string;
  type: string;
  /**
   * Empty means not classified, since the choice works with text; it goes out as null.
   */
  reportingClass: string;
  /**
   * Text for the same reason: parent 12 is "12" here and the number 12 again when sent, and no
   * parent is "" here and null there.
   */
  parentId: string;
  isPosting: boolean;
  isActive: boolean;
};

export function blankAccount(type = "asset"): AccountForm {
  return { code: "", name: "", type, reportingClass: "", parentId: "", isPosting: true, isActive: true };
}

/**
 * The spread may bring along fields that the form does not name. They do no harm to the request,
 * because saving picks out the ones it sends.
 */
export function accountForm(account: Account): AccountForm {
  return { ...account, reportingClass: account.reportingClass ?? "", parentId: String(account.parentId ?? "") };
}

type AccountWindowProps = {
  start: AccountForm;
  accounts: readonly Account[];
  onSaved: (account: Account) => void;
  onClose: () => void;
};

export function AccountWindow({ start, accounts, onSaved, onClose }: AccountWindowProps) {
  const translate = useTranslate();
  // Kept here so that the window can finish closing before `onClose` is called. A caller that
  // removes it earlier would cut that short.
  const [isOpen, setIsOpen] = useState(true);
  // `start` is only read on the first draw. To edit another account the caller must mount the
  // window afresh.
  const [form, setForm] = useState(start);
  const [error, setError] = useState("");
  // Holds back the "Fill this in" marks until the first attempt to save, so a blank form does not
  // open full of errors.
  const [wasChecked, setWasChecked] = useState(false);
  // Builds on the form of the current draw, so two calls in one event would lose the first. Fields
  // that change together must go into one patch, as the choice of type does.
  const change = (patch: Partial<AccountForm>) => setForm({ ...form, ...patch });
  const { id } = start;

  const save = async () => {
    // Set before the checks, because they return early and the marks are needed just then.
    setWasChecked(true);
    const { reportingClass, parentId, isPosting, isActive } = form;
    const [code, name, type] = [form.code.trim(), form.name.trim(), form.type.trim()];
    // The first gap found becomes the window's message, while the fields mark every missing code
    // or name at once. Spaces alone count as missing, because the values are trimmed first.
    if (!code) return setError(translate("Account code is required."));
    if (!name) return setError(translate("Account name is required."));
    if (!type) return setError(translate("Account type is required."));
    const body = {
      ...{ code, name, type, isPosting, isActive },
      reportingClass: reportingClass || null,
      parentId: Number(parentId) || null,
    };
    // Takes away the message of an earlier attempt while the new one is on its way.
    setError("");
    try {
      const path = "/gl/chart-of-accounts";
      // The caller gets the account as the server returned it, not the form. This comes before
      // closing, so `onSaved` runs ahead of `onClose`.
      onSaved(id ? await sendJson<Account>("PUT", `${path}/${id}`, body) : await sendJson<Account>("POST", path, body));
      setIsOpen(false);
    } catch (failure) {
      setError(
        messageOf(failure, id ? translate("Failed to update account.") : translate("Failed to create account.")),
      );
    }
  };

  // A class belongs to a type by the end of its key: one named "currentAsset" would be offered for
  // "asset". When none fits, the field is not drawn at all.
  const classes = Object.entries(reportingClasses).filter(([key]) => key.toLowerCase().endsWith(form.type));
  // Only accounts of the same type, and never the account itself. Since both lists hang on the
  // type, changing it also clears the class and the parent, which might not fit any more.
  const parents = accounts.filter((other) => other.type === form.type && other.id !== id);
  // Whether something was changed is judged by comparing the two forms as JSON. Typing a letter
  // and deleting it again counts as unchanged, and patches keep the order of the keys, so equal
  // forms give equal text.
  return (
    <TransactionWindow
      open={isOpen}
      size="md"
      dirty={JSON.stringify(form) !== JSON.stringify(start)}
      maximizable={false}
      title={id ? translate("Edit account") : translate("New account")}
      context={id ? start.code : undefined}
      error={error}
      submitLabel={translate("Save account")}
      onSubmit={save}
      onClose={() => setIsOpen(false)}
      onAfterClose={onClose}
    >
      <div className="grid grid-cols-3 gap-3 p-5 max-narrow:grid-cols-2">
        <Field label={translate("Code")} required error={wasChecked && !form.code.trim() && translate("Fill this in")}>
          <Input density="compact" value={form.code} onChange={(event) => change({ code: event.target.value })} />
        </Field>
        <Field
          label={translate("Name")}
          required
          error={wasChecked && !form.name.trim() && translate("Fill this in")}
          className="col-span-2"
        >
          <Input density="compact" value={form.name} onChange={(event) => change({ name: event.target.value })} />
        </Field>
        <Field label={translate("Type")} required>
          <ChoiceSelect
            value={form.type}
            onChange={(type) => change({ type, reportingClass: "", parentId: "" })}
            options={Object.entries(accountTypes).map(([value, text]) => ({ value, label: translate(text) }))}
          />
        </Field>
        {classes.length > 0 && (
          <Field label={translate("Classification")} className="col-span-2">
            <ChoiceSelect
              value={form.reportingClass}
              onChange={(reportingClass) => change({ reportingClass })}
              options={[
                { value: "", label: translate("Not classified") },
                ...classes.map(([value, text]) => ({ value, label: translate(text) })),
              ]}
            />
          </Field>
        )}
        <Field label={translate("Belongs under")} className="col-span-3 max-narrow:col-span-2">
          <SearchableSelect
            density="compact"
            value={form.parentId}
            onChange={(parentId) => change({ parentId })}
            placeholder={translate("No account above it")}
            options={parents.map((other) => ({ value: other.id, label: `${other.code} ${other.name}` }))}
          />
        </Field>
        <div className="col-span-full flex flex-wrap gap-x-5 gap-y-2 pt-1">
          <Checkbox
            label={translate("Journals may post to it")}
            checked={form.isPosting}
            onChange={(event) => change({ isPosting: event.target.checked })}
          />
          <Checkbox
            label={translate("In use")}
            checked={form.isActive}
            onChange={(event) => change({ isActive: event.target.checked })}
          />
        </div>
      </div>
    </TransactionWindow>
  );
}
