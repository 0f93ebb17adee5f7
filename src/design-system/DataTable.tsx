// The one table of the program: every list, register and report shows its records through it.
import { type ReactNode, useContext, useRef, useState } from "react";
import { useWorkspaceDirtyState } from "../components/shell/unsavedWork.js";
import { useTranslate } from "../i18n/useTranslate.js";
import { Button } from "./Button.js";
import { classNames } from "./classNames.js";
import { emptyStateCopy } from "./emptyStateCopy.js";
import { ActionButton } from "./headerActions.js";
import { PagePartsContext, useReportEmptyPage } from "./pageLayout.js";
import { type MenuItem, MenuPanel } from "./ShellDropdownMenu.js";
import { EmptyState, FailedState } from "./StateMessage.js";
import { FootNote } from "./table/TableFoot.js";
import { TableGrid } from "./table/TableGrid.js";
import { TableRecords } from "./table/TableRecords.js";
import { TableToolbar } from "./table/TableToolbar.js";
import type { DataTableProps } from "./table/tableProps.js";
import { useDataTable } from "./table/useDataTable.js";
import { useTableEdits } from "./table/useTableEdits.js";
import { useTableOutput } from "./table/useTableOutput.js";
import { useTableSelection } from "./table/useTableSelection.js";

/**
 * Brings the table hooks together and decides what is on screen: the toolbar, then either records
 * or a grid, a foot note and one shared menu. useDataTable supplies the rows, layout, paging and
 * search state, while selection and unsaved edits come from hooks of their own and meet here. Both
 * views receive the same bundle of props, and a message as their child when there are no rows to
 * show. Export and print take their rows from the same state, with pending edits laid over them
 * through currentRow.
 */
type OpenMenu = { items: readonly MenuItem[]; at: { x: number; y: number } };

