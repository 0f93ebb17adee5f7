// How far a document is, as a small ring that fills with what is paid, and a word.
import { isRecord } from "../../lib/isRecord.js";
import { translate, useTranslate } from "../i18n/useTranslate.js";
import { classNames } from "./classNames.js";

export type DocumentStatus =
  | { kind: "draft" | "sent" | "paid" | "voided" }
  | { kind: "part"; paidPercent: number }
  | { kind: "late"; days: number; paidPercent?: number };

/** Only what is late gets a colour, and it says how late. */
export function Status({ status, label }: { status: DocumentStatus; label?: string }) {
  useTranslate();
  const isDone = status.kind === "paid" || status.kind === "voided";
  return (
    <span
      className={classNames(
        "inline-flex items-center gap-1.75 align-top whitespace-nowrap",
        status.kind === "late" ? "font-medium text-negative" : isDone ? "text-ink-3" : "text-ink-2",
      )}
    >
      <StatusRing kind={status.kind} paidPercent={paidPercentOf(status)} />
      {label ?? statusText(status)}
    </span>
  );
}

export function statusText(status: DocumentStatus): string {
  if (status.kind === "sent") return translate("Sent");
  if (status.kind === "paid") return translate("Paid");
  if (status.kind === "voided") return translate("Voided");
  if (status.kind === "late") return translate("{count} days late", { count: status.days });
  if (status.kind === "part") return translate("{percent}% paid", { percent: Math.floor(status.paidPercent) });
  return translate("Draft");
}

/** Sorts what is settled first and what has been late the longest last. */
export function urgencyOf(status: DocumentStatus): number {
  const ranks = { voided: 0, paid: 1, draft: 2, sent: 3, part: 4, late: 5 };
  return ranks[status.kind] + (status.kind === "late" ? status.days : 0);
}

/** What a record answers as its status, when it has the form that is shown. */
export function readDocumentStatus(value: unknown): DocumentStatus | null {
  return isRecord(value) && typeof value.kind === "string" ? (value as DocumentStatus) : null;
}

/** The ring alone, 12 px: dashed, empty, part-filled, full with a tick, or struck through. */
function StatusRing({ kind, paidPercent = 0 }: { kind: DocumentStatus["kind"]; paidPercent?: number }) {
  return (
    <svg viewBox="0 0 12 12" className="size-3 shrink-0" aria-hidden="true">
      {kind === "paid" ? (
        <>
          <circle cx="6" cy="6" r="6" fill="currentColor" />
          <path d="m3.4 6.2 1.8 1.8 3.4-3.8" fill="none" stroke="var(--color-page)" strokeWidth="1.4" />
        </>
      ) : (
        <circle
          cx="6"
          cy="6"
          r="5.25"
          fill="none"
          stroke="currentColor"
          strokeWidth="1.4"
          strokeDasharray={kind === "draft" ? "2 1.3" : undefined}
        />
      )}
      {kind === "voided" && <path d="m2.5 9.5 7-7" stroke="currentColor" strokeWidth="1.4" />}
      {paidPercent > 0 && kind !== "paid" && (
        <circle
          cx="6"
          cy="6"
          r="1.6"
          fill="none"
          stroke="currentColor"
          strokeWidth="3.2"
          strokeDasharray={`${(paidPercent / 100) * 2 * Math.PI * 1.6} 20`}
          transform="rotate(-90 6 6)"
        />
      )}
    </svg>
  );
}

function paidPercentOf(status: DocumentStatus): number {
  return status.kind === "part" || status.kind === "late" ? (status.paidPercent ?? 0) : 0;
}
