// From which amount on a document needs approval, and by how many people.

export type ApprovalTier = { minAmount: number; approvers: number };
/**
 * An empty appliesTo means every kind of document.
 */
export type TierPolicy = { enabled: boolean; tiers: ApprovalTier[]; appliesTo: string[] };
export type ApprovalRequirement = {
  requiresApproval: boolean;
  approversNeeded: number;
  tier: ApprovalTier | null;
  reason: string | null;
};

const DEFAULT_POLICY: TierPolicy = {
  enabled: false,
  tiers: [
    { minAmount: 10_000, approvers: 1 },
    { minAmount: 50_000, approvers: 2 },
  ],
  appliesTo: ["apPayment", "apBill"],
};

/** The highest tier that the amount reaches decides; a refund counts like a payment. */
export function evaluateApprovalRequirement(
  { amount, kind }: { amount: number; kind?: string },
  policy?: Partial<TierPolicy> | null,
): ApprovalRequirement {
  const { enabled, tiers, appliesTo } = normalizePolicy(policy);
  // An amount that is not a number counts as 0 and reaches no tier, since normalized tiers start
  // above 0.
  const size = Math.abs(Number(amount) || 0);
  // A document given without a kind is held to the tiers as well.
  const applies = enabled && (!kind || appliesTo.length === 0 || appliesTo.includes(kind));
  // Finding the last match gives the highest tier only because normalizePolicy sorts ascending:
  // with the default tiers, 60,000 reaches both and takes the one from 50,000, with two approvers.
  const tier = applies ? tiers.findLast(({ minAmount }) => size >= minAmount) : undefined;
  if (!tier) return { requiresApproval: false, approversNeeded: 0, tier: null, reason: null };
  return {
    requiresApproval: true,
    approversNeeded: tier.approvers,
    tier,
    reason: `Amount ${size} ≥ ${tier.minAmount} requires ${tier.approvers} approver(s).`,
  };
}

/**
 * Accepts incomplete or malformed settings. Only a literal true enables the policy, tiers without
 * a positive minimum are dropped, and each remaining tier asks for at least one approver.
 */
export function normalizePolicy(policy?: Partial<TierPolicy> | null): TierPolicy {
  const { enabled, tiers, appliesTo } = { ...DEFAULT_POLICY, ...policy };
  return {
    enabled: enabled === true,
    tiers: (Array.isArray(tiers) ? tiers : DEFAULT_POLICY.tiers)
      .map((tier) => ({ minAmount: Number(tier.minAmount) || 0, approvers: Math.max(1, Number(tier.approvers) || 1) }))
      .filter(({ minAmount }) => minAmount > 0)
      .sort((a, b) => a.minAmount - b.minAmount),
    appliesTo: Array.isArray(appliesTo) ? appliesTo : DEFAULT_POLICY.appliesTo,
  };
}
