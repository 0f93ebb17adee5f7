// Reads a long list page by page, as the table above it is searched, sorted and turned. Spread the answer into `DataTable`.
import { keepPreviousData, useQuery } from "@tanstack/react-query";
import { getJson } from "../lib/apiRequest.js";
import { useTableUrlState } from "./useTableUrlState.js";

type ServerPage<Row> = { rows: Row[]; total: number };
type ServerRowsOptions = {
  /** What the page itself filters by. */
  parameters?: Record<string, string | number | null | undefined>;
  defaultSort?: { key: string; dir: "asc" | "desc" };
  pageSize?: number;
};

export function useServerRows<Row>(
  path: string,
  { parameters = {}, defaultSort, pageSize = 25 }: ServerRowsOptions = {},
) {
  const { state } = useTableUrlState({ enabled: true });
  const wanted = {
    ...parameters,
    page: state?.page ?? 1,
    pageSize: state?.pageSize ?? pageSize,
    search: state?.search,
    sortKey: state?.sortKey ?? defaultSort?.key,
    sortDir: state?.sortDir ?? defaultSort?.dir,
  };
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(wanted)) if (value) query.set(name, String(value));
  const { data, error, refetch } = useQuery({
    queryKey: [path, query.toString()],
    queryFn: () => getJson<ServerPage<Row>>(`${path}?${query}`),
    // The rows of the last page stay until the next ones are there.
    placeholderData: keepPreviousData,
  });
  return { rows: data?.rows, totalRows: data?.total ?? 0, error, onRetry: refetch, defaultSort, pageSize };
}
