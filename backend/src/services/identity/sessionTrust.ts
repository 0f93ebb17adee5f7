// How long a device stays trusted: as long as it was promised, and never beyond what the organisation allows today.
import { dayMilliseconds } from "../../../../lib/durations.js";
import type { TrustedDevicePolicy } from "./securityPolicy.js";

export type DeviceTrust = { trustedAt: Date; trustExpiresAt: Date };

/** Without a policy the stored promise is taken as it stands. */
export function activeTrustMetadata(
  { trustedAt, trustExpiresAt }: { trustedAt?: Date | null; trustExpiresAt?: Date | null },
  policy?: TrustedDevicePolicy | null,
  now = new Date(),
): DeviceTrust | null {
  if (!trustedAt || !trustExpiresAt || !(trustedAt <= now) || !(trustExpiresAt > trustedAt)) return null;
  if (policy && !policy.enabled) return null;
  const longest = policy ? trustedAt.getTime() + policy.lifetimeDays * dayMilliseconds : Number.POSITIVE_INFINITY;
  const end = new Date(Math.min(trustExpiresAt.getTime(), longest));
  return end > now ? { trustedAt, trustExpiresAt: end } : null;
}
