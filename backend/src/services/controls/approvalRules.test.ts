// Amounts that need approval, and rights that one person should not hold together.
import { expect, test } from "vitest";
import { evaluateApprovalRequirement } from "./approvalPolicy.service.js";
import { findSodConflicts, hasSodConflict } from "./segregationOfDuties.service.js";

/**
 * Deliberately untidy: out of order, with two minimums that must be dropped, as their 9 approvers
 * would show in a result, and with 0 approvers that must be raised to 1.
 */
const tiers = [
  { minAmount: 50_000, approvers: 2 },
  { minAmount: 0, approvers: 9 },
  { minAmount: Number.NaN, approvers: 9 },
  { minAmount: 10_000, approvers: 0 },
];

test.each([
  { amount: 9999.99, approvers: 0 },
  { amount: 10_000, approvers: 1 },
  { amount: 50_000, approvers: 2 },
  { amount: -60_000, approvers: 2 },
  { amount: 60_000, kind: "apBill", approvers: 2 },
  { amount: 60_000, kind: "expenseReport", approvers: 0 },
  { amount: 60_000, enabled: false, approvers: 0 },
])("$amount of kind $kind needs $approvers approvers", ({ approvers, enabled = true, ...document }) => {
  expect(evaluateApprovalRequirement(document, { enabled, tiers }).approversNeeded).toBe(approvers);
  // Without a policy the default applies, which is switched off, so even 60,000 needs nobody.
  expect(evaluateApprovalRequirement(document).requiresApproval).toBe(false);
});

// Covers upper case and a trailing space in a held right, and a plain text in place of a list,
// which gives no conflicts.
test.each([
  { held: ["AP.PAYMENTS.MANAGE ", "settings.manage"], conflicts: ["settings.manage"] },
  { held: ["gl.manage", "reports.view"], conflicts: [] },
  {
    held: ["vendors.manage", "ap.bills.manage", "ap.payments.manage"],
    conflicts: ["ap.payments.manage", "ap.payments.manage"],
  },
  { held: "ap.payments.manage settings.manage", conflicts: [] },
])("$held conflict in $conflicts", ({ held, conflicts }) => {
  // Compares the b side of each conflict in order. Two conflicts may share it, so the same right
  // can be expected twice.
  expect(findSodConflicts(held).map(({ b }) => b)).toEqual(conflicts);
  expect(hasSodConflict(held)).toBe(conflicts.length > 0);
});
