// What a person has set on a table: search, page, sort and filters in the address where it has one, the rest in their view.
import { useState } from "react";
import { type TableUrlPatch, type TableUrlState, useTableUrlState } from "../useTableUrlState.js";
import type { FilterCondition } from "./tableFilters.js";
import type { SortCriterion } from "./tableRows.js";
import { type TableViewSettings, useTableView } from "./tableViews.js";

const nothing: TableUrlState = { search: null, sortKey: null, sortDir: null, page: null, pageSize: null, filters: [] };

export type TableStateOptions = {
  tableId?: string;
  /** The prefix of the table's keys in the address; null when it keeps out of it. */
  urlPrefix: string | null;
  defaultSort?: SortCriterion;
  defaultPageSize: number;
};

export function useTableState({ tableId, urlPrefix, defaultSort, defaultPageSize }: TableStateOptions) {
  const view = useTableView(tableId);
  const url = useTableUrlState({ enabled: urlPrefix !== null, prefix: urlPrefix ?? "" });
  const [own, setOwn] = useState(nothing);
  const [furtherSort, setFurtherSort] = useState<readonly SortCriterion[]>([]);
  const query = url.state ?? own;
  const write = (patch: TableUrlPatch, replace = false) => {
    if (url.active) url.write(patch, { replace });
    else setOwn((current) => ({ ...current, ...patch, filters: [...(patch.filters ?? current.filters)] }));
  };
  const first = query.sortKey ? { key: query.sortKey, dir: query.sortDir ?? "asc" } : defaultSort;
  const sort = first ? [first, ...furtherSort.filter(({ key }) => key !== first.key)] : [];
  return {
    view,
    sort,
    search: query.search ?? "",
    filters: query.filters,
    page: query.page ?? 1,
    pageSize: query.pageSize ?? defaultPageSize,
    // Every letter as an entry of its own would bury the page that the Back button should find.
    setSearch: (search: string) => write({ search, page: null }, true),
    setFilters: (filters: readonly FilterCondition[]) => write({ filters, page: null }),
    setPage: (page: number) => write({ page }),
    setPageSize: (pageSize: number) => write({ pageSize, page: null }),
    setSort: ([next, ...further]: readonly SortCriterion[]) => {
      setFurtherSort(further);
      write({ sortKey: next?.key ?? null, sortDir: next?.dir ?? null, page: null });
    },
    /** The arrangement as it stands, to be kept under a name. */
    currentView: (): TableViewSettings => ({
      ...view.settings,
      filters: [...query.filters],
      sortKey: first?.key,
      sortDir: first?.dir,
      sortCriteria: [...furtherSort],
    }),
    applyView: (settings: TableViewSettings) => {
      const { filters = [], sortKey, sortDir = "asc", sortCriteria = [], ...arrangement } = settings;
      const unset: TableViewSettings = {
        density: undefined,
        hiddenColumns: undefined,
        columnWidths: undefined,
        columnOrder: undefined,
        pinnedColumns: undefined,
        groupBy: undefined,
      };
      view.change({ ...unset, ...arrangement });
      setFurtherSort(sortCriteria);
      write({ filters, page: null, sortKey: sortKey ?? null, sortDir: sortKey ? sortDir : null });
    },
  };
}
