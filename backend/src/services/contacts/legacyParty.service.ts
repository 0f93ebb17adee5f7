// Gives a party to customers, suppliers, employees, leads and opportunities that were recorded without one. Nobody is taken for
// somebody else because of a like name, number or address: only a recorded link to a customer counts.
import { Prisma } from "../../../../generated/prisma/client.js";
import type { TransactionClient } from "../../database.js";
import { badRequest, notFound } from "../../errors.js";
import {
  isProfileType,
  linkProfile,
  lockProfile,
  type ProfileRow,
  type ProfileType,
  profileName,
  profileTables,
} from "./contactProfiles.js";
import { type BookActor, type CrmContext, event, positive, requireAction, transaction } from "./crmCore.service.js";
import { normalizePoint } from "./partyContactPoints.js";

/** Customers come first: leads and opportunities then take over the party that theirs has just got. */
const adoptionOrder = ["customer", "vendor", "employee", "lead", "opportunity"] as const;
const batchSize = 100;

/** The party of one record, made if need be. The caller holds the book's lock. */
export async function ensureLegacyParty(
  opened: TransactionClient,
  asker: BookActor,
  type: string,
  snapshot: { id: unknown },
): Promise<number> {
  if (!isProfileType(type)) throw badRequest("Unsupported contact profile");
  const { legalEntityId } = asker;
  const profile = await lockProfile(opened, type, { id: positive(snapshot.id), legalEntityId });
  if (!profile) throw notFound("Contact profile not found");
  if (profile.partyId) return profile.partyId;

  const inherited = await partyOfCustomer(opened, asker, profile);
  const partyId = inherited ?? (await createParty(opened, asker, type, profile));
  await linkProfile(opened, type, profile.id, { partyId });
  const owner = { legalEntityId, partyId };
  await opened.partyRole.createMany({ data: [{ ...owner, role: profileTables[type].role }], skipDuplicates: true });
  await opened.partyContactPoint.createMany({
    data: pointsOf(profile).map((point) => ({ ...owner, ...point })),
    skipDuplicates: true,
  });
  if (!inherited && profile.address) {
    const { address: line1, city, province, country, postalCode } = profile;
    await opened.partyAddress.create({
      data: { ...owner, line1, city, province, country, postalCode, isPrimary: true },
    });
  }
  await event(opened, asker, "crm.party.legacyLinked", "party", partyId, { profileType: type, profileId: profile.id });
  return partyId;
}

/** Works through what a book still has of such records, a few hundred at a time: repeated until it says that none are left. */
export async function adoptLegacy(asker: CrmContext) {
  requireAction(asker, "configure");
  return transaction(asker, async (opened) => {
    let adopted = 0;
    for (const type of adoptionOrder) {
      const waiting = await opened.$queryRaw<{ id: number }[]>`
        SELECT id ${withoutParty(type, asker.legalEntityId)} ORDER BY id LIMIT ${batchSize}`;
      for (const profile of waiting) await ensureLegacyParty(opened, asker, type, profile);
      adopted += waiting.length;
    }
    const counts = adoptionOrder.map(
      (type) => Prisma.sql`SELECT COUNT(*) AS rest ${withoutParty(type, asker.legalEntityId)}`,
    );
    const [left] = await opened.$queryRaw<{ remaining: number | bigint }[]>`
      SELECT CAST(SUM(rest) AS SIGNED) AS remaining FROM (${Prisma.join(counts, " UNION ALL ")}) AS counted`;
    const remaining = Number(left?.remaining ?? 0);
    return { adopted, remaining, complete: remaining === 0 };
  });
}

function withoutParty(type: ProfileType, legalEntityId: number): Prisma.Sql {
  const { table, columns } = profileTables[type];
  return Prisma.sql`FROM ${Prisma.raw(table)}
    WHERE ${Prisma.raw(columns.legalEntityId)} = ${legalEntityId} AND ${Prisma.raw(columns.partyId)} IS NULL`;
}

async function partyOfCustomer(opened: TransactionClient, { legalEntityId }: BookActor, { customerId }: ProfileRow) {
  if (!customerId) return null;
  const customer = await opened.customer.findFirst({
    where: { id: customerId, legalEntityId },
    select: { partyId: true },
  });
  return customer?.partyId ?? null;
}

async function createParty(
  opened: TransactionClient,
  { legalEntityId, actorUserId }: BookActor,
  type: ProfileType,
  profile: ProfileRow,
): Promise<number> {
  const { createdByUserId, ownerUserId, companyName, company, businessType, source, notes } = profile;
  // Accounts keep the number of whoever registered them, also when that person has been deleted since.
  const named = [ownerUserId, createdByUserId, actorUserId].flatMap((id) => id ?? []);
  const users = await opened.user.findMany({ where: { id: { in: named } }, select: { id: true } });
  const known = new Set(users.map(({ id }) => id));
  const userOf = (...ids: (number | null | undefined)[]) => ids.find((id) => id && known.has(id)) ?? null;
  const party = await opened.party.create({
    data: {
      legalEntityId,
      kind: type === "employee" ? "person" : "unknown",
      displayName: profileName(type, profile),
      legalName: companyName || company || null,
      ownerUserId: userOf(ownerUserId, createdByUserId, actorUserId),
      marketerUserId: userOf(createdByUserId),
      createdByUserId: userOf(createdByUserId, actorUserId),
      industry: businessType,
      source,
      notes,
    },
    select: { id: true },
  });
  return party.id;
}

/** What is no complete number or address is left out: it can be read on the record itself. */
function pointsOf(profile: ProfileRow) {
  const { email, phone, phone1, phone2, phone3, phone4, whatsapp } = profile;
  const phones = [phone || phone1, phone2, phone3, phone4].map((value) => ({ kind: "phone", value }));
  return [{ kind: "email", value: email }, ...phones, { kind: "whatsapp", value: whatsapp }].flatMap(
    ({ kind, value }) => {
      const normalizedValue = normalizedOrNull(kind, value);
      return value && normalizedValue ? [{ kind, value, normalizedValue }] : [];
    },
  );
}

export function normalizedOrNull(kind: string, value: string | null | undefined): string | null {
  if (!value) return null;
  try {
    return normalizePoint(kind, value);
  } catch {
    return null;
  }
}
