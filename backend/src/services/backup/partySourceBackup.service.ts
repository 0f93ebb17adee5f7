// What becomes of the links between parties and an outside address book when a book is copied or restored: they are kept as
// history, and no longer recognise anybody. The next exchange makes links of its own beside them.
import type { PartySourceIdentity } from "../../../../generated/prisma/client.js";
import { isRecord } from "../../../../lib/isRecord.js";
import type { TransactionClient } from "../../database.js";
import { sha256Hex } from "../../security/digest.js";
import { instantOrNull } from "../ledger/accountingDate.service.js";

export const ARCHIVED_PROVIDER = "archived:googleContacts";

export type CopiedBook = {
  legalEntity: { id: number };
  parties: readonly { id: number }[];
  /** Older files have none. */
  partySourceIdentities?: unknown;
};

export type BindingPlan = {
  incoming: PartySourceIdentity[];
  /** What the destination held before. */
  retained: PartySourceIdentity[];
  /** What is to be written, still under the numbers of the parties it came with. */
  rows: PartySourceIdentity[];
};

const fields = new Set([
  ...["id", "legalEntityId", "partyId", "provider", "sourceKey", "accountHash"],
  ...["sourceResourceName", "createdAt", "lastSeenAt"],
]);
const uuid = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;
const sha256 = /^[0-9a-f]{64}$/;

export function validate({ legalEntity, parties, partySourceIdentities: given }: CopiedBook): PartySourceIdentity[] {
  if (given === undefined) return [];
  if (!Array.isArray(given)) throw new Error("Backup Party source identities must be an array");
  const partyIds = new Set(parties.map(({ id }) => id));
  const ids = new Set<string>();
  const keys = new Set<string>();
  return given.map((row: unknown) => {
    const binding = readBinding(row);
    const isOwn = binding && binding.legalEntityId === legalEntity.id && partyIds.has(binding.partyId);
    if (!binding || !isOwn || ids.has(binding.id)) {
      throw new Error("Backup contains an invalid or foreign Party source identity");
    }
    const key = `${binding.provider} ${binding.sourceKey}`;
    if (keys.has(key)) throw new Error("Backup contains conflicting Party source provenance");
    ids.add(binding.id);
    keys.add(key);
    return binding;
  });
}

/** Writes nothing yet: whoever copies the parties says under which numbers they came to stand. */
export async function prepare(
  transaction: TransactionClient,
  legalEntityId: number,
  book: CopiedBook,
): Promise<BindingPlan> {
  const incoming = validate(book);
  const orderBy = { id: "asc" } as const;
  const retained = await transaction.partySourceIdentity.findMany({ where: { legalEntityId }, orderBy });
  const byKey = new Map(retained.map((binding) => [`${binding.provider} ${binding.sourceKey}`, binding]));
  for (const binding of incoming) {
    const known = byKey.get(`${binding.provider} ${binding.sourceKey}`);
    const isSame =
      known?.partyId === binding.partyId &&
      known.accountHash === binding.accountHash &&
      [binding.id, collisionId(binding.id, legalEntityId)].includes(known.id);
    if (known && !isSame) {
      throw new Error(
        "Party source identity conflicts with a newer destination binding; review the identity mapping before restoring",
      );
    }
  }
  const taken = await heldElsewhere(transaction, legalEntityId, incoming);
  const rows = incoming.map((binding) => ({
    ...binding,
    id: taken.has(binding.id.toLowerCase()) ? collisionId(binding.id, legalEntityId) : binding.id,
    legalEntityId,
    provider: ARCHIVED_PROVIDER,
    sourceKey:
      binding.provider === ARCHIVED_PROVIDER ? binding.sourceKey : digest(["archived", binding.id, binding.sourceKey]),
  }));
  return { incoming, retained, rows };
}

/** Keeps the live links as they came, for whoever has to look into it. Nobody is told of it: it is delivered already. */
export async function audit(
  transaction: TransactionClient,
  legalEntityId: number,
  { incoming, retained, rows }: BindingPlan,
  action = "party.source.restore.archived",
): Promise<void> {
  if (incoming.length === 0 && retained.length === 0) return;
  const result = {
    policy: "archived_provider_bindings_require_explicit_review",
    incoming,
    previousDestinationBindings: retained,
    restored: rows.map(({ id, partyId, provider }) => ({ id, partyId, provider })),
  };
  await transaction.businessEvent.create({
    data: {
      ...{ legalEntityId, action, sourceType: "legalEntity", sourceId: legalEntityId, deliveredAt: new Date() },
      result: JSON.parse(JSON.stringify(result)),
    },
  });
}

function readBinding(row: unknown): PartySourceIdentity | null {
  if (!isRecord(row) || !Object.keys(row).every((name) => fields.has(name))) return null;
  const { id, legalEntityId, partyId, provider, sourceKey, accountHash, sourceResourceName = null } = row;
  const [createdAt, lastSeenAt] = [instantIn(row.createdAt), instantIn(row.lastSeenAt)];
  if (typeof id !== "string" || !uuid.test(id)) return null;
  if (typeof legalEntityId !== "number" || typeof partyId !== "number") return null;
  if (provider !== "googleContacts" && provider !== ARCHIVED_PROVIDER) return null;
  if (typeof sourceKey !== "string" || !sha256.test(sourceKey)) return null;
  if (typeof accountHash !== "string" || !sha256.test(accountHash)) return null;
  if (sourceResourceName !== null && (typeof sourceResourceName !== "string" || sourceResourceName.length > 191))
    return null;
  if (!createdAt || !lastSeenAt) return null;
  return { id, legalEntityId, partyId, provider, sourceKey, accountHash, sourceResourceName, createdAt, lastSeenAt };
}

function instantIn(value: unknown): Date | null {
  return value instanceof Date || (typeof value === "string" && /^\d{4}-\d\d-\d\dT/.test(value))
    ? instantOrNull(value)
    : null;
}

async function heldElsewhere(
  transaction: TransactionClient,
  legalEntityId: number,
  incoming: readonly PartySourceIdentity[],
): Promise<Set<string>> {
  if (incoming.length === 0) return new Set();
  // Raw, since the client shows the selected book alone.
  const held = await transaction.$queryRaw<{ id: string }[]>`
    SELECT binding.id FROM PartySourceIdentity AS binding
    JOIN JSON_TABLE(${JSON.stringify(incoming.map(({ id }) => id))}, '$[*]' COLUMNS (id VARCHAR(36) PATH '$')) AS given
      ON binding.id = given.id
    WHERE binding.legalEntityId <> ${legalEntityId}`;
  return new Set(held.map(({ id }) => id.toLowerCase()));
}

/** The same for the same copy, so that a repeated one is recognised. */
function collisionId(id: string, legalEntityId: number): string {
  const bytes = Buffer.from(digest(["party-source-portable", id, legalEntityId]), "hex").subarray(0, 16);
  bytes[6] = ((bytes[6] ?? 0) & 0x0f) | 0x50;
  bytes[8] = ((bytes[8] ?? 0) & 0x3f) | 0x80;
  return bytes.toString("hex").replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, "$1-$2-$3-$4-$5");
}

const digest = (value: unknown) => sha256Hex(JSON.stringify(value));
