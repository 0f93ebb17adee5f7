// The search of the command palette and of the desktop's menu bar.
import { searchRecords } from "../../services/settings/quickSearch.service.js";
import { answer } from "../_http.js";

export const unifiedSearch = answer("Search failed", ({ query, authUserId = 0, authUser }) =>
  searchRecords(query.q, { actorUserId: authUserId, privileges: authUser?.privileges ?? [] }),
);
