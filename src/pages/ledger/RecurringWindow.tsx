// The window in which a journal that repeats is described: how often, and with which lines.
import { useState } from "react";
import { ChoiceSelect } from "../../design-system/ChoiceSelect.js";
import { Checkbox } from "../../design-system/Choices.js";
import { DateInput } from "../../design-system/DateInput.js";
import { Field } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { TransactionLayout } from "../../design-system/TransactionLayout.js";
import { TransactionLineTable } from "../../design-system/TransactionLineTable.js";
import { JournalTotals } from "../../design-system/TransactionTotals.js";
import { TransactionWindow } from "../../design-system/TransactionWindow.js";
import { textsToTranslate, useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { sendJson } from "../../lib/apiRequest.js";
import { validateJournalLines } from "../../lib/journalLines.js";
import { localDate } from "../../lib/localDate.js";
import { showToast } from "../../lib/toasts.js";
import { usePostingAccounts } from "./accounts.js";
import { accountColumn, amountColumns } from "./entryColumns.js";
import { type EntryLine, problemsOfAccounts } from "./lineProblems.js";

/**
 * Collects a new recurring journal in a form and posts it as a template. The form keeps what the
 * inputs deliver, mostly text, and turns it into numbers and nulls only on saving, after the lines
 * and the name have been checked. A failure at any step is shown in the window, which stays open
 * with the entries kept. Success closes it, and the caller hears of that only once the closing is
 * over. The frequencies stand here because the list of templates words them too.
 */
export const frequencies = textsToTranslate({
  daily: "Daily",
  weekly: "Weekly",
  monthly: "Monthly",
  quarterly: "Quarterly",
  yearly: "Yearly",
});
/**
 * Drawn from the keys above, so a frequency added there is at once a choice in the window and has
 * its words in the list.
 */
export type Frequency = keyof typeof frequencies;

/**
 * A function, so that each new line is an object of its own. Amounts are empty text because that
 * is how an untouched input stands.
 */
const blankLine = (): EntryLine => ({ accountId: "", debit: "", credit: "" });

/**
 * Called when a window is mounted, not when the module loads, so the first day is today even if
 * the application has been open since yesterday.
 */
const blankTemplate = () => ({
  name: "",
  frequency: "monthly",
  interval: "1",
  startDate: localDate(),
  endDate: "",
  autoPost: false,
  description: "",
  lines: [] as EntryLine[],
});

export function RecurringWindow({ onClose }: { onClose: () => void }) {
  const translate = useTranslate();
  // Closing takes two steps: this turns false first, and `onClose` follows from `onAfterClose`.
  // Calling `onClose` directly would take the window away before it had closed.
  const [isOpen, setIsOpen] = useState(true);
  // The blank form as it was at opening, kept for comparison: the window counts as dirty once the
  // form differs from it. Typing something and removing it again makes it unchanged.
  const [start] = useState(blankTemplate);
  const [form, setForm] = useState(start);
  const [error, setError] = useState("");
  // Turns true at the first attempt to save and stays so; the line columns receive it, and can
  // hold back their marks until then.
  const [wasChecked, setWasChecked] = useState(false);
  const accounts = usePostingAccounts();
  // Builds on the form of the present render, so fields that change together belong in one patch:
  // of two calls in the same event, the second would undo the first.
  const change = (patch: Partial<typeof form>) => setForm({ ...form, ...patch });

  const save = async () => {
    setWasChecked(true);
    // What remains in `rest` (frequency, first day, posting at once) goes to the server as it
    // stands. A field added to the form joins it unless it is taken out here.
    const { lines, name, interval, endDate, description, ...rest } = form;
    // Problems of the lines and of their accounts are shown together; the name is looked at only
    // when there are none.
    const errors = [...validateJournalLines({ lines }).errors, ...problemsOfAccounts(lines)];
    if (errors.length > 0) return setError(errors.join(" "));
    if (!name.trim()) return setError(translate("Give this recurring transaction a name."));
    // Takes away the message of an earlier attempt before the new one is sent.
    setError("");
    try {
      // Empty inputs get their meaning here: an interval of "" or "0" becomes 1, and an empty end
      // date or description becomes null. Lines without an account are dropped. In the others an
      // empty amount becomes 0, so debit "100" with credit "" is sent as 100 and 0.
      await sendJson("POST", "/gl/recurring", {
        ...rest,
        name: name.trim(),
        interval: Number(interval) || 1,
        endDate: endDate || null,
        payload: {
          description: description.trim() || null,
          lines: lines
            .filter(({ accountId }) => accountId)
            .map((line) => ({
              accountId: Number(line.accountId),
              debit: Number(line.debit),
              credit: Number(line.credit),
            })),
        },
      });
    } catch (failure) {
      // Returning here skips the toast and the closing, so the user can correct the form and save
      // again.
      return setError(messageOf(failure, translate("Create failed")));
    }
    showToast({ title: translate("Recurring transaction saved"), tone: "success" });
    setIsOpen(false);
  };
  return (
    <TransactionWindow
      open={isOpen}
      onClose={() => setIsOpen(false)}
      onAfterClose={onClose}
      dirty={JSON.stringify(form) !== JSON.stringify(start)}
      title={translate("New recurring journal")}
      note={
        form.autoPost
          ? translate("Its journals are posted as soon as they are written.")
          : translate("Its journals wait as drafts until you post them.")
      }
      error={error}
      submitLabel={translate("Save template")}
      onSubmit={save}
    >
      <TransactionLayout
        dates={
          <>
            <Field label={translate("Name")} required>
              <Input density="compact" value={form.name} onChange={(event) => change({ name: event.target.value })} />
            </Field>
            <Field label={translate("Description")} className="col-span-2">
              <Input
                density="compact"
                value={form.description}
                onChange={(event) => change({ description: event.target.value })}
              />
            </Field>
            <div className="flex gap-3">
              <Field label={translate("Repeats")} className="flex-1">
                <ChoiceSelect
                  value={form.frequency}
                  onChange={(frequency) => change({ frequency })}
                  options={Object.entries(frequencies).map(([value, text]) => ({ value, label: translate(text) }))}
                />
              </Field>
              <Field label={translate("Every")} className="w-16">
                <Input
                  density="compact"
                  type="number"
                  min={1}
                  value={form.interval}
                  onChange={(event) => change({ interval: event.target.value })}
                />
              </Field>
            </div>
            <Field label={translate("First on")}>
              <DateInput density="compact" value={form.startDate} onChange={(startDate) => change({ startDate })} />
            </Field>
            <Field label={translate("Ends on")}>
              <DateInput density="compact" value={form.endDate} onChange={(endDate) => change({ endDate })} />
            </Field>
            <Checkbox
              className="col-span-full"
              label={translate("Post the journals at once")}
              checked={form.autoPost}
              onChange={(event) => change({ autoPost: event.target.checked })}
            />
          </>
        }
        items={
          <TransactionLineTable
            label={translate("Journal lines")}
            columns={[accountColumn(accounts, wasChecked), ...amountColumns<EntryLine>(wasChecked)]}
            lines={form.lines}
            onChange={(lines) => change({ lines })}
            makeLine={blankLine}
          />
        }
        totals={<JournalTotals lines={form.lines} />}
      />
    </TransactionWindow>
  );
}
