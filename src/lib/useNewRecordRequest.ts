// Links can ask a page for a new record: "/gl/journals?new=1".
import { useLocation, useNavigate } from "react-router";

/** Whether the address asks for one, and what to call when its window is closed, so that a reload does not ask again. */
export function useNewRecordRequest(): { isAsked: boolean; finish: () => void } {
  const { search } = useLocation();
  const navigate = useNavigate();
  const query = new URLSearchParams(search);
  const finish = () => {
    if (!query.has("new")) return;
    query.delete("new");
    navigate({ search: query.toString() }, { replace: true });
  };
  return { isAsked: query.get("new") === "1", finish };
}
