// Works out what a table shows: which rows, in which order, under which headings, and in which columns.
import { type RefObject, useContext, useDeferredValue, useMemo, useRef, useState } from "react";
import { isRecord } from "../../../lib/isRecord.js";
import { useWorkspaceTemplate } from "../../lib/appearance/workspaceTemplate.js";
import { readStoredProfile } from "../../lib/session.js";
import { PageLayoutContext } from "../pageLayout.js";
import { useResponsiveLayout } from "../useResponsiveLayout.js";
import { arrangeColumns, type ColumnWidths, type TableDensity } from "./adaptiveTable.js";
import { readField, type TableColumn } from "./tableColumn.js";
import { endInset, menuWidth, rowHeightOf, showColumns, type TableLayout } from "./tableLayout.js";
import type { DataTableProps } from "./tableProps.js";
import { groupRows, selectRows, type TableItem } from "./tableRows.js";
import { columnTotals, totalTexts } from "./tableTotals.js";
import { useTableState } from "./useTableState.js";

/** The key under which the ready-made filter stands among the conditions. */
export const quickFilterKey = "quickFilter";

/**
 * One shared array, so that the memos below see the same rows on each drawing while none have
 * arrived.
 */
const noRows: readonly never[] = [];

/**
 * Rows are filtered and sorted, cut to a page, then grouped and given their detail lines. Columns
 * go their own way: ordered, stripped of hidden ones, then fitted to the room with the shown rows
 * and the totals in view.
 */
export function useDataTable<Row>(props: DataTableProps<Row>, scroller: RefObject<HTMLElement | null>) {
  const { template, baseCurrencyCode } = useWorkspaceTemplate();
  const isListPage = useContext(PageLayoutContext) === "list";
  const room = useResponsiveLayout(scroller);
  // True means the address without a prefix, a text is the prefix, and false keeps the state out
  // of the address. List pages use the address unless told otherwise.
  const urlState = props.urlState ?? isListPage;
  const state = useTableState({
    tableId: props.tableId,
    urlPrefix: urlState === false ? null : urlState === true ? "" : urlState,
    defaultSort: props.defaultSort,
    defaultPageSize: props.pageSize ?? personalPageSize(),
  });
  const { settings } = state.view;
  const [closedGroups, setClosedGroups] = useState<ReadonlySet<string>>(new Set());
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set());

  const all = props.rows ?? noRows;
  // A given total means the rows are already one page, filtered and sorted elsewhere, so they are
  // neither selected nor cut here.
  const isServerPaged = props.totalRows !== undefined;
  const columns = useSameColumns(props.columns);
  // Typing stays quick, since the rows may lag a moment behind the search field.
  const search = useDeferredValue(state.search);
  const quick = state.filters.find(({ key }) => key === quickFilterKey)?.value;
  const quickFilter = props.quickFilters?.find(({ key }) => key === quick);
  const filtersText = JSON.stringify([state.filters, state.sort]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: filters and sort are new objects each time, their text is not
  const matching = useMemo(() => {
    if (isServerPaged) return all;
    const rows = quickFilter ? all.filter(quickFilter.matches) : all;
    return selectRows(rows, columns, { search, filters: state.filters, sort: state.sort });
  }, [all, columns, search, filtersText, isServerPaged, quickFilter?.key]);

  // Without pages, one page holds everything. It is at least 1, so that an empty table does not
  // divide by zero below.
  const pageSize = props.paginate || isServerPaged ? state.pageSize : Math.max(1, matching.length);
  const total = props.totalRows ?? matching.length;
  // Filtering can leave the kept page beyond the end: 53 rows at 25 each make 3 pages, so page 5
  // is shown as page 3, which starts at number 51.
  const page = Math.min(state.page, Math.max(1, Math.ceil(total / pageSize)));
  const firstNumber = (page - 1) * pageSize + 1;
  const shown = useMemo(
    () => (props.paginate && !isServerPaged ? matching.slice(firstNumber - 1, firstNumber - 1 + pageSize) : matching),
    [matching, props.paginate, isServerPaged, firstNumber, pageSize],
  );

  // Always a text, as the set of expanded rows holds texts.
  const keyOf = (row: Row) => String(props.rowKey ? props.rowKey(row) : readField(row, "id"));
  const groupBy = columns.find(({ key }) => key === settings.groupBy);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a row keeps its key
  const items = useMemo(() => {
    // Groups are formed from the shown page alone, so one group can appear again on the next page.
    const lines = groupRows(shown, groupBy, closedGroups);
    if (expanded.size === 0) return lines;
    return lines.flatMap((line): TableItem<Row>[] =>
      line.kind === "row" && expanded.has(keyOf(line.row)) ? [line, { kind: "details", row: line.row }] : [line],
    );
  }, [shown, groupBy, closedGroups, expanded]);

  // The person's own choice goes first, then the page's, then the template's.
  const density: TableDensity =
    settings.density ??
    props.density ??
    (template.density === "ultra" ? "ultra" : template.visualPreferences.tableDensity);
  // An explicit `selectable`, even false, outweighs the presence of actions or a listener.
  const hasSelection = props.selectable ?? Boolean(props.selectionActions ?? props.onSelectionChange);
  const hasMenu = Boolean(props.rowActions);
  const hasNumbers = props.rowNumbers ?? template.tableDisplay.rowNumbers;
  const leadWidth = hasNumbers || hasSelection ? 44 : 10;
  const endWidth = hasMenu ? menuWidth : endInset;
  const metaWidth = leadWidth + endWidth;
  const ordered = useMemo(
    () => orderColumns(columns, settings.columnOrder).filter(({ key }) => !settings.hiddenColumns?.includes(key)),
    [columns, settings.columnOrder, settings.hiddenColumns],
  );
  // Totals cover all matching rows, not just the shown page. Where only one page is at hand, its
  // sum would pass for the whole, so there are none.
  const totals = useMemo(
    () => columnTotals(columns, isServerPaged ? noRows : matching, baseCurrencyCode, props.isVoided),
    [columns, isServerPaged, matching, baseCurrencyCode, props.isVoided],
  );
  // Widths of a drag that still runs. They lie over the kept ones and are not stored until it
  // ends.
  const [dragged, setDragged] = useState<ColumnWidths>({});
  const userWidths = useMemo(() => ({ ...settings.columnWidths, ...dragged }), [settings.columnWidths, dragged]);
  const arrangement = useMemo(() => {
    // What the page gives for a column replaces the computed total. Only texts count for the
    // width; other content is left out.
    const texts = { ...totalTexts(totals), ...props.totalsRow };
    const widest = Object.entries(texts).flatMap(([key, text]) => (typeof text === "string" ? [[key, text]] : []));
    return arrangeColumns(ordered, {
      rows: shown,
      density,
      available: room.width,
      metaWidth,
      userWidths,
      totals: Object.fromEntries(widest),
    });
  }, [ordered, shown, density, room.width, metaWidth, userWidths, totals, props.totalsRow]);
  const layout = useMemo((): TableLayout<Row> => {
    // Widths follow from the kept columns; what is drawn comes from the latest ones, whose functions may know more.
    const latest = arrangement.columns.map(({ key }) => props.columns.find((column) => column.key === key));
    const present = latest.filter((column) => column !== undefined);
    return {
      columns: showColumns(present, arrangement.widths, settings.pinnedColumns ?? {}),
      rowHeight: rowHeightOf(density),
      hasSelection,
      leadWidth,
      hasNumbers,
      hasMenu,
      endWidth,
      hasDetails: Boolean(props.renderDetails),
      isEditable: props.columns.some(({ editable }) => editable),
    };
  }, [
    arrangement,
    props.columns,
    settings.pinnedColumns,
    density,
    hasSelection,
    hasNumbers,
    leadWidth,
    hasMenu,
    endWidth,
    props.renderDetails,
  ]);

  return {
    state,
    room,
    isListPage,
    /** Two lines for each record, where columns have no room. What is typed into cells needs the cells. */
    showsRecords: room.compact && !arrangement.isWhole && !layout.isEditable,
    baseCurrencyCode,
    density,
    all,
    matching,
    shown,
    items,
    layout,
    totals,
    widths: arrangement.widths,
    keyOf,
    paging: { page, pageSize, total, onPage: state.setPage },
    firstNumber,
    quickFilter: quickFilter?.key ?? "",
    expanded,
    toggleDetails: (key: string) => setExpanded(toggled(expanded, key)),
    // `isOpen` is the state wanted. Nothing changes if the group is in it already, so a repeated
    // call does not flip it back.
    toggleGroup: (label: string, isOpen: boolean) =>
      closedGroups.has(label) === isOpen && setClosedGroups(toggled(closedGroups, label)),
    onResize: setDragged,
    onResized: (widths: ColumnWidths) => {
      // `change` replaces `columnWidths` as a whole, so the widths of the other columns must be
      // passed along.
      state.view.change({ columnWidths: { ...settings.columnWidths, ...widths } });
      setDragged({});
    },
  };
}

