// Reads and changes the organisation's security policy. Every signed-in request asks for it, so it is kept for a moment.
import { type AnyClient, getActiveClient } from "../../database.js";
import { internal } from "../../errors.js";
import { withLocalUserTransaction } from "./localTransaction.js";
import {
  mergeSecurityPolicy,
  normalizeSecurityPolicy,
  type SecurityPolicy,
  type SecurityPolicyPatch,
} from "./securityPolicy.js";

const cacheMilliseconds = 30_000;

/** One entry for each database: a process may serve many companies, and a client that is let go takes its entry along. */
const cache = new WeakMap<AnyClient, { filledAt: number; policy: SecurityPolicy }>();

/** Callers share the document: nobody may change it. */
export async function getSettings({
  forceRefresh = false,
  client = getActiveClient(),
}: {
  forceRefresh?: boolean;
  client?: AnyClient;
} = {}): Promise<SecurityPolicy> {
  const entry = cache.get(client);
  if (entry && !forceRefresh && Date.now() - entry.filledAt < cacheMilliseconds) return entry.policy;
  const policy = normalizeSecurityPolicy((await readOrganization(client)).settingsJson);
  cache.set(client, { filledAt: Date.now(), policy });
  return policy;
}

export async function updateSettings(
  patch: SecurityPolicyPatch,
  { client = getActiveClient() }: { client?: AnyClient } = {},
): Promise<SecurityPolicy> {
  const policy = await withLocalUserTransaction(async (transaction) => {
    // Locked before it is read: two administrators who save at once would each write the other's change away.
    await transaction.$queryRaw`SELECT id FROM Organization ORDER BY id LIMIT 1 FOR UPDATE`;
    const { id, settingsJson } = await readOrganization(transaction);
    const merged = mergeSecurityPolicy(normalizeSecurityPolicy(settingsJson), patch);
    await transaction.organization.update({ where: { id }, data: { settingsJson: merged } });
    return merged;
  }, client);
  invalidateCache(client);
  return policy;
}

export function invalidateCache(client: AnyClient = getActiveClient()): void {
  cache.delete(client);
}

async function readOrganization(client: AnyClient) {
  const organization = await client.organization.findFirst({
    select: { id: true, settingsJson: true },
    orderBy: { id: "asc" },
  });
  if (!organization) throw internal("No organization exists yet.");
  return organization;
}
