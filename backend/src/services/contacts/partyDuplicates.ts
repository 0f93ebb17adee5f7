// Who may be the same person or organisation as the one about to be saved. A person decides; nothing is ever linked by it.
import { Prisma } from "../../../../generated/prisma/client.js";
import { isRecord } from "../../../../lib/isRecord.js";
import type { AnyClient } from "../../database.js";
import { badRequest, conflict } from "../../errors.js";
import { type CrmAsker, partySqlScope, text } from "./crmCore.service.js";
import { enteredText } from "./enteredText.js";
import { sameName } from "./nameSearch.js";
import { type ContactPoint, keyOf, points } from "./partyContactPoints.js";

export type DuplicateMatch = { id: number; displayName: string; kind: string; reasons: string[]; roles: string[] };

/** What was decided about possible duplicates, to be recorded with the save. */
export type DuplicateReview = { candidateIds: number[]; reason: string };

type Identity = { name: string | null; points: readonly Pick<ContactPoint, "kind" | "normalizedValue">[] };

const mostMatches = 30;

export async function findDuplicates(
  client: AnyClient,
  asker: CrmAsker,
  { name, points: given }: Identity,
  exceptPartyId = 0,
): Promise<DuplicateMatch[]> {
  const { legalEntityId } = asker;
  // Half the world may share a website.
  const telling = given.filter(({ kind }) => kind !== "website");
  const found = [
    ...telling.map(
      ({ kind, normalizedValue }) => Prisma.sql`
        SELECT partyId AS id, FALSE AS byName FROM PartyContactPoint
        WHERE legalEntityId = ${legalEntityId} AND kind = ${kind} AND normalizedValue = ${normalizedValue}`,
    ),
    ...(name
      ? [
          // The first comparison is for the index, which takes "José" and "Jose" for one. They are two people.
          Prisma.sql`
            SELECT id, TRUE AS byName FROM Party
            WHERE legalEntityId = ${legalEntityId} AND displayName = ${name} AND ${sameName(Prisma.sql`displayName`, name)}`,
        ]
      : []),
  ];
  if (found.length === 0) return [];
  const matches = await client.$queryRaw<{ id: number; byName: number }[]>`
    SELECT party.id, MAX(found.byName) AS byName
    FROM (${Prisma.join(found, " UNION ALL ")}) AS found JOIN Party AS party ON party.id = found.id
    WHERE ${partySqlScope(asker)} AND party.isActive = 1 AND party.mergedIntoId IS NULL AND party.id <> ${exceptPartyId}
    GROUP BY party.id ORDER BY party.id LIMIT ${mostMatches}`;
  const byName = new Set(matches.filter((match) => Number(match.byName)).map(({ id }) => id));
  const parties = await client.party.findMany({
    where: { legalEntityId, id: { in: matches.map(({ id }) => id) } },
    select: {
      id: true,
      displayName: true,
      kind: true,
      roles: { select: { role: true }, orderBy: { id: "asc" } },
      contactPoints: { select: { kind: true, normalizedValue: true } },
    },
    orderBy: { id: "asc" },
  });
  return parties.map(({ id, displayName, kind, roles, contactPoints }) => {
    const held = new Set(contactPoints.map(keyOf));
    const shared = given.filter((point) => held.has(keyOf(point))).map((point) => point.kind);
    const reasons = [...new Set([...(byName.has(id) ? ["name"] : []), ...shared])];
    return { id, displayName, kind, reasons, roles: roles.map(({ role }) => role) };
  });
}

/** What a person has typed so far, while the form is still open. */
export function readIdentity(query: Record<string, unknown>): Identity {
  const entered = ["email", "phone"].flatMap((kind) => (query[kind] ? [{ kind, value: query[kind] }] : []));
  return {
    name: text(query.displayName ?? query.name, 200),
    points: points(query.contactPoints ?? entered),
  };
}

/** Refuses a possible duplicate unless somebody has said why it is none; answers what then has to be recorded. */
export async function reviewDuplicates(
  client: AnyClient,
  asker: CrmAsker,
  identity: Identity,
  { decision, partyId }: { decision: unknown; partyId?: number },
): Promise<DuplicateReview | null> {
  const reason = readDecision(decision);
  const matches = await findDuplicates(client, asker, identity, partyId);
  if (matches.length === 0) return null;
  if (reason === null) {
    throw conflict("Possible matching contacts exist. Review them before saving a separate identity.", {
      code: "CONTACT_DUPLICATE",
      details: { matches },
    });
  }
  return { candidateIds: matches.map(({ id }) => id), reason };
}

function readDecision(decision: unknown): string | null {
  if (decision === undefined || decision === null) return null;
  const given = isRecord(decision) && decision.kind === "separate" ? decision.reason : undefined;
  const reason = typeof given === "string" ? enteredText(given) : "";
  if (reason.length < 3 || reason.length > 2000) {
    throw badRequest("Explain why this is a separate contact using 3 to 2000 characters");
  }
  return reason;
}