export function DataTable<Row>(props: DataTableProps<Row>) {
  const translate = useTranslate();
  const scroller = useRef<HTMLDivElement>(null);
  // Page parts may be absent, so the title and the next step taken from them are optional
  // throughout.
  const parts = useContext(PagePartsContext);
  const table = useDataTable(props, scroller);
  const selection = useTableSelection(props);
  const edits = useTableEdits(props);
  // Each row key in pending counts as unsaved work, so an edit that is saved or dropped has to
  // remove its key.
  useWorkspaceDirtyState(Object.keys(edits.pending).length > 0);
  // One menu serves the whole table: the grid sets its items and position through openMenu, and
  // null closes it.
  const [menu, setMenu] = useState<OpenMenu | null>(null);
  const { keyOf, matching, room, isListPage, state } = table;

  // Lays the edits over a copy and leaves the loaded row untouched: { qty: 2, note: "a" } with
  // pending { qty: 5 } gives { qty: 5, note: "a" }.
  const currentRow = (row: Row): Row => {
    const changes = edits.pending[keyOf(row)];
    return changes ? { ...row, ...changes } : row;
  };
  // Works on the matching rows, not on the items drawn. The title prefers printTitle, while the
  // file name prefers exportFilename and then tableId.
  const output = useTableOutput({
    columns: table.layout.columns,
    rows: matching,
    loadAllRows: props.loadAllRows,
    currentRow,
    title: props.printTitle ?? parts?.head?.title ?? props.exportFilename ?? translate("Data table"),
    tableId: props.tableId,
    totals: table.totals,
    onPrint: props.onPrint,
    fileName: props.exportFilename ?? props.tableId ?? parts?.head?.title ?? "table",
  });
  // Taken from all rows, not just the matching ones, and without their pending edits. A selected
  // key that has no row there drops out, so this list can be shorter than the count in the foot.
  const selectedRows = selection.selected.size > 0 ? table.all.filter((row) => selection.selected.has(keyOf(row))) : [];

  // Without a loading prop, having neither rows nor an error means loading. An explicit false is
  // respected.
  const isLoading = props.loading ?? (!props.rows && !props.error);
  // An error counts as failure only while there are no rows; otherwise the rows stay and the foot
  // reports it.
  const hasFailed = Boolean(props.error) && !props.rows?.length;
  // A search or a filter that hides everything is not emptiness; that case gets the "Nothing
  // found" message and its button.
  const isEmpty =
    !isLoading && !hasFailed && table.all.length === 0 && state.search === "" && state.filters.length === 0;
  // A hook has to run on every render, so the condition is in its argument rather than around the
  // call.
  useReportEmptyPage(isListPage && isEmpty);

  const message = (): ReactNode => {
    if (hasFailed) return <FailedState error={props.error} onRetry={props.onRetry} />;
    if (isEmpty) {
      const nextStep = parts?.head?.nextStep;
      // A given emptyLabel replaces the title and drops the description; emptyTitle and
      // emptyDescription each override one part of the stock copy.
      const copy = emptyStateCopy(props.emptyKind ?? "", nextStep ? {} : { description: "" });
      return (
        <EmptyState
          title={props.emptyLabel ?? props.emptyTitle ?? copy.title}
          description={props.emptyLabel ? undefined : (props.emptyDescription ?? copy.description)}
          action={props.emptyAction ?? (isListPage && nextStep && <ActionButton action={nextStep} variant="primary" />)}
        />
      );
    }
    return (
      <EmptyState
        title={translate("Nothing found")}
        description={translate("No record fits the search and the filters.")}
        action={
          <Button
            onClick={() => {
              // Both are cleared, because either one alone can keep every row hidden.
              state.setSearch("");
              state.setFilters([]);
            }}
          >
            {translate("Show all")}
          </Button>
        }
      />
    );
  };
  // False during loading even if older items exist, which also holds back the foot.
  const hasRows = table.items.length > 0 && !isLoading;
  // A small table inside a page needs a foot only when it has something to say.
  const isSilent =
    !isListPage &&
    !props.summaryLabel &&
    table.paging.total <= table.paging.pageSize &&
    selection.selected.size + Object.keys(edits.pending).length + Object.keys(table.totals).length === 0 &&
    !props.totalsRow &&
    !props.error;
  // Inside a page, 12 rows with a page size of 50 and nothing selected, edited, totalled or failed
  // have no foot; selecting one row brings it back. A list page shows it whenever it has rows.
  const note = hasRows && !isSilent && (
    <FootNote
      paging={table.paging}
      selectedCount={selection.selected.size}
      selectionActions={props.selectionActions?.(selectedRows, selection.clear)}
      onClearSelection={selection.clear}
      edits={edits}
      summaryLabel={props.summaryLabel}
      // Old rows stay on screen when they cannot be read again, and say so.
      staleReason={props.error && hasRows ? props.error : undefined}
      onRetry={props.onRetry}
    />
  );
  const shared = { given: props, table, selection, edits, currentRow, selectedRows, note };
  // For records the foot is drawn below the scrolling box, so it stays in view; the grid receives
  // it through the shared props. On a list page the box fills the height left over, elsewhere it
  // stops at 70% of the window.
  return (
    <section
      data-table-root=""
      data-layout-mode={room.mode}
      aria-label={props.summaryLabel ?? props.printTitle ?? parts?.head?.title}
      className={classNames("flex min-w-0 flex-col", isListPage && "min-h-0 flex-1", props.className)}
    >
      <TableToolbar given={props} table={table} output={output} />
      <div
        ref={scroller}
        className={classNames(
          "relative min-h-0 overflow-auto overscroll-contain border-t border-line-2 [scrollbar-gutter:auto]",
          isListPage ? "flex-1" : "max-h-[70dvh] border-b",
        )}
      >
        {table.showsRecords ? (
          <TableRecords {...shared} scroller={scroller} isLoading={isLoading}>
            {hasRows ? null : message()}
          </TableRecords>
        ) : (
          <TableGrid {...shared} scroller={scroller} isLoading={isLoading} openMenu={setMenu}>
            {hasRows ? null : message()}
          </TableGrid>
        )}
      </div>
      {table.showsRecords && note && <div className="border-t border-line-2 px-4 py-2">{note}</div>}
      <MenuPanel
        open={menu !== null}
        anchor={menu?.at ?? { x: 0, y: 0 }}
        label={translate("Actions")}
        items={menu?.items ?? []}
        focusFirst
        onClose={() => setMenu(null)}
      />
    </section>
  );
}
