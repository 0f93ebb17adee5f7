// Which months are closed to postings, each with the button that locks or opens it again.
import { useQueries, useQuery } from "@tanstack/react-query";
import { type ReactNode, useState } from "react";
import { periodText } from "../../components/PeriodSelector.js";
import { Button } from "../../design-system/Button.js";
import { DataTable } from "../../design-system/DataTable.js";
import { FormError } from "../../design-system/Field.js";
import { LockIcon, UnlockIcon } from "../../design-system/icons.js";
import { PageToolbar } from "../../design-system/PageToolbar.js";
import { translate, useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { getJson, sendJson } from "../../lib/apiRequest.js";
import { useBookSelection } from "../../lib/reportBook.js";
import { useCurrentUser, userHasPrivilege } from "../../lib/session.js";

/**
 * Lists the accounting periods and lets a user with the right privilege lock or unlock them one at
 * a time. The periods come from one request; when a book is chosen, one more request per period
 * fetches that book's lock, and its answer replaces the period's own flag in the rows. A row
 * without an answer has an undefined lock, which shows as unavailable and disables its button. The
 * button sends the opposite of the state on show, together with the chosen book.
 */
type AccountingPeriod = { id: number; name: string; startDate: string; endDate: string; isLocked: boolean };
type BookLock = { code: string; isLocked: boolean };

export function PeriodLocks({ tabs }: { tabs: ReactNode }) {
  const translate = useTranslate();
  const { bookParam, selectedBook } = useBookSelection();
  // Without this privilege the list stays readable, and only the buttons are disabled.
  const mayLock = userHasPrivilege(useCurrentUser(), "settings.manage");
  // Name of the period whose change is under way, or null. While it is set, the buttons of every
  // row are disabled, but only the row of that name shows as busy.
  const [changing, setChanging] = useState<string | null>(null);
  const [problem, setProblem] = useState("");
  const {
    data: periods,
    error,
    refetch,
  } = useQuery({ queryKey: ["periods"], queryFn: () => getJson<AccountingPeriod[]>("/gl/periods") });
  // The empty list stands in until the periods have come, since a hook must run on each render.
  const locksOfBook = useLocksOfBook(periods ?? [], bookParam);
  // Falls back to the code when the book has no name, and stays empty when no book is chosen, so
  // that labels then name none.
  const bookName = bookParam && (selectedBook?.name || bookParam);

  // Takes the state that is wanted, not the present one: true locks the period, false opens it.
  const change = async ({ name }: AccountingPeriod, isLocked: boolean) => {
    setChanging(name);
    setProblem("");
    try {
      const path = `/gl/periods/${encodeURIComponent(name)}/lock`;
      // A null book becomes undefined, which JSON leaves out, so the request then names no book at
      // all.
      await sendJson("PUT", path, { isLocked, book: bookParam ?? undefined });
    } catch (failure) {
      setProblem(messageOf(failure, translate("Could not change period lock")));
    } finally {
      // Runs after a failure too; otherwise the buttons would all stay disabled.
      setChanging(null);
    }
  };
  // Words the action, which is the reverse of the state passed in: a locked month in a book named
  // Tax reads "Unlock period (Tax)".
  const labelOf = (isLocked: boolean) => {
    const label = isLocked ? translate("Unlock period") : translate("Lock period");
    return bookName ? `${label} (${bookName})` : label;
  };
  return (
    <>
      <PageToolbar>{tabs}</PageToolbar>
      <FormError message={problem} className="px-5 pb-2" />
      <DataTable
        tableId="period-locks"
        rows={periods?.map((period) => ({
          ...period,
          // Unknown until the book's own answer is there: the month may be locked in one book and open in another.
          isLocked: bookParam ? locksOfBook.get(period.name) : period.isLocked,
        }))}
        error={error}
        onRetry={refetch}
        searchPlaceholder={false}
        showColumnVisibility={false}
        showExport={false}
        emptyTitle={translate("No periods yet")}
        emptyDescription={translate("A month appears here as soon as something is posted in it.")}
        columns={[
          { key: "name", header: translate("Period"), emphasis: "strong", mobileRole: "primary" },
          {
            key: "startDate",
            header: translate("Days"),
            priority: 2,
            render: ({ startDate, endDate }) => periodText({ from: startDate, to: endDate }),
          },
          {
            key: "isLocked",
            header: translate("Status"),
            mobileRole: "status",
            render: ({ isLocked }) => lockState(isLocked),
          },
          {
            key: "change",
            header: translate("Actions"),
            width: bookName ? 260 : 160,
            sortKey: false,
            // On a phone, too, the button stands beside the days.
            mobileRole: "secondary",
            priority: 1,
            // An unknown lock is worded like an open one, but the button is disabled then, so no
            // change can be sent from a state nobody knows.
            render: (period) => (
              <Button
                variant="plain"
                size="small"
                className="-ms-2"
                icon={period.isLocked ? UnlockIcon : LockIcon}
                disabled={period.isLocked === undefined || !mayLock || changing !== null}
                busy={changing === period.name}
                onClick={() => change({ ...period, isLocked: period.isLocked === true }, !period.isLocked)}
              >
                {labelOf(period.isLocked === true)}
              </Button>
            ),
          },
        ]}
      />
    </>
  );
}

/**
 * Undefined has to be tested first: it is falsy, and would otherwise be shown as open.
 */
function lockState(isLocked: boolean | undefined) {
  if (isLocked === undefined) return <span className="text-ink-3">{translate("Unavailable")}</span>;
  return isLocked ? (
    <span className="font-medium text-warning">{translate("Locked")}</span>
  ) : (
    <span className="text-ink-2">{translate("Open")}</span>
  );
}

/** A parallel book keeps locks of its own, and the server tells them month by month. */
function useLocksOfBook(periods: readonly AccountingPeriod[], book: string | null): ReadonlyMap<string, boolean> {
  // The number of periods changes between renders while the number of hook calls may not, hence
  // one useQueries instead of a query in a loop. Without a book the list is empty and nothing is
  // requested.
  const answers = useQueries({
    queries: (book ? periods : []).map(({ name }) => ({
      queryKey: ["book-locks", name],
      // The answer holds the locks of all books that the server tells for this period, so the key
      // needs no book, and a change of book can use answers already cached.
      queryFn: () => getJson<BookLock[]>(`/gl/periods/${encodeURIComponent(name)}/book-locks`),
    })),
  });
  // Answers stand in the order of the queries, so the index leads back to the period. With two
  // periods of which only the first has answered, the map holds one entry, and looking up the
  // second gives undefined.
  const known = answers.flatMap(({ data }, index): [string, boolean][] => {
    const lock = data?.find(({ code }) => code === book);
    const period = periods[index];
    return lock && period ? [[period.name, lock.isLocked]] : [];
  });
  return new Map(known);
}
