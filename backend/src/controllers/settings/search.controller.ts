// The search of the command palette and of the desktop's menu bar.
import { searchRecords } from "../../services/settings/quickSearch.service.js";
import { answer } from "../_http.js";

export const unifiedSearch = answer("Search failed", ({ query, authUser }) =>
  searchRecords(query.q, authUser?.privileges ?? []),
);
