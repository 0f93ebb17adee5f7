// The window in which a journal entry is written, from the first key to the saved draft without the mouse.
import { useRef, useState } from "react";
import { useNavigate } from "react-router";
import { Money } from "../../components/Money.js";
import { Button } from "../../design-system/Button.js";
import { DateInput } from "../../design-system/DateInput.js";
import { Field } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { TransactionLayout } from "../../design-system/TransactionLayout.js";
import { type LineColumn, TransactionLineTable } from "../../design-system/TransactionLineTable.js";
import { JournalTotals } from "../../design-system/TransactionTotals.js";
import { TransactionWindow } from "../../design-system/TransactionWindow.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { sendJson } from "../../lib/apiRequest.js";
import { useCurrencyCatalog } from "../../lib/currencyCatalog.js";
import { validateJournalLines } from "../../lib/journalLines.js";
import { keepSubmissionAttempt, type SubmissionAttempt } from "../../lib/submissionAttempt.js";
import { showToast } from "../../lib/toasts.js";
import { useFormAutosave } from "../../lib/useFormAutosave.js";
import { usePostingAccounts } from "./accounts.js";
import { accountColumn, amountColumns } from "./entryColumns.js";
import {
  blankLineBeside,
  type DraftLine,
  type JournalDraft,
  journalRequest,
  rememberPostingDate,
} from "./journalDraft.js";
import { comparableLines, type Journal, journalPath, sharedCurrencyId } from "./journals.js";
import { problemsOfAccounts } from "./lineProblems.js";

type JournalWindowProps = { start: JournalDraft; onClose: () => void };

