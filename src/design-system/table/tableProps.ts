// What a page tells a table. Only the columns and the rows are needed; everything else has its usual value.
import type { ReactNode } from "react";
import type { EmptyListKind } from "../emptyStateCopy.js";
import type { MenuItem } from "../ShellDropdownMenu.js";
import type { TableDensity } from "./adaptiveTable.js";
import type { TableColumn } from "./tableColumn.js";
import type { SortCriterion } from "./tableRows.js";
import type { TableEditOptions } from "./useTableEdits.js";
import type { RowKey } from "./useTableSelection.js";

/** A ready-made filter above the list, "Overdue". It shows how many rows it has when `counted`. */
export type QuickFilter<Row> = { key: string; label: string; matches: (row: Row) => boolean; counted?: boolean };

export type DataTableProps<Row> = TableEditOptions & {
  /** Keeps the person's arrangement of the table under this name. */
  tableId?: string;
  columns: readonly TableColumn<Row>[];
  /** Nothing yet while they are on their way. */
  rows: readonly Row[] | null | undefined;
  /** The row's `id` when not given. */
  rowKey?: (row: Row) => RowKey;
  loading?: boolean;
  /** Why the rows could not be read. Rows that are there already stay. */
  error?: unknown;
  onRetry?: () => unknown;
  /** The server searches, sorts and pages, and this is how many rows it has. See `useServerRows`. */
  totalRows?: number;

  /** Opens the record, by a click or Enter. */
  onOpen?: (row: Row) => void;
  /** Takes the click for itself, to show the record beside the table; Enter and a double click still open it. */
  onActivate?: (row: Row, bounds: DOMRect) => void;
  rowActions?: (row: Row) => readonly MenuItem[];
  /** Unfolded below the row. */
  renderDetails?: (row: Row) => ReactNode;
  /** Voided records are struck through and count in no total. */
  isVoided?: (row: Row) => boolean;
  /** The record that is shown beside the table or meant by the page's buttons. */
  isCurrent?: (row: Row) => boolean;
  rowClassName?: (row: Row) => string | undefined;

  /** On when there are `selectionActions`. */
  selectable?: boolean;
  selectedKeys?: readonly RowKey[];
  onSelectionChange?: (keys: RowKey[]) => void;
  /** Buttons in the foot for the chosen rows. */
  selectionActions?: (rows: Row[], clear: () => void) => ReactNode;
  /** Tab on the last cell: a place to add a line. */
  onEndOfGrid?: () => void;

  /** What the search looks for, "Search number or customer"; false for none. */
  searchPlaceholder?: string | false;
  quickFilters?: readonly QuickFilter<Row>[];
  /** Ready-made filters of the page's own, for lists that the server filters. They stay in sight on a phone. */
  filters?: ReactNode;
  toolbarEnd?: ReactNode;

  defaultSort?: SortCriterion;
  paginate?: boolean;
  pageSize?: number;
  pageSizeOptions?: readonly number[];
  /** The prefix of this table's keys in the address; false keeps it out. On for the list of a list page. */
  urlState?: string | boolean;

  density?: TableDensity;
  rowNumbers?: boolean;
  resizableColumns?: boolean;
  /** The button that arranges columns, rows and groups. */
  showColumnVisibility?: boolean;
  showExport?: boolean;
  /** Writes the CSV file in the page's own form. */
  onExportCsv?: () => unknown;
  showPrint?: boolean;
  /** The base name of exported files. */
  exportFilename?: string;
  printTitle?: string;
  /** All rows for files and paper, where the table holds a page of them. */
  loadAllRows?: () => Promise<readonly Row[]>;
  /** Prints in the page's own way. */
  onPrint?: () => unknown;

  /** Totals that the server worked out, by column. Others come from `total: true`. */
  totalsRow?: Record<string, ReactNode>;
  /** What the table holds, "12 tax codes". */
  summaryLabel?: string;
  /** A list whose words are known: "journals", "invoices". Otherwise the page gives its own below. */
  emptyKind?: EmptyListKind;
  emptyTitle?: string;
  emptyDescription?: ReactNode;
  /** One line in place of title and description. */
  emptyLabel?: string;
  /** The page's own next step when not given. */
  emptyAction?: ReactNode;
  className?: string;
};
