// Keeps a table's search, page, sort and filters in the address, so that a link, a reload and the Back button restore them.
import { useCallback, useMemo, useRef } from "react";
import { type Location, useLocation, useNavigate } from "react-router";
import { parseJson } from "../lib/browserStorage.js";
import { type FilterCondition, readFilterConditions } from "./table/tableFilters.js";
import type { SortDirection } from "./table/tableRows.js";

/**
 * Null means that the address says nothing about a field, and the caller puts its own default
 * there, as `useServerRows` does with the page size.
 */
export type TableUrlState = {
  search: string | null;
  sortKey: string | null;
  sortDir: SortDirection | null;
  page: number | null;
  pageSize: number | null;
  filters: FilterCondition[];
};
/**
 * A field left out stays as it is in the address; one given as null, undefined or empty is removed
 * from it.
 */
export type TableUrlPatch = Partial<Omit<TableUrlState, "filters">> & { filters?: readonly FilterCondition[] | null };
type WriteOptions = { replace?: boolean };

/**
 * The parameter names that `clear` removes. They must match the ones read and written below, or a
 * cleared table would keep part of its state.
 */
const names = ["q", "page", "size", "sort", "filters"] as const;

export function useTableUrlState({ enabled = false, prefix = "" }: { enabled?: boolean; prefix?: string } = {}) {
  const location = useLocation();
  const navigate = useNavigate();
  // Lets `go` read the newest location without depending on it, so `write` and `clear` stay the
  // same functions while the address changes.
  const latest = useRef(location);
  latest.current = location;
  const state = useMemo(
    () => (enabled ? readTableQuery(location.search, prefix) : null),
    [enabled, location.search, prefix],
  );
  const go = useCallback(
    (search: string, options: WriteOptions) => {
      const { pathname, search: current, hash } = latest.current;
      // An unchanged query adds no step to the history.
      if (search === current) return;
      // Two changes in one moment must both be kept: the second starts from the first.
      latest.current = { ...latest.current, search };
      void navigate({ pathname, search, hash }, { ...options, preventScrollReset: true });
    },
    [navigate],
  );
  const write = useCallback(
    (patch: TableUrlPatch, { replace = false }: WriteOptions = {}) => {
      if (enabled) go(writeTableQuery(latest.current, patch, prefix), { replace });
    },
    [enabled, prefix, go],
  );
  // Removes only this table's parameters; those of other prefixes stay. It replaces the current
  // history entry, so Back does not return to the state before clearing.
  const clear = useCallback(() => {
    if (!enabled) return;
    const query = new URLSearchParams(latest.current.search);
    for (const name of names) query.delete(prefix + name);
    go(searchText(query), { replace: true });
  }, [enabled, prefix, go]);
  return { active: enabled, state, write, clear };
}

export function readTableQuery(search: string, prefix = ""): TableUrlState {
  const query = new URLSearchParams(search);
  // "name:desc" gives both parts. "name" alone gives the key with a null direction, and a missing
  // parameter gives null for both.
  const [sortKey = "", direction] = (query.get(`${prefix}sort`) ?? "").split(":");
  return {
    search: query.get(`${prefix}q`),
    sortKey: sortKey || null,
    sortDir: direction === "asc" || direction === "desc" ? direction : null,
    page: positive(query.get(`${prefix}page`)),
    pageSize: positive(query.get(`${prefix}size`)),
    filters: readFilterConditions(parseJson(query.get(`${prefix}filters`))),
  };
}

/** The query after the change. Only the given fields are touched, and the first page is never written. */
export function writeTableQuery({ search }: Pick<Location, "search">, patch: TableUrlPatch, prefix = ""): string {
  const query = new URLSearchParams(search);
  // Zero is not among the values that delete a parameter; it would be written as "0".
  const set = (name: string, value: string | number | null | undefined) => {
    if (value === null || value === undefined || value === "") query.delete(prefix + name);
    else query.set(prefix + name, String(value));
  };
  if ("search" in patch) set("q", patch.search);
  if ("page" in patch) set("page", (patch.page ?? 1) > 1 ? patch.page : null);
  if ("pageSize" in patch) set("size", patch.pageSize);
  // Key and direction share one parameter, so a patch with only one of them takes the other from
  // the address. With "name:asc" there, a patch of `sortDir` "desc" writes "name:desc". Without a
  // key the whole parameter goes, and without a direction "asc" is written.
  if ("sortKey" in patch || "sortDir" in patch) {
    const current = readTableQuery(search, prefix);
    const key = "sortKey" in patch ? patch.sortKey : current.sortKey;
    const direction = "sortDir" in patch ? patch.sortDir : current.sortDir;
    set("sort", key && `${key}:${direction ?? "asc"}`);
  }
  if ("filters" in patch) set("filters", patch.filters?.length ? JSON.stringify(patch.filters) : null);
  return searchText(query);
}

/**
 * An empty query gives "" and no lone "?", the same form as `location.search`, with which `go`
 * compares it.
 */
function searchText(query: URLSearchParams): string {
  const text = query.toString();
  return text && `?${text}`;
}

/**
 * "3" gives 3, while "0", "-2", "abc" and a missing parameter give null, so a mistyped address
 * falls back to the defaults.
 */
function positive(text: string | null): number | null {
  const number = Number.parseInt(text ?? "", 10);
  return Number.isFinite(number) && number > 0 ? number : null;
}