export function JournalWindow({ start, onClose }: JournalWindowProps) {
  const translate = useTranslate();
  const navigate = useNavigate();
  // Closing takes two steps. This turns false first and the window goes away; only then does
  // onAfterClose call the parent's onClose, which removes the component. Calling onClose at once
  // would cut the first step off.
  const [isOpen, setIsOpen] = useState(true);
  // The start is read on the first render only. The parent must give another key to begin with
  // another draft.
  const [draft, setDraft] = useState(start);
  const [error, setError] = useState("");
  // Turns true with the first attempt to save and stays so. The columns receive it, so they can
  // tell a line still being written from one that was already checked.
  const [wasChecked, setWasChecked] = useState(false);
  // Held in a ref because it must outlast a failed save without causing a render.
  const attempt = useRef<SubmissionAttempt>(null);
  const accounts = usePostingAccounts();
  const sharedId = sharedCurrencyId(draft.lines);
  const sharedCurrency = useCurrencyCatalog().find(({ id }) => id === sharedId)?.code;
  // Compared by content, so a change that is typed and then taken back counts as untouched again.
  // A draft that came with lines is untouched too, until something in it differs.
  const isTouched = JSON.stringify(draft) !== JSON.stringify(start);
  // Keeps a copy only while there is something to lose. The test of isOpen matters as well: close
  // clears the copy, and without the test autosave would still be switched on while the window
  // goes away.
  const autosave = useFormAutosave("journal", draft, { enabled: isTouched && isOpen });
  // Builds on the draft of the current render, so fields that change together belong in one patch;
  // of two calls in the same event the second would undo the first.
  const change = (patch: Partial<JournalDraft>) => setDraft({ ...draft, ...patch });

  const close = () => {
    // An untouched window leaves the stored copy alone. It may hold an earlier entry that was
    // offered and not taken up, and looking in should not lose it.
    if (isTouched) autosave.clear();
    setIsOpen(false);
  };
  // The order counts: accounts loaded, lines checked, request sent, and only after an answer the
  // message, the remembered date and the closing. Each failure returns early with its reason, and
  // the window stays open with the draft as written.
  const save = async () => {
    setWasChecked(true);
    setError("");
    // Without the list of accounts nothing is saved. If loading it failed, the reason is that
    // error; if it is still on its way, the user is asked to wait.
    if (!accounts.options) {
      const reason = accounts.error && messageOf(accounts.error);
      return setError(reason || translate("Wait for journal accounts to load before saving."));
    }
    // Both checks run before anything is shown, so the user reads all the problems at once and not
    // one after each attempt.
    const errors = [
      ...validateJournalLines({ lines: comparableLines(draft.lines) }).errors,
      ...problemsOfAccounts(draft.lines),
    ];
    if (errors.length > 0) return setError(errors.join(" "));

    const body = journalRequest(draft);
    // The attempt before is handed in with the new body, and the result goes back into the ref for
    // the next press of Save. Its key travels with the request, by which a server can know a
    // repeated submission from a second entry.
    attempt.current = keepSubmissionAttempt(attempt.current, "journal", body);
    let saved: Journal;
    try {
      saved = await sendJson<Journal>("POST", "/gl/journals", body, { idempotencyKey: attempt.current.key });
    } catch (failure) {
      return setError(messageOf(failure, translate("Failed to create journal")));
    }
    showToast({
      title: translate("Journal saved as draft"),
      message: saved.entryNumber,
      tone: "success",
      action: { label: translate("Show"), onClick: () => navigate(journalPath(saved.id)) },
    });
    // Remembered only once the entry is saved, so a date from a failed or abandoned attempt does
    // not become the remembered one.
    rememberPostingDate(draft.postingDate);
    close();
  };

  // The offer to continue an earlier entry stands only in an untouched window that began without
  // lines, so it cannot replace a draft that came with content or has been worked on. If restoring
  // brings nothing, the present draft stays.
  return (
    <TransactionWindow
      open={isOpen}
      onClose={close}
      onAfterClose={onClose}
      dirty={isTouched}
      title={translate("New journal entry")}
      note={
        autosave.hasRecovery && !isTouched && start.lines.length === 0 ? (
          <span className="flex items-center gap-2">
            {translate("An entry that was not saved is still here.")}
            <Button size="small" onClick={() => setDraft(autosave.restore() ?? draft)}>
              {translate("Continue it")}
            </Button>
          </span>
        ) : (
          translate("Saved as a draft. Posting is a separate step.")
        )
      }
      error={error}
      submitLabel={translate("Save draft")}
      onSubmit={save}
    >
      <TransactionLayout
        details={
          <div className="col-span-full flex gap-3">
            <Field label={translate("Posting date")} className="w-42.5 shrink-0">
              <DateInput
                density="compact"
                value={draft.postingDate}
                onChange={(postingDate) => change({ postingDate })}
                required
              />
            </Field>
            <Field label={translate("Description")} className="flex-1">
              <Input
                density="compact"
                value={draft.description}
                onChange={(event) => change({ description: event.target.value })}
              />
            </Field>
          </div>
        }
        items={
          <TransactionLineTable
            label={translate("Journal lines")}
            columns={useLineColumns(accounts, wasChecked)}
            lines={draft.lines}
            onChange={(lines) => change({ lines })}
            makeLine={() => blankLineBeside(draft.lines)}
          />
        }
        totals={<JournalTotals lines={comparableLines(draft.lines)} currency={sharedCurrency} />}
      />
    </TransactionWindow>
  );
}

/**
 * Calls hooks of its own, though it is used in the middle of the markup above. It must therefore
 * run on every render of the window and not be moved behind a condition.
 */
function useLineColumns(accounts: ReturnType<typeof usePostingAccounts>, wasChecked: boolean): LineColumn<DraftLine>[] {
  const translate = useTranslate();
  const currencies = useCurrencyCatalog();
  // A draft holds the currency id as text and the catalog holds it as a number, so the number is
  // turned into text first: 3 matches "3". A line without a known currency gets no code.
  const codeOf = ({ currencyId }: DraftLine) => currencies.find(({ id }) => String(id) === currencyId)?.code;
  return [
    accountColumn(accounts, wasChecked),
    { key: "memo", label: translate("Memo") },
    ...amountColumns<DraftLine>(
      wasChecked,
      (line, side) => line[side] && <Money value={line[side]} currency={codeOf(line)} />,
    ),
  ];
}
