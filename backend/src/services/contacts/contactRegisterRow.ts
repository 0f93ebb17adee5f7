// One row of the register of contacts: a party with all the accounts that its asker may see, or such an account by itself.
import type { Prisma } from "../../../../generated/prisma/client.js";
import type { ProfileKind } from "./contactProfileAccess.service.js";
import {
  blank,
  customerGeography,
  partyGeography,
  partyGeographySelect,
  type RecordedGeography,
} from "./recordedContactGeography.service.js";

/**
 * Brings parties, customers and vendors that were already fetched into rows of one shape. An
 * account first becomes a ListedProfile through listedCustomer or listedVendor; partyRow then
 * joins such profiles to their party, while profileRow lets one stand alone. Both end in row,
 * which works out roles, leading contact values and access. Nothing is queried or filtered by
 * visibility here, so whoever passes profiles must have left out those that the asker may not see.
 */
type ListedPoint = { kind: string; value: string; isPrimary: boolean; label?: string | null };

/** A customer or a supplier, told in the same words. */
export type ListedProfile = {
  kind: ProfileKind;
  id: number;
  name: string;
  displayName: string;
  partyId: number | null;
  createdByUserId: number | null;
  isActive: boolean;
  contactPoints: ListedPoint[];
  geography: RecordedGeography;
};

export type RegisterAccess = {
  relationships: boolean;
  customerAccounts: boolean;
  vendorAccounts: boolean;
  registration: boolean;
  registrationAll: boolean;
};

const sharedFields = {
  ...{ id: true, partyId: true, name: true, email: true, whatsapp: true },
  ...{ isActive: true, createdByUserId: true },
} as const;

/**
 * The literal values kept by `as const` let Prisma derive the parameter type of listedCustomer, so
 * a column must be selected here before that function can read it.
 */
export const customerFields = {
  ...{ ...sharedFields, companyName: true, phone1: true },
  ...{ country: true, province: true, city: true },
} as const satisfies Prisma.CustomerSelect;

export const vendorFields = { ...sharedFields, phone: true } as const satisfies Prisma.VendorSelect;

/**
 * Points come in order of id, which makes the fallback in firstOf stable: without a primary point,
 * the oldest id wins.
 */
export const partyFields = (legalEntityId: number) =>
  ({
    ...partyGeographySelect(legalEntityId),
    ...{ displayName: true, isActive: true },
    contactPoints: { select: { kind: true, value: true, isPrimary: true, label: true }, orderBy: { id: "asc" } },
  }) satisfies Prisma.PartySelect;

type ListedParty = Prisma.PartyGetPayload<{ select: ReturnType<typeof partyFields> }>;

/**
 * An empty companyName falls back to name just as a null one does: "" and "Ann" give "Ann". The
 * register's SQL sorts by the same rule, so the order fits the names shown.
 */
export function listedCustomer(customer: Prisma.CustomerGetPayload<{ select: typeof customerFields }>): ListedProfile {
  const { id, name, companyName, partyId, createdByUserId, isActive, phone1 } = customer;
  return {
    ...{ kind: "customer", id, name, displayName: companyName || name, partyId, createdByUserId, isActive },
    ...{ contactPoints: pointsOf({ ...customer, phone: phone1 }), geography: customerGeography(customer) },
  };
}

/**
 * The vendor selection holds no place columns, so the geography stays blank.
 */
export function listedVendor(vendor: Prisma.VendorGetPayload<{ select: typeof vendorFields }>): ListedProfile {
  const { id, name, partyId, createdByUserId, isActive } = vendor;
  return {
    ...{ kind: "vendor", id, name, displayName: name, partyId, createdByUserId, isActive },
    ...{ contactPoints: pointsOf(vendor), geography: blank() },
  };
}

export function partyRow(
  party: ListedParty,
  heldRoles: readonly string[],
  profiles: readonly ListedProfile[],
  given: { access: RegisterAccess; actorUserId: number },
) {
  const { id, displayName, isActive, contactPoints, legalEntityId } = party;
  return row({
    ...{ kind: "party" as const, id, partyId: id, displayName, isActive, contactPoints, heldRoles, profiles, ...given },
    geography: partyGeography(party, legalEntityId),
  });
}

/**
 * The null partyId must follow the spread, or the profile's own would win: the row names no party
 * even where the account points to one.
 */
export function profileRow(profile: ListedProfile, given: { access: RegisterAccess; actorUserId: number }) {
  return row({ ...profile, partyId: null, heldRoles: [], profiles: [profile], ...given });
}

function row(given: {
  kind: "party" | ProfileKind;
  id: number;
  partyId: number | null;
  displayName: string;
  isActive: boolean;
  contactPoints: readonly ListedPoint[];
  geography: RecordedGeography;
  heldRoles: readonly string[];
  profiles: readonly ListedProfile[];
  access: RegisterAccess;
  actorUserId: number;
}) {
  const { kind, id, partyId, displayName, isActive, contactPoints, geography, profiles, access, actorUserId } = given;
  const ofKind = (wanted: ProfileKind) => profiles.filter((profile) => profile.kind === wanted);
  const shown = (wanted: ProfileKind) => ofKind(wanted).map((profile) => ({ id: profile.id, name: profile.name }));
  // Prefers the first primary point of the kind, then the first of any, then null. With phones A
  // (not primary) and B (primary) it gives B.
  const firstOf = (wanted: string) => {
    const points = contactPoints.filter((point) => point.kind === wanted);
    return (points.find(({ isPrimary }) => isPrimary) ?? points[0])?.value ?? null;
  };
  const isOwn = ({ createdByUserId }: ListedProfile) => access.registrationAll || createdByUserId === actorUserId;
  // The set drops repeats: a held role "customer" and two customer accounts give "customer" once.
  // A party without accounts gets no registration access, even with registrationAll, because
  // `some` on an empty list is false.
  return {
    ...{ key: `${kind}:${id}`, kind, id, partyId, displayName, isActive, ...geography },
    roles: [...new Set([...given.heldRoles, ...ofKind("customer").map(kindOf), ...ofKind("vendor").map(kindOf)])],
    contactPoints,
    ...{ email: firstOf("email"), phone: firstOf("phone"), whatsapp: firstOf("whatsapp") },
    customerProfiles: shown("customer"),
    vendorProfiles: shown("vendor"),
    access: {
      relationship: kind === "party",
      customerAccount: access.customerAccounts && ofKind("customer").length > 0,
      vendorAccount: access.vendorAccounts && ofKind("vendor").length > 0,
      registration: access.registration && profiles.some(isOwn),
    },
  };
}

const kindOf = ({ kind }: ListedProfile): string => kind;

/**
 * Null and empty values yield no point. An account has one value of each kind here, so each counts
 * as primary.
 */
function pointsOf(numbers: { email: string | null; phone: string | null; whatsapp: string | null }): ListedPoint[] {
  return (["email", "phone", "whatsapp"] as const).flatMap((kind) => {
    const value = numbers[kind];
    return value ? [{ kind, value, isPrimary: true }] : [];
  });
}
