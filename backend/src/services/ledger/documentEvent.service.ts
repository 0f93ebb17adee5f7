// Events that tell other programs of new invoices, bills and journals and of closed periods. Each carries the document as
// it was at that moment, since nobody looks at it again before sending.
import type { AnyClient } from "../../database.js";
import { appendPostingEvent } from "./businessCommand.service.js";

/**
 * Builds an event from a stored record and hands it to appendPostingEvent. Each exported function
 * picks the fields that its kind of event tells, and record adds the id and the company and wraps
 * them in one common form. The caller's client is passed through, so the event is written in the
 * caller's transaction if there is one.
 */
type Amount = { toString(): string };
type DocumentRow = { id: number; legalEntityId: number };
type InvoiceRow = DocumentRow & {
  invoiceNumber: string;
  totalAmount: Amount;
  currencyId: number | null;
  status: string;
};
type BillRow = DocumentRow & { billNumber: string; totalAmount: Amount; currencyId: number | null; status: string };
type JournalRow = DocumentRow & { entryNumber: string; postingDate: Date; description: string | null };
type PeriodRow = DocumentRow & { name: string };
type ActorId = number | null | undefined;

export function invoiceCreated(client: AnyClient, invoice: InvoiceRow, actorUserId: ActorId) {
  const { invoiceNumber, totalAmount, currencyId, status } = invoice;
  // The total goes out as text, which keeps digits that a plain number could lose.
  const data = { invoiceNumber, totalAmount: totalAmount.toString(), currencyId, status };
  return record(client, "invoice.created", "invoice", invoice, data, actorUserId);
}

export function billCreated(client: AnyClient, bill: BillRow, actorUserId: ActorId) {
  const { billNumber, totalAmount, currencyId, status } = bill;
  const data = { billNumber, totalAmount: totalAmount.toString(), currencyId, status };
  return record(client, "bill.created", "bill", bill, data, actorUserId);
}

export function journalPosted(client: AnyClient, entry: JournalRow, actorUserId: ActorId) {
  const { entryNumber, postingDate, description } = entry;
  // An invalid date throws here, before any event is written.
  const data = { entryNumber, postingDate: postingDate.toISOString(), description };
  return record(client, "journal.posted", "journalEntry", entry, data, actorUserId);
}

export function periodClosed(client: AnyClient, period: PeriodRow, force: boolean, actorUserId: ActorId) {
  // Only a real true counts as forced; anything else is written as false, so the field is present
  // in every event.
  const data = { periodName: period.name, forced: force === true };
  return record(client, "period.closed", "accountingPeriod", period, data, actorUserId);
}

function record(
  client: AnyClient,
  type: string,
  sourceType: string,
  { id, legalEntityId }: DocumentRow,
  data: Record<string, unknown>,
  actorUserId: ActorId,
) {
  // The picked fields are spread last and would replace id or legalEntityId if they bore those
  // names; none of the four callers uses them. The type appears twice, in the webhook and as the
  // action of the event.
  const result = { webhook: { schemaVersion: 1, type, data: { id, legalEntityId, ...data } } };
  return appendPostingEvent(client, { legalEntityId, action: type, sourceType, sourceId: id, actorUserId, result });
}
