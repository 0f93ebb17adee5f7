// What protects money that is tied to an invoice or a bill while the receipt or payment behind it is edited.
import { badRequest, conflict } from "../../errors.js";

export type AllocationMode = "preserve" | "reallocate";

/** How the notes of a receipt begin whose money stands in the journal of its invoice. */
export const INVOICE_TIME_RECEIPT_NOTE_PREFIXES = [
  "Immediate payment at invoice (",
  "Immediate payment at invoice update (",
  "Payment at invoice (",
  "Payment at invoice update (",
] as const;

export function isInvoiceTimeReceipt(notes: string | null | undefined): boolean {
  return INVOICE_TIME_RECEIPT_NOTE_PREFIXES.some((prefix) => notes?.startsWith(prefix));
}

export function normalizeAllocationMode(value: unknown): AllocationMode {
  const mode = value === undefined || value === null ? "" : String(value).trim().toLowerCase();
  if (mode === "" || mode === "preserve") return "preserve";
  if (mode === "reallocate") return mode;
  throw badRequest("allocationMode must be either preserve or reallocate.", { code: "INVALID_ALLOCATION_MODE" });
}

export function allocationConflict(message: string, details?: Record<string, unknown>) {
  return conflict(message, { code: "ALLOCATION_CONFLICT", details });
}

export function nullableId(value: unknown): number | null {
  const isGiven = value !== undefined && value !== null && value !== "";
  const id = isGiven ? Number(value) : Number.NaN;
  return Number.isNaN(id) ? null : id;
}

export function sameNullableId(first: unknown, second: unknown): boolean {
  return nullableId(first) === nullableId(second);
}
