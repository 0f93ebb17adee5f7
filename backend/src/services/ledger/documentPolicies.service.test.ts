// What a company's policies allow, from stored documents of every shape and from partial changes.
import { expect, test } from "vitest";
import {
  assertApBillPostedMutate,
  assertArInvoicePostedMutate,
  assertWorkflowInitialOnly,
  mergeDocumentPoliciesPayload,
  normalizeDocumentPolicies,
} from "./documentPolicies.service.js";

/**
 * Turns a return or a throw into true or false, so that the outcomes for edit and delete compare
 * as one pair. An error of any kind counts as a refusal.
 */
const allows = (work: () => void) => {
  try {
    work();
    return true;
  } catch {
    return false;
  }
};

// With nothing stored, bills can be edited, but an empty apBill section already ends that. A
// stored "true" is a string and permits nothing. In a patch the string "false" and the number 1
// are both truthy, so the merged row allows invoice edits and both changes to bills.
test.each([
  { stored: null, invoice: [false, false], bill: [true, false] },
  { stored: { apBill: {} }, invoice: [false, false], bill: [false, false] },
  { stored: { arInvoice: { allowEditAfterPost: "true" } }, invoice: [false, false], bill: [true, false] },
  {
    stored: mergeDocumentPoliciesPayload(null, {
      arInvoice: { allowEditAfterPost: "false" },
      apBill: { allowDeleteAfterPost: 1 },
    }),
    invoice: [true, false],
    bill: [true, true],
  },
])(
  "after posting, $stored lets invoices change $invoice and bills $bill (edit, delete)",
  ({ stored, invoice, bill }) => {
    const policies = normalizeDocumentPolicies(stored);
    const operations = ["edit", "delete"] as const;
    expect(operations.map((operation) => allows(() => assertArInvoicePostedMutate(policies, operation, true)))).toEqual(
      invoice,
    );
    expect(operations.map((operation) => allows(() => assertApBillPostedMutate(policies, operation, true)))).toEqual(
      bill,
    );
    // Without a posted journal no flag is consulted, so this holds even in the rows that forbid
    // deletion.
    expect(allows(() => assertArInvoicePostedMutate(policies, "delete", false))).toBe(true);
  },
);

test("a restricted document changes only in its first status, and a change of one flag keeps the others", () => {
  const stored = { creditMemo: { restrictDeletesToInitialStatus: true } };
  // The patch's version 9 and its unknown x must both vanish, while the stored delete restriction
  // survives next to the new edit restriction.
  const policies = mergeDocumentPoliciesPayload(stored, {
    creditMemo: { restrictEditsToInitialStatus: true },
    version: 9,
    x: 1,
  });
  expect(policies).toEqual({
    ...normalizeDocumentPolicies(null),
    creditMemo: { restrictEditsToInitialStatus: true, restrictDeletesToInitialStatus: true },
  });
  expect(allows(() => assertWorkflowInitialOnly(policies, "creditMemo", "edit", "openCredit"))).toBe(true);
  expect(allows(() => assertWorkflowInitialOnly(policies, "creditMemo", "delete", "applied"))).toBe(false);
  // "closed" is not the first status of a sales order; it passes because that section restricts
  // nothing.
  expect(allows(() => assertWorkflowInitialOnly(policies, "salesOrder", "edit", "closed"))).toBe(true);
});
