// One journal entry: when, why and with which lines, and what can still be done with it.
import { useQuery } from "@tanstack/react-query";
import { Link } from "react-router";
import { RecordHistoryPanel } from "../../components/RecordHistoryPanel.js";
import { useWorkspaceTabLabel } from "../../components/shell/useWorkspaceTabs.js";
import { PageHeader } from "../../design-system/PageHeader.js";
import { PageShell } from "../../design-system/PageShell.js";
import { FailedState, SkeletonRows } from "../../design-system/StateMessage.js";
import { useOpenedWindow } from "../../design-system/useOpenedWindow.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { ApiError } from "../../lib/apiErrors.js";
import { getJson } from "../../lib/apiRequest.js";
import { formatDay } from "../../lib/dateTimeFormat.js";
import { documentSource } from "./documentSource.js";
import { JournalLines } from "./JournalLines.js";
import { JournalWindow } from "./JournalWindow.js";
import type { JournalDraft } from "./journalDraft.js";
import { journalStatus } from "./journalStatus.js";
import type { Journal } from "./journals.js";
import { useJournalActions } from "./useJournalActions.js";

export function JournalPage({ id }: { id: number }) {
  const translate = useTranslate();
  // Starts closed, as no first content is given. It opens when one of the entry's actions hands
  // over a draft, and open itself is passed on below for that.
  const { opened, open, close } = useOpenedWindow<JournalDraft>();
  const { actionsFor } = useJournalActions(open);
  const { data: journal, error, refetch } = useQuery({ queryKey: ["journal", id], queryFn: () => readJournal(id) });
  // A hook must run on every render, so it is called before the entry is there too, with undefined
  // until the number is known.
  useWorkspaceTabLabel(journal?.entryNumber);
  const source = journal && documentSource(journal);
  // The error is tested before the entry. If a later reload fails, the message therefore takes the
  // place of the lines even though the earlier entry is still held, while the header goes on
  // showing it. In the print title empty parts drop out, so an entry without a description is
  // headed by its number and day, with one dot between them.
  return (
    <PageShell variant="report">
      <PageHeader
        eyebrow={<Link to="/gl/journals">{translate("Journal entries")}</Link>}
        title={journal?.entryNumber ?? translate("Journal entry")}
        metadata={
          journal && (
            <>
              <span>{formatDay(journal.postingDate, { year: "always" })}</span>
              {journalStatus(journal)}
              {source && (source.path ? <Link to={source.path}>{source.label}</Link> : <span>{source.label}</span>)}
            </>
          )
        }
        actions={
          journal &&
          actionsFor(journal).map((action) => ({ ...action, variant: action.key === "post" ? "primary" : "outline" }))
        }
      />
      {error ? (
        <FailedState error={error} onRetry={refetch} className="px-5" />
      ) : journal ? (
        <>
          {journal.description && <p className="px-5 py-3">{journal.description}</p>}
          <JournalLines
            journal={journal}
            printTitle={[journal.entryNumber, formatDay(journal.postingDate, { year: "always" }), journal.description]
              .filter(Boolean)
              .join(" · ")}
          />
          <RecordHistoryPanel entityType="journalEntry" entityId={id} className="px-5 py-4" />
        </>
      ) : (
        <SkeletonRows rows={4} className="px-5" />
      )}
      {opened && <JournalWindow key={opened.key} start={opened.content} onClose={close} />}
    </PageShell>
  );
}

/**
 * Asks the register for a list narrowed to one id and takes its first row, so the entry arrives in
 * the same form as in the list. What is thrown here becomes the error of the query, and the page
 * shows it with a way to try again.
 */
async function readJournal(id: number): Promise<Journal> {
  const { rows } = await getJson<{ rows: Journal[] }>(`/gl/journals?register=1&journalId=${id}`);
  // An unknown id is no failure for the request: it brings an empty list. It is turned into an
  // error here, with the status for a missing record, because otherwise the page would have
  // neither an entry nor a reason to show.
  if (!rows[0]) throw new ApiError("There is no such entry in this book.", { status: 404 });
  return rows[0];
}
