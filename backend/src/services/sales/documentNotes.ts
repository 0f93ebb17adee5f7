// The facts that receipts, payments and bills keep in their notes, one "key:value" to a line, and the mark of those that are void.
//
// Each reader takes exactly what it says and no more: registers, statements and forms rely on what the others leave in the text.
import { Prisma } from "../../../../generated/prisma/client.js";
import { badRequest } from "../../errors.js";

export type PartnerKind = "customer" | "vendor" | "employee";
export type Partner = { kind: PartnerKind; id: number };

type Notes = string | null | undefined;

/** How the notes of a payment begin whose money stands in the journal of its bill. */
export const IMMEDIATE_BILL_PAYMENT_PREFIX = "Immediate payment at bill";

/** What is void keeps its amount, and counts as no money. */
export function hasVoidMarker(notes: Notes): boolean {
  return /\[void\]/i.test(notes ?? "");
}

/** The same for a column of notes: the database compares without regard to case. */
export function isVoidSql(notes: Prisma.Sql): Prisma.Sql {
  return Prisma.sql`COALESCE(${notes}, '') LIKE '%[VOID]%'`;
}

/** Both words count only at the very start, the type before the role. Every other line stays in the plain notes. */
export function parseRoroviMetaNotes(notes: Notes) {
  const [typeLine = "", paymentType = ""] = /^paymentType:(\w+)\n?/.exec(notes ?? "") ?? [];
  const rest = (notes ?? "").slice(typeLine.length);
  const [roleLine = "", partnerRole = ""] = /^partnerRole:(\w+)\n?/.exec(rest) ?? [];
  return {
    paymentType: paymentType.toLowerCase(),
    partnerRole: partnerRole.toLowerCase(),
    plainNotes: rest.slice(roleLine.length).trim(),
  };
}

/** What a person wrote, as a statement shows it to the customer. */
export function writtenNotes(notes: Notes): string {
  const kept =
    /^(settlementTarget|offsetParty(Key|Label)|transferFrom(Key|EmployeeId)|payrollBillId|salaryNote|payrollSettlementFingerprint|period):\S.*\n?/gim;
  return parseRoroviMetaNotes(notes).plainNotes.replace(kept, "").trim();
}

/** Who handed the money over when one person paid another. */
export function parseTransferSource(notes: Notes): Partner | null {
  const [, kind, id] = /^transferFromKey:(customer|vendor|employee):(\d+)$/im.exec(notes ?? "") ?? [];
  if (kind) return { kind: kind.toLowerCase() as PartnerKind, id: Number(id) };
  const [, employeeId] = /^transferFromEmployeeId:(\d+)$/im.exec(notes ?? "") ?? [];
  return employeeId ? { kind: "employee", id: Number(employeeId) } : null;
}

/** To whom the money of a receipt was passed on, when it went neither into the safe nor to the bank. */
export function parseOffsetParty(notes: Notes): Partner | null {
  if (!/^settlementTarget:offset$/im.test(notes ?? "")) return null;
  const [, kind, id] = /^offsetPartyKey:(customer|vendor):(\d+)$/im.exec(notes ?? "") ?? [];
  return kind ? { kind: kind.toLowerCase() as PartnerKind, id: Number(id) } : null;
}

export function isImmediateBillPayment(notes: Notes): boolean {
  return notes?.startsWith(IMMEDIATE_BILL_PAYMENT_PREFIX) === true;
}

/** The number of the invoice that a receipt was taken with. */
export function invoiceTimeReference(notes: Notes): string {
  return /(?:Immediate payment|Payment) at invoice(?: update)? \(([^)]*)\)/.exec(notes ?? "")?.[1] ?? "";
}

/** The number of the bill that was paid at once. */
export function immediateBillReference(notes: Notes): string {
  return /\(([^()]*)\)\s*$/.exec(notes ?? "")?.[1]?.trim() ?? "";
}

/** Typed by a person, these would make a receipt void, or its money part of another document's journal. */
export function refuseReservedNotes(notes: Notes): void {
  const reserved = /\[void\]|payment at invoice( update)? \(|^immediate payment at bill|^payrollBillId:/im;
  const [found] = reserved.exec(notes ?? "") ?? [];
  if (found) throw badRequest(`Notes cannot contain "${found}": the program keeps its own records by it.`);
}