/**
 * Returns a new set, because React would not draw again for the same one changed in place.
 */
function toggled(set: ReadonlySet<string>, key: string): ReadonlySet<string> {
  const next = new Set(set);
  if (!next.delete(key)) next.add(key);
  return next;
}

function orderColumns<Row>(columns: readonly TableColumn<Row>[], order: readonly string[] = []) {
  // A column missing from the kept order uses its own index, and ties keep the given sequence: a,
  // b, c, d with the order c, a become c, a, b, d.
  const placeOf = ({ key }: TableColumn<Row>, index: number) => (order.includes(key) ? order.indexOf(key) : index);
  return columns
    .map((column, index) => ({ column, place: placeOf(column, index) }))
    .sort((a, b) => a.place - b.place)
    .map(({ column }) => column);
}

/** Pages write their columns anew with each drawing. As long as they say the same, ten thousand rows need no new sorting. */
function useSameColumns<Row>(columns: readonly TableColumn<Row>[]): readonly TableColumn<Row>[] {
  // The text leaves out functions, so columns that differ only in those count as the same, and the
  // older objects with their older functions stay in use for filtering and sorting.
  const kept = useRef({ columns, text: JSON.stringify(columns) });
  if (columns !== kept.current.columns) {
    const text = JSON.stringify(columns);
    if (text !== kept.current.text) kept.current = { columns, text };
  }
  return kept.current.columns;
}

function personalPageSize(): number {
  const preferences = readStoredProfile()?.preferences?.erp;
  const size = isRecord(preferences) ? Number(preferences.pageSize) : 0;
  // A missing, negative or unreadable size fails this comparison, NaN included, and gives 25.
  return size > 0 ? size : 25;
}
