// The chart of accounts as a file to download and to send in.
import { recordOf } from "../../../../lib/isRecord.js";
import { badRequest } from "../../errors.js";
import { exportChartOfAccounts, importChartOfAccounts } from "../../services/ledger/dataPortability.service.js";
import { answer } from "../_http.js";
import { recordEvent } from "../audited.js";

/**
 * Sends the chart of accounts out as JSON or CSV text and takes such text in again. Both
 * directions settle the format through formatOf and record an event only after the service has
 * succeeded.
 */
const area = "admin";

export const exportChart = answer("Export chart of accounts failed", async (request, response) => {
  const format = formatOf(request.query.format);
  const text = await exportChartOfAccounts({ format });
  recordEvent(request, { area, action: "exportChartOfAccounts", details: { format } });
  response.setHeader("Content-Type", format === "json" ? "application/json" : "text/csv; charset=utf-8");
  response.setHeader("Content-Disposition", `attachment; filename="chart-of-accounts.${format}"`);
  response.send(text);
});

export const importChart = answer("Import chart of accounts failed", async (request) => {
  const body = recordOf(request.body);
  // The body's format goes before the one in the query. Only the exact word "json" selects JSON:
  // "JSON" or a missing value is treated as CSV.
  const format = formatOf(body.format ?? request.query.format);
  // A missing text becomes an empty string and goes on to the import, while a number or an object
  // is refused.
  const text = body.text ?? "";
  if (typeof text !== "string") throw badRequest("text must be the content of the file.");
  const result = await importChartOfAccounts({ text, format });
  const { created, updated, total } = result;
  recordEvent(request, {
    ...{ area, action: "importChartOfAccounts" },
    details: { format, created, updated, total },
  });
  return result;
});

const formatOf = (value: unknown) => (value === "json" ? "json" : "csv");
