// What programs read back from notes, and what a person may not write into them.
import { expect, test } from "vitest";
import { normalizeAllocationMode, sameNullableId } from "./allocationSafety.js";
import { parseRoroviMetaNotes, refuseReservedNotes } from "./documentNotes.js";

// In the second case the role comes first, so the type below it is no longer at the start and
// stays in the plain notes. In the fourth, a leading space is enough to keep the type from being
// read.
test.each([
  ["paymentType:Cashier\npartnerRole:cashier\nPaid in shop", ["cashier", "cashier", "Paid in shop"]],
  ["partnerRole:cashier\npaymentType:expense", ["", "cashier", "paymentType:expense"]],
  ["paymentType:payroll\nperiod:2026-03\n[VOID]", ["payroll", "", "period:2026-03\n[VOID]"]],
  [" paymentType:tax", ["", "", "paymentType:tax"]],
  [null, ["", "", ""]],
])("%j is read as %j", (notes, expected) => {
  const { paymentType, partnerRole, plainNotes } = parseRoroviMetaNotes(notes);
  expect([paymentType, partnerRole, plainNotes]).toEqual(expected);
});

test("typed notes cannot void a receipt or hide it behind an invoice", () => {
  // "payment at invoice (" is caught anywhere in the text, but the bill's phrase and payrollBillId
  // only at the start of a line, which need not be the first.
  const reserved = [
    "Returned [Void]",
    "Immediate payment at invoice update (INV-1)",
    "see payment at invoice (INV-1)",
    "paymentType:supplierPayment\nImmediate payment at bill (B-1)",
    "payrollBillId:5",
  ];
  for (const notes of reserved) expect(() => refuseReservedNotes(notes), notes).toThrow("Notes cannot contain");
  // The word "void" without its brackets is ordinary text, and missing notes are read as empty.
  for (const notes of [null, "A void cheque", "settlementTarget:safe\nSettlement for invoice 5"])
    refuseReservedNotes(notes);
});

test("an edit keeps what is allocated unless told otherwise, and compares ids as forms send them", () => {
  expect([undefined, "", " Reallocate "].map(normalizeAllocationMode)).toEqual(["preserve", "preserve", "reallocate"]);
  expect(() => normalizeAllocationMode("merge")).toThrow("allocationMode must be either preserve or reallocate.");
  const pairs = [
    ["", null],
    ["7", 7],
    ["x", undefined],
    [0, null],
  ] as const;
  // "x" is no number and becomes null, just as undefined does, so the two agree. 0 remains an id
  // and differs from null.
  expect(pairs.map(([first, second]) => sameNullableId(first, second))).toEqual([true, true, true, false]);
});
