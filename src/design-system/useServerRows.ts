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
    search: state?.search,
    sortKey: state?.sortKey ?? defaultSort?.key,
    sortDir: state?.sortDir ?? defaultSort?.dir,
  };
  const address = (more: Record<string, number>) => {
    const query = new URLSearchParams();
    for (const [name, value] of Object.entries({ ...wanted, ...more })) if (value) query.set(name, String(value));
    return `${path}?${query}`;
  };
  const shown = address({ page: state?.page ?? 1, pageSize: state?.pageSize ?? pageSize });
  const { data, error, refetch } = useQuery({
    queryKey: [path, shown],
    queryFn: () => getJson<ServerPage<Row>>(shown),
    // The rows of the last page stay until the next ones are there.
    placeholderData: keepPreviousData,
  });
  return {
    rows: data?.rows,
    totalRows: data?.total ?? 0,
    /** For files and paper: every page, with the same search and order. */
    loadAllRows: async () => (await getJson<ServerPage<Row>>(address({ export: 1 }))).rows,
    error,
    onRetry: refetch,
    defaultSort,
    pageSize,
  };
}
