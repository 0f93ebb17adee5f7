// Keeps a party in step with its customer and supplier accounts, which older parts of the program write by themselves. What was
// entered for the party itself stays.
import { isRecord } from "../../../../lib/isRecord.js";
import type { TransactionClient } from "../../database.js";
import { notFound } from "../../errors.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import type { ProfileKind } from "./contactProfileAccess.service.js";
import { lockProfile, profileName } from "./contactProfiles.js";
import { type BookActor, event, transaction } from "./crmCore.service.js";
import { ensureLegacyParty, normalizedOrNull } from "./legacyParty.service.js";

const mirroredFields = [
  { field: "email", kind: "email" },
  ...(["phone", "phone1", "phone2", "phone3", "phone4"] as const).map((field) => ({ field, kind: "phone" })),
  { field: "whatsapp", kind: "whatsapp" },
] as const;

/** A writer of customers or suppliers that commits together with their party, and answers with its number. */
export function wrap<Given extends unknown[], Result>(
  typeOrResolver: ProfileKind | ((...given: Given) => ProfileKind),
  write: (...given: Given) => Promise<Result>,
): (...given: Given) => Promise<Result> {
  return async (...given) => {
    const type = typeof typeOrResolver === "function" ? typeOrResolver(...given) : typeOrResolver;
    const options = given.findLast((value) => isRecord(value) && Object.hasOwn(value, "actorUserId"));
    const actorUserId = isRecord(options) ? Number(options.actorUserId) || null : null;
    const asker = { legalEntityId: await getDefaultLegalEntityId(), actorUserId };
    return transaction(asker, async (opened) => {
      const result = await write(...given);
      const written = isRecord(result) && isRecord(result.after) ? result.after : result;
      if (isRecord(written) && written.id) {
        written.partyId = await mirrorProfile(opened, asker, type, Number(written.id));
      }
      return result;
    });
  };
}

/** Writes an account's name and numbers into its party, which it gets here if need be. */
export async function mirrorProfile(
  opened: TransactionClient,
  asker: BookActor,
  type: ProfileKind,
  id: number,
): Promise<number> {
  const { legalEntityId } = asker;
  const profile = await lockProfile(opened, type, { id, legalEntityId });
  if (!profile) throw notFound("Contact profile not found");
  const partyId = await ensureLegacyParty(opened, asker, type, profile);
  await opened.party.update({
    where: { id: partyId },
    data: {
      displayName: profileName(type, profile),
      legalName: profile.companyName || null,
      industry: profile.businessType,
      version: { increment: 1 },
    },
  });
  const present = mirroredFields.filter(({ field }) => profile[field] !== undefined);
  const labelOf = (field: string) => `legacy:${type}:${id}:${field}`;
  const owner = { legalEntityId, partyId };
  // All of them first: two numbers that have changed places would else push each other out.
  await opened.partyContactPoint.deleteMany({
    where: { ...owner, label: { in: present.map(({ field }) => labelOf(field)) } },
  });
  await opened.partyContactPoint.createMany({
    data: present.flatMap(({ field, kind }) => {
      const value = profile[field];
      const normalizedValue = normalizedOrNull(kind, value);
      return value && normalizedValue ? [{ ...owner, kind, value, normalizedValue, label: labelOf(field) }] : [];
    }),
    skipDuplicates: true,
  });
  const result = { profileType: type, profileId: id };
  await event(opened, asker, "crm.party.profileUpdated", "party", partyId, result);
  return partyId;
}
