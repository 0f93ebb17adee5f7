// Where a contact is, as far as it was recorded. Several addresses without one main address say nothing: none is picked, and no
// street is read for a city.
import type { Party, PartyAddress, Prisma } from "../../../../generated/prisma/client.js";

/**
 * Derives the country, province and city of a party or a customer from recorded fields, and names
 * the source of the answer. For a party the addresses are narrowed to its own, then a single
 * primary one is preferred to a sole one; otherwise the places stay empty. Missing values become
 * empty strings, so the answer holds no null. The select belongs with partyGeography: it reads the
 * ids and the mark that the narrowing depends on.
 */
export type GeographySource =
  "primaryContactAddress" | "soleContactAddress" | "ambiguousContactAddress" | "customerProfile" | "unavailable";

export type RecordedGeography = { country: string; province: string; city: string; geographySource: GeographySource };

type Place = { country?: string | null; province?: string | null; city?: string | null };
type AddressedParty = Pick<Party, "id" | "legalEntityId"> & {
  addresses?: readonly (Place & Pick<PartyAddress, "legalEntityId" | "partyId" | "isPrimary">)[];
};

export function partyGeography(party: AddressedParty | null | undefined, legalEntityId: number): RecordedGeography {
  if (!party || party.legalEntityId !== legalEntityId) return blank();
  // Checked here again although the select filters by legal entity, since the addresses may have
  // been read in another way.
  const own = (party.addresses ?? []).filter(
    (address) => address.legalEntityId === legalEntityId && address.partyId === party.id,
  );
  const primary = own.filter(({ isPrimary }) => isPrimary);
  // Two primary addresses do not pass here and end as ambiguous below; one primary among three
  // wins.
  if (primary.length === 1) return placeOf(primary[0], "primaryContactAddress");
  if (own.length === 1) return placeOf(own[0], "soleContactAddress");
  return blank(own.length > 1 ? "ambiguousContactAddress" : "unavailable");
}

export function customerGeography(customer: Place | null | undefined): RecordedGeography {
  return customer ? placeOf(customer, "customerProfile") : blank();
}

/** What to read of a party for this, wherever it is read. */
export function partyGeographySelect(legalEntityId: number) {
  return {
    id: true,
    legalEntityId: true,
    addresses: {
      where: { legalEntityId },
      select: {
        ...{ id: true, legalEntityId: true, partyId: true, isPrimary: true },
        ...{ country: true, province: true, city: true },
      },
    },
  } satisfies Prisma.PartySelect;
}

export function blank(geographySource: GeographySource = "unavailable"): RecordedGeography {
  return { country: "", province: "", city: "", geographySource };
}

function placeOf(place: Place | undefined, geographySource: GeographySource): RecordedGeography {
  // A chosen address without a city still names its source: the city is empty, but the source
  // remains soleContactAddress.
  const { country, province, city } = place ?? {};
  return { country: country ?? "", province: province ?? "", city: city ?? "", geographySource };
}
