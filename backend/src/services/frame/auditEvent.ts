// One record of the audit trail: what was done, by whom and from where, tied by its hash to the record before it.
import { randomUUID } from "node:crypto";
import { stableStringify } from "../../../../lib/canonicalJson.js";
import { sha256Hex } from "../../security/digest.js";

/** The order of the fields is also that of a line in the recovery journal. */
export type UnchainedEvent = {
  id: string;
  at: string;
  action: string;
  area: string;
  success: boolean;
  details: unknown;
  actorId: number | null;
  /** The name that the person had at that time; it never changes afterwards. */
  actorName: string | null;
  ip: string | null;
  userAgent: string | null;
  entityType: string | null;
  entityId: string | null;
};

export type ChainedEvent = UnchainedEvent & { previousHash: string | null; hash: string };

export type AuditEvent = UnchainedEvent & {
  previousHash: string | null;
  hash: string | null;
  /** Waits in the recovery journal for its place in the chain. */
  pending?: true;
};

export type EventDescription = {
  /** A verb in camel case, such as "createSale". */
  action?: string;
  /** A short key, such as "ar" or "banking". */
  area?: string;
  success?: boolean;
  details?: unknown;
  actorId?: number | string | null;
  actorName?: string | null;
  ip?: string | null;
  userAgent?: string | null;
  entityType?: string | null;
  entityId?: number | string | null;
};

const largestActorId = 2_147_483_647;

const secretKeys = new Set(
  `nationalid accountnumber iban routingnumber swift taxid password passwordhash token accesstoken refreshtoken
   clientsecret authorization apikey privatekey recoverycode recoverycodes totpsecret mfasecret cookie`.split(/\s+/),
);

export function buildEvent({ success = true, details = null, ...given }: EventDescription): UnchainedEvent {
  const now = new Date();
  const actorId = Number(given.actorId);
  return {
    id: `${now.getTime()}-${randomUUID()}`,
    at: now.toISOString(),
    action: cut(given.action ?? "", 120),
    area: cut(given.area ?? "", 120),
    success: success === true,
    details: details === null ? null : portableDetails(details),
    actorId: Number.isInteger(actorId) && actorId >= 1 && actorId <= largestActorId ? actorId : null,
    actorName: cut((given.actorName ?? "").trim(), 191) || null,
    ip: cutOrNull(given.ip, 64),
    userAgent: cutOrNull(given.userAgent, 512),
    entityType: cutOrNull(given.entityType, 80),
    entityId: cutOrNull(given.entityId, 64),
  };
}

export function chainEvent(event: UnchainedEvent, previousHash: string | null): ChainedEvent {
  const linked = { ...event, previousHash };
  return { ...linked, hash: sha256Hex(stableStringify(linked)) };
}

/** The audit trail is read by many: secrets and the numbers of banks and persons never enter it. */
export function redactAudit(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(redactAudit);
  if (typeof value !== "object" || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, member]) => {
      const isSecret = secretKeys.has(key.replace(/[_-]/g, "").toLowerCase());
      const isEmpty = member === null || member === undefined || member === "";
      return [key, isSecret && !isEmpty ? "[REDACTED]" : redactAudit(member)];
    }),
  );
}

/** What is hashed must be what is read back, so details are first brought to the form in which they are stored. */
function portableDetails(details: unknown): unknown {
  return redactAudit(
    JSON.parse(JSON.stringify(details), (_key, value) => {
      if (typeof value === "string") return wellFormed(value);
      if (typeof value !== "object" || value === null || Array.isArray(value)) return value;
      return Object.fromEntries(Object.entries(value).map(([key, member]) => [wellFormed(key), member]));
    }),
  );
}

function cutOrNull(value: number | string | null | undefined, length: number): string | null {
  return value === null || value === undefined || value === "" ? null : cut(String(value), length);
}

function cut(text: string, length: number): string {
  return wellFormed(text.slice(0, length));
}

/** Half of a surrogate pair, also one that a cut has left, cannot be stored: it becomes the replacement character. */
function wellFormed(text: string): string {
  return Buffer.from(text).toString();
}
