// Shows an administrator what went wrong in the server, and how it is doing.
import { getHealthSummary, listErrors } from "../../services/frame/errorLog.service.js";
import { answer } from "../_http.js";

export const getErrorLog = answer("Load error log failed", ({ query }) =>
  listErrors({ limit: Number(query.limit), status: Number(query.status), sinceHours: Number(query.sinceHours) }),
);

export const getSystemHealth = answer("Load system health failed", () => getHealthSummary());
