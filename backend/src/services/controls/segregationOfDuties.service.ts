// Rights that one person should not hold together: whoever records a debt and pays it can pay themselves.

export type DutyRule = { a: string; b: string; reason: string; soft?: boolean };
export type DutyConflict = { a: string; b: string; reason: string; severity: "warn" | "info" };

const DEFAULT_RULES: readonly DutyRule[] = [
  {
    a: "ap.payments.manage",
    b: "settings.manage",
    reason: "Creating and approving payments must be separated.",
  },
  {
    a: "ap.bills.manage",
    b: "ap.payments.manage",
    reason: "Recording bills and paying them should be different people.",
  },
  // Common in small companies: without a reason it is known, but never reported.
  { a: "gl.manage", b: "reports.view", reason: "", soft: true },
  { a: "users.manage", b: "audit.read", reason: "User administration and audit review should be independent." },
  {
    a: "vendors.manage",
    b: "ap.payments.manage",
    reason: "Maintaining vendor records and releasing payments should be separated.",
  },
];

export function findSodConflicts(privileges: unknown, rules: readonly DutyRule[] = DEFAULT_RULES): DutyConflict[] {
  const held = new Set((Array.isArray(privileges) ? privileges : []).map((key) => String(key).trim().toLowerCase()));
  return rules
    .filter(({ soft, reason }) => !soft || reason)
    .filter(({ a, b }) => held.has(a.toLowerCase()) && held.has(b.toLowerCase()))
    .map(({ a, b, reason, soft }) => ({ a, b, reason, severity: soft ? "info" : "warn" }));
}

export function hasSodConflict(privileges: unknown, rules?: readonly DutyRule[]): boolean {
  return findSodConflicts(privileges, rules).some(({ severity }) => severity === "warn");
}
