// The journal: every entry of the ledger, where it came from, and the place to write one by hand.
import { useQuery } from "@tanstack/react-query";
import { useLocation, useNavigate } from "react-router";
import { Button } from "../../design-system/Button.js";
import { Segments } from "../../design-system/Choices.js";
import { DataTable } from "../../design-system/DataTable.js";
import { AddIcon } from "../../design-system/icons.js";
import { PageHeader } from "../../design-system/PageHeader.js";
import { PageShell } from "../../design-system/PageShell.js";
import { useOpenedWindow } from "../../design-system/useOpenedWindow.js";
import { useServerRows } from "../../design-system/useServerRows.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { getJson } from "../../lib/apiRequest.js";
import { useCurrencyCatalog } from "../../lib/currencyCatalog.js";
import { journalBalance } from "../../lib/journalBalance.js";
import { useAccountingBook } from "../../lib/useAccountingBook.js";
import { useNewRecordRequest } from "../../lib/useNewRecordRequest.js";
import { documentSource } from "./documentSource.js";
import { JournalLines } from "./JournalLines.js";
import { JournalPage } from "./JournalPage.js";
import { JournalWindow } from "./JournalWindow.js";
import { newJournalDraft } from "./journalDraft.js";
import { journalStatus } from "./journalStatus.js";
import { comparableLines, type Journal, journalPath, sharedCurrencyId } from "./journals.js";
import { useJournalActions } from "./useJournalActions.js";

/**
 * A number above 0 in the address opens that one entry, otherwise the register is shown. A missing
 * journalId counts as 0 and a word as NaN, and both fall through to the register.
 */
export function JournalEntriesPage() {
  const { search } = useLocation();
  const journalId = Number(new URLSearchParams(search).get("journalId"));
  return journalId > 0 ? <JournalPage key={journalId} id={journalId} /> : <JournalRegister />;
}

/**
 * "all" is the word for no filter. It is sent to the server as it stands, but is kept out of the
 * address.
 */
type StatusFilter = "all" | Journal["status"];
type RegisterPage = { rows: Journal[]; total: number };

