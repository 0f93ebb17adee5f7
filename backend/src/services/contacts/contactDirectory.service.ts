// The register of contacts: one list of everybody a company knows, in which each person sees only what his rights open. Seeing the
// party does not yet show its accounts, nor the account its party.
import { groupBy } from "../../../../lib/groupBy.js";
import { database, type TransactionClient } from "../../database.js";
import { badRequest, forbidden } from "../../errors.js";
import { type ProfileKind, where } from "./contactProfileAccess.service.js";
import {
  findEntries,
  mergedInto,
  type RegisterEntry,
  type RegisterFilter,
  type RegisterOrder,
} from "./contactRegisterQuery.js";
import {
  customerFields,
  listedCustomer,
  listedVendor,
  partyFields,
  partyRow,
  profileRow,
  type RegisterAccess,
  vendorFields,
} from "./contactRegisterRow.js";
import { type CrmContext, can, page as pageOf } from "./crmCore.service.js";
import { enteredText } from "./enteredText.js";
import { ROLE_KEYS } from "./partyRecord.js";

/**
 * Rights are checked first, then the query is read, and only then does a transaction open. Finding
 * the entries and describing them share one RepeatableRead snapshot; otherwise a change between
 * the two could leave the total and the rows in disagreement.
 */
export async function getRegister(asker: CrmContext, query: Record<string, unknown>) {
  // registrationAll is kept out of the access that goes back to the caller. The check below loses
  // nothing by it, since it is true only where registration is true too.
  const { registrationAll, ...access } = accessOf(asker);
  if (!Object.values(access).some(Boolean)) throw forbidden("You do not have access to contacts");
  const { filter, order, paging } = readQuery(query);
  return database.$transaction(
    async (transaction) => {
      // The page in the answer is the one found here, not the one asked for, because a number past
      // the end is brought back to the last page.
      const { total, page, entries } = await findEntries(transaction, asker, filter, { ...order, ...paging });
      const rows = await describe(transaction, asker, { ...access, registrationAll }, entries);
      return { rows, total, page, pageSize: paging.pageSize, ...order, access };
    },
    { isolationLevel: "RepeatableRead", maxWait: 5000, timeout: 15_000 },
  );
}

/**
 * The last right is a wider form of the one before it: marketing.activity.read opens nothing here
 * without contacts.register.
 */
function accessOf(asker: CrmContext): RegisterAccess {
  const holds = (key: string) => asker.privileges.includes(key);
  return {
    relationships: can(asker, "read"),
    customerAccounts: holds("customers.manage"),
    vendorAccounts: holds("vendors.manage"),
    registration: holds("contacts.register"),
    registrationAll: holds("contacts.register") && holds("marketing.activity.read"),
  };
}

/**
 * An unknown role is refused, but an unknown status or sorting falls back to its default: both
 * states, by name, ascending.
 */
function readQuery(query: Record<string, unknown>) {
  const role = ROLE_KEYS.find((key) => key === query.role) ?? null;
  if (!role && query.role && query.role !== "all") throw badRequest("Choose a valid contact role");
  // Anything but a string counts as no search. The limit applies to the text after enteredText has
  // been over it.
  const search = typeof query.search === "string" ? enteredText(query.search) : "";
  if (search.length > 200) throw badRequest("Search must be 200 characters or fewer");
  // Null stands for no filter, which is not the same as false: false leaves only the inactive.
  const isActive = query.status === "active" ? true : query.status === "inactive" ? false : null;
  const filter: RegisterFilter = { role, search, isActive };
  const order: RegisterOrder = {
    sortKey: query.sortKey === "isActive" ? "isActive" : "displayName",
    sortDir: query.sortDir === "desc" ? "desc" : "asc",
  };
  return { filter, order, paging: pageOf(query) };
}

/**
 * Reads everything for one page in a few queries instead of one per entry, then puts the rows
 * together in the order of the entries. An entry whose record is not among those read yields no
 * row.
 */
async function describe(
  transaction: TransactionClient,
  asker: CrmContext,
  access: RegisterAccess,
  entries: readonly RegisterEntry[],
) {
  const { legalEntityId, actorUserId } = asker;
  const idsOf = (kind: RegisterEntry["kind"]) => entries.filter((entry) => entry.kind === kind).map(({ id }) => id);
  const rootIds = idsOf("party");
  // Leads from each party to the one that survives. If party 7 was merged into party 4, the map
  // holds 4→4 and 7→4, so whatever hangs on 7 is shown under 4.
  const rootOf = new Map(rootIds.map((id) => [id, id]));
  for (const { partyId, rootId } of await mergedInto(transaction, asker, rootIds)) rootOf.set(partyId, rootId);
  const memberIds = [...rootOf.keys()];
  // An account is wanted if it is an entry itself or belongs to a listed party or one merged into
  // it. The asker's rights are joined by AND, so a visible party does not bring along an account
  // he may not see.
  const shown = (kind: ProfileKind) => ({
    AND: [where(asker, kind), { OR: [{ id: { in: idsOf(kind) } }, { partyId: { in: memberIds } }] }],
  });
  const inOrder = { orderBy: { id: "asc" } } as const;

  // Only surviving parties are read for their own fields; merged ones contribute accounts and
  // roles. Roles with an end date are left out.
  const [parties, customers, vendors, roles] = await Promise.all([
    transaction.party.findMany({ where: { id: { in: rootIds } }, select: partyFields(legalEntityId) }),
    transaction.customer.findMany({ where: shown("customer"), select: customerFields, ...inOrder }),
    transaction.vendor.findMany({ where: shown("vendor"), select: vendorFields, ...inOrder }),
    transaction.partyRole.findMany({ where: { partyId: { in: memberIds }, effectiveUntil: null }, ...inOrder }),
  ]);
  const profiles = [...customers.map(listedCustomer), ...vendors.map(listedVendor)];
  // An account without a party looks up 0, which is no party's id, and so falls under no listed
  // party.
  const profilesByRoot = groupBy(profiles, ({ partyId }) => rootOf.get(partyId ?? 0));
  const rolesByRoot = groupBy(roles, ({ partyId }) => rootOf.get(partyId));
  const partyById = new Map(parties.map((party) => [party.id, party]));
  return entries.flatMap(({ kind, id }) => {
    const given = { access, actorUserId };
    if (kind !== "party") {
      // The kind must match as well, since a customer and a vendor can have the same id.
      const profile = profiles.find((candidate) => candidate.kind === kind && candidate.id === id);
      return profile ? [profileRow(profile, given)] : [];
    }
    const party = partyById.get(id);
    // Roles of merged parties count too, so one that both parties held occurs twice in this list.
    const held = (rolesByRoot.get(id) ?? []).map(({ role }) => role);
    return party ? [partyRow(party, held, profilesByRoot.get(id) ?? [], given)] : [];
  });
}
