// How far a company lets its documents change: invoices and bills after posting, the others after their first status.
import { isRecord, recordOf } from "../../../../lib/isRecord.js";
import { type AnyClient, database } from "../../database.js";
import { badRequest } from "../../errors.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";

/**
 * True opens a posted document here, while in StatusPolicy true closes one. A missing flag reads
 * as false in both, so it forbids here and permits there.
 */
type PostedPolicy = { allowEditAfterPost: boolean; allowDeleteAfterPost: boolean };
type StatusPolicy = { restrictEditsToInitialStatus: boolean; restrictDeletesToInitialStatus: boolean };
/**
 * Follows the keys of INITIAL_STATUS: a kind added there becomes a required section of
 * DocumentPolicies, and normalizeDocumentPolicies does not compile until it returns that section.
 */
export type PolicedDocument = keyof typeof INITIAL_STATUS;
export type DocumentPolicies = { version: 1; arInvoice: PostedPolicy; apBill: PostedPolicy } & Record<
  PolicedDocument,
  StatusPolicy
>;
type Operation = "edit" | "delete";

/** The first status of each kind of document. */
export const INITIAL_STATUS = {
  salesEstimate: "draft",
  salesOrder: "draft",
  creditMemo: "openCredit",
  customerStatement: "ready",
  purchaseOrder: "draft",
  itemReceipt: "pendingBill",
  vendorCredit: "openCredit",
} as const;

/**
 * Evaluated while the module loads, which works because function declarations are hoisted; the
 * readers below could not become const arrow functions without moving up.
 */
export const DEFAULT_DOCUMENT_POLICIES: Readonly<DocumentPolicies> = normalizeDocumentPolicies(null);

/** A complete document for whatever is stored: only a stored true permits or restricts. */
export function normalizeDocumentPolicies(stored: unknown): DocumentPolicies {
  const sections = recordOf(stored);
  return {
    version: 1,
    arInvoice: readPostedPolicy(sections.arInvoice),
    // Bills can be edited unless the company has said anything about them.
    apBill: readPostedPolicy(sections.apBill ?? { allowEditAfterPost: true }),
    salesEstimate: readStatusPolicy(sections.salesEstimate),
    salesOrder: readStatusPolicy(sections.salesOrder),
    creditMemo: readStatusPolicy(sections.creditMemo),
    customerStatement: readStatusPolicy(sections.customerStatement),
    purchaseOrder: readStatusPolicy(sections.purchaseOrder),
    itemReceipt: readStatusPolicy(sections.itemReceipt),
    vendorCredit: readStatusPolicy(sections.vendorCredit),
  };
}

/** The stored policies with the flags that a request gives, by their truth value. */
export function mergeDocumentPoliciesPayload(stored: unknown, patch: unknown): DocumentPolicies {
  // Starting from the normalized policies keeps the default for bills: with nothing stored, a
  // patch of only allowDeleteAfterPost leaves bill edits allowed, whereas a bare section with that
  // one flag would read as forbidding them. Sections that the patch invents are never visited.
  const merged = Object.entries(normalizeDocumentPolicies(stored)).map(([section, current]) => {
    // A flag that is present counts even when falsy: 0 or null switches it off, and the string
    // "false" switches it on. A flag that is absent keeps its current value.
    const changes = Object.entries(recordOf(recordOf(patch)[section])).map(([flag, value]) => [flag, Boolean(value)]);
    return [section, isRecord(current) ? { ...current, ...Object.fromEntries(changes) } : current];
  });
  // The second pass drops flag names that the patch made up. The version is no record, so it came
  // through the merge untouched.
  return normalizeDocumentPolicies(Object.fromEntries(merged));
}

export async function getDocumentPoliciesForEntity(legalEntityId?: number | null): Promise<DocumentPolicies> {
  return getDocumentPoliciesInTx(database, legalEntityId ?? (await getDefaultLegalEntityId()));
}

/**
 * Takes the client so that a caller inside a transaction reads through that same transaction. A
 * company that is not found gets the default policies, not an error.
 */
export async function getDocumentPoliciesInTx(client: AnyClient, legalEntityId: number): Promise<DocumentPolicies> {
  const company = await client.legalEntity.findUnique({
    where: { id: legalEntityId },
    select: { documentPolicies: true },
  });
  return normalizeDocumentPolicies(company?.documentPolicies);
}

export function assertArInvoicePostedMutate(
  policies: DocumentPolicies,
  operation: Operation,
  hasPostedJournal: boolean,
): void {
  if (hasPostedJournal) refuseAfterPost("invoices", policies.arInvoice, operation);
}

export function assertApBillPostedMutate(
  policies: DocumentPolicies,
  operation: Operation,
  hasPostedJournal: boolean,
): void {
  if (hasPostedJournal) refuseAfterPost("bills", policies.apBill, operation);
}

/**
 * Checks the restriction first, so an unrestricted document passes in any status. Once restricted,
 * a null or undefined status is refused too, since it equals no first status: a credit memo passes
 * as "openCredit" and fails as "applied" or null.
 */
export function assertWorkflowInitialOnly(
  policies: DocumentPolicies,
  section: PolicedDocument,
  operation: Operation,
  status: string | null | undefined,
): void {
  const { restrictEditsToInitialStatus, restrictDeletesToInitialStatus } = policies[section];
  const isRestricted = operation === "edit" ? restrictEditsToInitialStatus : restrictDeletesToInitialStatus;
  if (!isRestricted || status === INITIAL_STATUS[section]) return;
  const change = operation === "edit" ? "edited" : "removed";
  throw badRequest(`Company policy: this document can only be ${change} while it is in its initial workflow status.`);
}

/**
 * Reached only for documents with a posted journal. The operation picks both the flag and the
 * advice in the message.
 */
function refuseAfterPost(documents: string, policy: PostedPolicy, operation: Operation): void {
  const isEdit = operation === "edit";
  if (isEdit ? policy.allowEditAfterPost : policy.allowDeleteAfterPost) return;
  throw badRequest(
    `Company policy: ${documents} cannot be ${isEdit ? "edited" : "deleted"} after they are posted to the ledger. Change this under Settings → Document policies, or ${isEdit ? "void and reissue" : "use the void workflow"}.`,
  );
}

/**
 * Compares with true itself, so a stored "true" or 1 grants nothing. Truthy request values become
 * real booleans earlier, in mergeDocumentPoliciesPayload.
 */
function readPostedPolicy(section: unknown): PostedPolicy {
  const { allowEditAfterPost, allowDeleteAfterPost } = recordOf(section);
  return { allowEditAfterPost: allowEditAfterPost === true, allowDeleteAfterPost: allowDeleteAfterPost === true };
}

function readStatusPolicy(section: unknown): StatusPolicy {
  const { restrictEditsToInitialStatus, restrictDeletesToInitialStatus } = recordOf(section);
  return {
    restrictEditsToInitialStatus: restrictEditsToInitialStatus === true,
    restrictDeletesToInitialStatus: restrictDeletesToInitialStatus === true,
  };
}
