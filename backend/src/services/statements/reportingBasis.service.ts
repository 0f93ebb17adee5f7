// Reports are made on the accrual basis alone, and say so instead of showing accrual figures under another name.
import { unprocessable } from "../../errors.js";

export const CASH_BASIS_REPORT_MESSAGE =
  "Cash-basis financial reports are unavailable because settlement history cannot be reconstructed reliably. Use accrual basis.";

export function assertSupportedReportingBasis(basis: unknown = "accrual"): "accrual" {
  const word = typeof basis === "string" || basis === null ? (basis ?? "").trim().toLowerCase() || "accrual" : "";
  if (word === "accrual") return word;
  if (word === "cash") throw unprocessable(CASH_BASIS_REPORT_MESSAGE, { code: "CASH_BASIS_REPORT_UNSUPPORTED" });
  throw unprocessable("Reporting basis must be accrual.", { code: "INVALID_REPORTING_BASIS" });
}