function JournalRegister() {
  const translate = useTranslate();
  const navigate = useNavigate();
  const { search } = useLocation();
  const query = new URLSearchParams(search);
  // The callback names entry, which is declared only further down. That works because it runs
  // later, on a click, when the render is long past that line; calling it while the hook itself
  // runs would throw. The two cannot simply change places, because the window's first content
  // depends on mayWrite from here.
  const { mayWrite, post, actionsFor, justPosted } = useJournalActions((draft) => entry.open(draft));
  const request = useNewRecordRequest();
  const entry = useOpenedWindow(() => (request.isAsked && mayWrite ? newJournalDraft() : null));
  // The filter lives in the address and not in a state of its own, so it outlasts a reload and
  // follows the back button.
  const status = readStatus(query.get("journalStatus"));
  // Rows and loadAllRows are taken out because both must pass through withAmount before the table
  // gets them. The rest goes to the table untouched. The list starts with the highest id, 20
  // entries to a page.
  const { rows, loadAllRows, ...register } = useServerRows<Journal>("/gl/journals", {
    parameters: { register: 1, status },
    defaultSort: { key: "id", dir: "desc" },
    pageSize: 20,
  });
  // The number on the Drafts choice needs a question of its own, because the register's total
  // follows the chosen status. Only the total is used, so a page of one row is enough.
  const { data: drafts } = useQuery({
    queryKey: ["journal-drafts"],
    queryFn: () => getJson<RegisterPage>("/gl/journals?register=1&status=draft&pageSize=1"),
  });
  const worthOf = useJournalAmount();
  // The amount column has no value until it is worked out from the lines. The page on view and the
  // rows from loadAllRows both go through here, so an entry has the same amount in either.
  const withAmount = (journal: Journal) => ({ ...journal, ...worthOf(journal) });

  // Sets nothing directly: it changes the address, and the next render reads the status back from
  // there. Other parameters in the address stay as they are.
  const showStatus = (wanted: StatusFilter) => {
    if (wanted === "all") query.delete("journalStatus");
    else query.set("journalStatus", wanted);
    // A page counted under the old filter may not exist under the new one. From
    // "?page=7&journalStatus=posted", choosing Drafts leads to "?journalStatus=draft", and so back
    // to the first page.
    query.delete("page");
    navigate({ search: query.toString() });
  };
  const close = () => {
    entry.close();
    request.finish();
  };
  // Posting a selection clears it only when post answers with something true. Otherwise the chosen
  // rows stay marked and can be tried again. Without the right to write there is no selection
  // action at all, and no button for a new entry.
  return (
    <PageShell>
      <PageHeader
        eyebrow={translate("General ledger")}
        title={translate("Journal entries")}
        actions={[
          mayWrite && {
            label: translate("New journal entry"),
            icon: AddIcon,
            onClick: () => entry.open(newJournalDraft()),
          },
        ]}
      />
      <DataTable
        tableId="journals"
        {...register}
        pageSizeOptions={[20, 50, 100]}
        rows={rows?.map(withAmount)}
        emptyKind="journals"
        searchPlaceholder={translate("Search number, description, date")}
        filters={
          <Segments<StatusFilter>
            legend={translate("Status")}
            value={status}
            onChange={showStatus}
            options={[
              { value: "all", label: translate("All") },
              { value: "draft", label: translate("Drafts"), count: drafts?.total },
              { value: "posted", label: translate("Posted") },
            ]}
          />
        }
        loadAllRows={async () => (await loadAllRows()).map(withAmount)}
        onOpen={({ id }) => navigate(journalPath(id))}
        rowActions={actionsFor}
        rowClassName={({ id }) => (justPosted.includes(id) ? "bg-positive-soft!" : undefined)}
        renderDetails={(journal) => <JournalLines journal={journal} />}
        selectionActions={
          mayWrite
            ? (chosen, clear) => (
                <Button onClick={async () => (await post(chosen)) && clear()}>{translate("Post journals")}</Button>
              )
            : undefined
        }
        columns={[
          { key: "entryNumber", header: translate("Number"), emphasis: "strong", mobileRole: "secondary" },
          { key: "postingDate", header: translate("Date"), type: "date" },
          { key: "description", header: translate("Description"), mobileRole: "primary" },
          {
            key: "source",
            header: translate("Source"),
            sortKey: false,
            emphasis: "quiet",
            priority: 4,
            // An entry without a source document gets an empty cell.
            render: (journal) => documentSource(journal)?.label ?? "",
          },
          {
            key: "status",
            header: translate("Status"),
            type: "status",
            render: journalStatus,
          },
          { key: "amount", header: translate("Amount"), type: "money", total: true },
        ]}
      />
      {entry.opened && <JournalWindow key={entry.opened.key} start={entry.opened.content} onClose={close} />}
    </PageShell>
  );
}

/** What an entry comes to, in the currency of its lines or, when they differ, in the company's own. */
function useJournalAmount() {
  const { selectedBook } = useAccountingBook();
  const currencies = useCurrencyCatalog();
  return ({ lines }: Journal) => {
    const shared = sharedCurrencyId(lines);
    // The amount is the debit side alone, as counting both sides would double it: 100 debit
    // against 100 credit comes to 100. No currency code means the company's own currency. That is
    // the result when the lines share the base currency, and also when what they share is not
    // found in the catalog. Lines that all stand in one other currency give that currency's code.
    return {
      amount: journalBalance(comparableLines(lines)).debit,
      currencyCode:
        shared === selectedBook?.baseCurrency?.id ? undefined : currencies.find(({ id }) => id === shared)?.code,
    };
  };
}

/**
 * The address can be typed by hand, so anything but the two known words, a missing one included,
 * counts as "all" and does not reach the server.
 */
function readStatus(text: string | null): StatusFilter {
  return text === "draft" || text === "posted" ? text : "all";
}
