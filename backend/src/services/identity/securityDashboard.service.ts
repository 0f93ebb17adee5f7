// Shows at a glance how well the organisation's accounts are guarded: who lacks a second factor, who no longer works here,
// who holds more rights than the role gives.
import { dayMilliseconds } from "../../../../lib/durations.js";
import { ROLE_PRESETS } from "../../../../lib/privileges.js";
import { database } from "../../database.js";
import { getEvents } from "../frame/audit.service.js";
import type { Actor } from "./roleGuards.js";
import { getUsers, type ListedUser } from "./userAdministration.service.js";

const mostEvents = 2000;

export async function getDashboard(actor?: Pick<Actor, "organizationId">) {
  const users = getUsers(actor);
  const [mfaCoverage, staleAccounts, failedAttemptSpikes, permissionDrift, loginLocations] = await Promise.all([
    users.then(getMfaCoverage),
    getStaleAccounts(),
    getFailedAttemptSpikes(),
    users.then(getPermissionDrift),
    getLoginLocations(),
  ]);
  return { mfaCoverage, staleAccounts, failedAttemptSpikes, permissionDrift, loginLocations };
}

export async function getMfaCoverage(users: readonly ListedUser[]) {
  const active = users.filter(({ isActive }) => isActive);
  const withPasskey = await database.webauthnCredential.groupBy({
    by: ["userId"],
    where: { userId: { in: active.filter(({ mfaEnabled }) => !mfaEnabled).map(({ id }) => id) } },
  });
  const coveredUsers = active.filter(({ mfaEnabled }) => mfaEnabled).length + withPasskey.length;
  const totalActiveUsers = active.length;
  const coveragePercent = totalActiveUsers === 0 ? 100 : Math.round((coveredUsers / totalActiveUsers) * 100);
  return { totalActiveUsers, coveredUsers, coveragePercent };
}

/** Whoever has not been seen for a season: an account that nobody uses is one that nobody watches. */
export async function getStaleAccounts({ staleDays = 90 }: { staleDays?: number } = {}) {
  const cutoff = new Date(Date.now() - staleDays * dayMilliseconds);
  const accounts = await database.$queryRaw<{ id: number; email: string; name: string; lastSeenAt: Date | null }[]>`
    SELECT account.id, account.email, account.name, MAX(session.lastSeenAt) AS lastSeenAt
    FROM User AS account
    LEFT JOIN UserSession AS session ON session.userId = account.id
    WHERE account.isActive
    GROUP BY account.id
    HAVING COALESCE(MAX(session.lastSeenAt), MAX(account.createdAt)) < ${cutoff}
    ORDER BY lastSeenAt`;
  return accounts.map((account) => ({ ...account, neverSignedIn: account.lastSeenAt === null }));
}

/** Days without a failure are left out. Whether a day stands out, the reader sees beside the others. */
export async function getFailedAttemptSpikes({ days = 14 }: { days?: number } = {}) {
  const failures = ["loginFailed", "loginTemporarilyBlocked", "loginRateLimited"];
  const events = await securityEvents(days);
  const dates = events.filter(({ action }) => failures.includes(action)).map(({ at }) => new Date(at).toISOString());
  return countOf(dates.map((at) => at.slice(0, 10)))
    .map(([date, count]) => ({ date, count }))
    .sort((a, b) => a.date.localeCompare(b.date));
}

export function getPermissionDrift(users: readonly ListedUser[]) {
  return users
    .map(({ id, email, role, privileges }) => {
      const preset = ROLE_PRESETS.get(role) ?? [];
      const extra = privileges.filter((privilege) => !preset.includes(privilege));
      const missing = preset.filter((privilege) => !privileges.includes(privilege));
      return { id, email, role, extra, missing };
    })
    .filter(({ extra, missing }) => extra.length > 0 || missing.length > 0);
}

export async function getLoginLocations({ days = 30 }: { days?: number } = {}) {
  // Loaded when somebody asks: the table of all the world's addresses is large.
  const { lookup } = (await import("geoip-country")).default;
  const events = await securityEvents(days, "login");
  const addresses = events.flatMap(({ success, ip }) => (success && ip ? [ip] : []));
  return countOf(addresses.map((address) => lookup(address)?.country ?? "Unknown"))
    .map(([country, count]) => ({ country, count }))
    .sort((a, b) => b.count - a.count);
}

function securityEvents(days: number, action?: string) {
  const fromDate = new Date(Date.now() - days * dayMilliseconds);
  return getEvents({ area: "security", action, fromDate, limit: mostEvents });
}

/** In the order in which each was first met. */
function countOf(values: readonly string[]): [string, number][] {
  const counts = new Map<string, number>();
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  return [...counts];
}
