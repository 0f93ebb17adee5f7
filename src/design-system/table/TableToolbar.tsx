// What stands above the rows: the search, ready-made filters, and the view. Printing and download go into the page's head.
import { useContext, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { useFrameShortcuts } from "../../components/shell/useFrameShortcuts.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { IconButton } from "../Button.js";
import { Segments } from "../Choices.js";
import { DownloadIcon, PrintIcon, SearchIcon } from "../icons.js";
import { PageToolbar } from "../PageToolbar.js";
import { PagePartsContext } from "../pageLayout.js";
import { ShellDropdownMenu } from "../ShellDropdownMenu.js";
import { TableViewMenu } from "./TableViewMenu.js";
import type { DataTableProps } from "./tableProps.js";
import { quickFilterKey, type useDataTable } from "./useDataTable.js";
import type { TableOutput } from "./useTableOutput.js";

/**
 * Draws the bar above the rows from what the page gave and what the table holds. First it settles
 * which tools apply, from explicit props, the kind of page and the room; then it places them.
 * Search text and filters live in the table's state, and only the opened or closed search of a
 * narrow table is kept here. Print, download and the search button go through a portal into the
 * page's slot if there is one, else to the end of the bar.
 */
type TableToolbarProps<Row> = {
  given: DataTableProps<Row>;
  table: ReturnType<typeof useDataTable<Row>>;
  output: TableOutput;
};

export function TableToolbar<Row>({ given, table, output }: TableToolbarProps<Row>) {
  const translate = useTranslate();
  const parts = useContext(PagePartsContext);
  // Matters only in a narrow table, where the search field stays closed until its button is
  // pressed.
  const [isSearching, setIsSearching] = useState(false);
  const { state, room, isListPage, all } = table;
  const isNarrow = room.compact;
  // `filters` takes the place of the ready-made choices when it is given; both are not drawn
  // together.
  const { quickFilters = [], searchPlaceholder, filters, toolbarEnd } = given;
  const searchInput = useRef<HTMLInputElement>(null);
  // False switches the search off and any text switches it on, even an empty one. Without a
  // placeholder, only list pages have it.
  const hasSearch = searchPlaceholder !== false && (searchPlaceholder !== undefined || isListPage);
  // The browser would look only through the rows that are drawn.
  const findKey: Record<string, () => unknown> =
    hasSearch && isListPage && !isNarrow ? { "Ctrl+F": () => searchInput.current?.focus() } : {};
  // Called on every draw, with an empty record if the shortcut does not apply, since a hook must
  // not be called conditionally.
  useFrameShortcuts(findKey);
  // A narrow table keeps the field open while it holds text, so rows are not narrowed by a search
  // nobody can see. With "abc" typed, the button alone does not close it.
  const showsSearch = hasSearch && (!isNarrow || isSearching || state.search !== "");
  const otherFilters = state.filters.filter(({ key }) => key !== quickFilterKey);
  // The page's wish goes before the default of list pages, but a narrow table has no download even
  // if `showExport` is true. Printing follows the same rule.
  const hasExport = (given.showExport ?? isListPage) && !isNarrow;
  const hasPrint = (given.showPrint ?? isListPage) && !isNarrow;
  const hasView = given.showColumnVisibility ?? isListPage;
  const hasSearchButton = hasSearch && isNarrow;
  const tools = (hasExport || hasPrint || hasSearchButton) && (
    <>
      {hasSearchButton && (
        <IconButton
          icon={SearchIcon}
          label={translate("Search")}
          aria-expanded={showsSearch}
          onClick={() => setIsSearching(!isSearching)}
        />
      )}
      {hasPrint && <IconButton icon={PrintIcon} label={translate("Print")} onClick={output.print} />}
      {hasExport && (
        <ShellDropdownMenu
          label={translate("Download")}
          align="end"
          disabled={output.exporting !== null}
          triggerClassName="inline-flex size-7.5 items-center justify-center rounded-control text-ink-2 hover:bg-hover hover:text-ink aria-expanded:bg-press disabled:opacity-50"
          items={[
            { key: "xlsx", label: translate("Excel"), onClick: () => output.exportAs("xlsx") },
            { key: "csv", label: translate("CSV"), onClick: given.onExportCsv ?? (() => output.exportAs("csv")) },
          ]}
        >
          <DownloadIcon />
        </ShellDropdownMenu>
      )}
    </>
  );
  // At most one ready-made filter applies: the former one is dropped before the new one is added
  // at the end. The empty value of "All" adds none, and the conditions from the view menu stay in
  // both cases.
  const setQuickFilter = (value: string) =>
    state.setFilters(value ? [...otherFilters, { key: quickFilterKey, operator: "is", value }] : otherFilters);
  const slot = parts?.toolsSlot;
  return (
    <>
      {slot && createPortal(tools, slot)}
      <PageToolbar
        label={translate("Filters and view")}
        search={
          showsSearch
            ? {
                value: state.search,
                onChange: state.setSearch,
                placeholder: searchPlaceholder || undefined,
                inputRef: searchInput,
                // Moves from the search to the first element with `data-item` in the same table,
                // the attribute that `TableRow` sets. If nothing is drawn, the focus stays where
                // it is.
                onDown: () =>
                  searchInput.current?.closest("[data-table-root]")?.querySelector<HTMLElement>("[data-item]")?.focus(),
              }
            : undefined
        }
        trailing={
          hasView || toolbarEnd || (tools && !slot) ? (
            <>
              {toolbarEnd}
              {!slot && tools}
              {hasView && <TableViewMenu given={given} table={table} />}
            </>
          ) : undefined
        }
      >
        {filters ??
          (quickFilters.length > 0 && (
            <Segments
              legend={translate("Filters")}
              value={table.quickFilter}
              onChange={setQuickFilter}
              options={[
                { value: "", label: translate("All"), count: all.length },
                ...quickFilters.map(({ key, label, matches, counted }) => ({
                  value: key,
                  label,
                  count: counted ? all.filter(matches).length : undefined,
                })),
              ]}
            />
          ))}
      </PageToolbar>
    </>
  );
}
