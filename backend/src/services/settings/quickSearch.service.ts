// Finds accounts, parties, products, documents and journals of the selected book by a few letters, each with the page that
// shows it. Nobody is shown what their own pages would refuse.
import type { Currency, Prisma } from "../../../../generated/prisma/client.js";
import type { RequestBookScope } from "../../bookRequestContext.js";
import { likeText } from "../../database/likeText.js";
import { database } from "../../database.js";
import { badRequest } from "../../errors.js";
import { textOf } from "../../requestInput.js";
import { type CrmAsker, can, scope as visibleTo } from "../contacts/crmCore.service.js";
import { requireRequestBookScope } from "../ledger/requestBookScope.service.js";

/**
 * What each kind of record is reduced to, so that one list can show them all. The "to" is a path
 * within the program, with the id either in the path or in its query.
 */
export type SearchResult = { type: string; id: number; label: string; sublabel: string; to: string };
type Asker = { actorUserId: number; privileges: readonly string[] };
type Contains = { contains: string };
/**
 * The shape shared by the searches in the table below. Contacts need to know who asks, so they
 * stand outside it.
 */
type Search = (text: Contains, scope: RequestBookScope) => Promise<SearchResult[]>;

const longestText = 160;
/**
 * The highest ids come first, five for each kind. With nine searches in the table and the
 * contacts, an answer holds at most 50 results.
 */
const newestFive = { orderBy: { id: "desc" }, take: 5 } as const;
/**
 * Amounts are stored without their currency's format, so the document searches fetch the code and
 * the number of decimals along with them.
 */
const withCurrency = { currency: { select: { code: true, precision: true } } } as const;

/**
 * Checks the text, starts every search that the person's privileges allow, and joins the answers
 * into one list.
 */
export async function searchRecords(query: unknown, asker: Asker): Promise<SearchResult[]> {
  const text = textOf(query).trim();
  // Lengths are measured after trimming, so "a " counts as one letter and finds nothing. This is
  // an empty answer rather than an error, because a person who has just begun to type passes
  // through it.
  if (text.length < 2) return [];
  if (text.length > longestText) {
    throw badRequest(`Search must contain at most ${longestText} characters.`, { code: "SEARCH_QUERY_TOO_LONG" });
  }
  // Asked for only now, so that a text too short to search needs no selected book.
  const scope = requireRequestBookScope();
  const contains = { contains: likeText(text) };
  // A kind without its privilege is never queried, rather than filtered out of the answer. One
  // privilege may open several kinds: reports.view brings both accounts and journals.
  const allowed = searches.filter(([privilege]) => asker.privileges.includes(privilege));
  // Calling each search here starts it, so they run side by side. Promise.all returns them in this
  // order whichever ends first, and a single failure fails the whole search.
  const records = allowed.map(([, search]) => search(contains, scope));
  // Contacts depend on more than one privilege: what the person may read and which parties are
  // visible to them. They come last in the answer.
  const contacts = findContacts(contains, { ...asker, legalEntityId: scope.legalEntityId });
  return (await Promise.all([...records, contacts])).flat();
}

/** Each kind with the privilege of its page, in the order of the answer. */
const searches: readonly [privilege: string, search: Search][] = [
  ["reports.view", findAccounts],
  ["customers.manage", findCustomers],
  ["vendors.manage", findVendors],
  ["products.manage", findProducts],
  ["ar.invoices.manage", findInvoices],
  ["ap.bills.manage", findBills],
  ["ar.receipts.manage", findReceipts],
  ["ap.payments.manage", findPayments],
  ["reports.view", findJournals],
];

async function findAccounts(text: Contains, { legalEntityId }: RequestBookScope) {
  const where = { legalEntityId, OR: [{ code: text }, { name: text }] };
  const accounts = await database.account.findMany({ ...newestFive, where });
  return accounts.map(({ id, code, name, type }) =>
    result("account", id, `${code} — ${name}`, type, `/gl/accounts?accountId=${id}`),
  );
}

async function findCustomers(text: Contains, { legalEntityId }: RequestBookScope) {
  // A customer can be found by a field that the result does not show. A match on the email or code
  // still appears under the company name, or the person's name if there is none.
  const where = { legalEntityId, OR: [{ name: text }, { companyName: text }, { email: text }, { code: text }] };
  const customers = await database.customer.findMany({ ...newestFive, where });
  return customers.map(({ id, name, companyName }) =>
    result("customer", id, companyName || name, "Customer", `/ar/customers/${id}/report`),
  );
}

async function findVendors(text: Contains, { legalEntityId }: RequestBookScope) {
  const where = { legalEntityId, OR: [{ name: text }, { code: text }, { email: text }] };
  const vendors = await database.vendor.findMany({ ...newestFive, where });
  return vendors.map(({ id, name }) => result("vendor", id, name, "Vendor", `/ap/vendors/${id}/report`));
}

async function findProducts(text: Contains, { legalEntityId }: RequestBookScope) {
  const where = { legalEntityId, OR: [{ name: text }, { modelNumber: text }, { sku: text }] };
  const products = await database.product.findMany({ ...newestFive, where });
  // The line below the name holds the SKU and model number, whichever exist. With neither, joined
  // gives empty text and the word "Product" takes its place.
  return products.map(({ id, name, sku, modelNumber }) =>
    result("product", id, name, joined(sku, modelNumber) || "Product", `/product/${id}`),
  );
}

async function findInvoices(text: Contains, { legalEntityId }: RequestBookScope) {
  // The text may match the document itself or the name of its customer or vendor, so typing a
  // party's name brings up its newest documents too.
  const where = { legalEntityId, OR: [{ invoiceNumber: text }, { reference: text }, ...ofParty(text)] };
  const invoices = await database.aRInvoice.findMany({ ...newestFive, where, include: withCurrency });
  return invoices.map(({ id, invoiceNumber, currency, totalAmount, status }) => {
    const amount = amountLabel(currency, totalAmount, status);
    return result("invoice", id, `Invoice ${invoiceNumber}`, amount, `/ar/invoices?invoiceId=${id}`);
  });
}

async function findBills(text: Contains, { legalEntityId }: RequestBookScope) {
  const where = { legalEntityId, OR: [{ billNumber: text }, ...ofParty(text)] };
  const bills = await database.aPBill.findMany({ ...newestFive, where, include: withCurrency });
  return bills.map(({ id, billNumber, currency, totalAmount, status }) =>
    result("bill", id, `Bill ${billNumber}`, amountLabel(currency, totalAmount, status), `/ap/bills?billId=${id}`),
  );
}

async function findReceipts(text: Contains, { legalEntityId }: RequestBookScope) {
  const where = { legalEntityId, OR: [{ receiptNumber: text }, { reference: text }, ...ofParty(text)] };
  const receipts = await database.aRReceipt.findMany({ ...newestFive, where, include: withCurrency });
  // Receipts and payments pass no status, so their line ends with the amount.
  return receipts.map(({ id, receiptNumber, currency, amount }) =>
    result("receipt", id, `Receipt ${receiptNumber}`, amountLabel(currency, amount), `/ar/receipts?receiptId=${id}`),
  );
}

async function findPayments(text: Contains, { legalEntityId }: RequestBookScope) {
  const where = { legalEntityId, OR: [{ paymentNumber: text }, { reference: text }, ...ofParty(text)] };
  const payments = await database.aPPayment.findMany({ ...newestFive, where, include: withCurrency });
  return payments.map(({ id, paymentNumber, currency, amount }) =>
    result("payment", id, `Payment ${paymentNumber}`, amountLabel(currency, amount), `/ap/payments?paymentId=${id}`),
  );
}

/** A company's parallel books share its documents, not its journals. */
async function findJournals(text: Contains, { legalEntityId, bookId }: RequestBookScope) {
  // The text and the book must both match. The second OR sits inside AND because an object can
  // hold only one key of that name. With book 7 selected, journals of book 7 and those without a
  // book are found; with no book selected, only those without one.
  const where = {
    legalEntityId,
    OR: [{ entryNumber: text }, { description: text }],
    AND: { OR: [{ bookId: null }, ...(bookId ? [{ bookId }] : [])] },
  };
  const journals = await database.journalEntry.findMany({ ...newestFive, where });
  return journals.map(({ id, entryNumber, description, status }) =>
    result("journal", id, `Journal ${entryNumber}`, joined(description, status), `/gl/journals?journalId=${id}`),
  );
}

/** As in the list of contacts, most people find only those that they look after. */
async function findContacts(text: Contains, asker: Pick<CrmAsker, "legalEntityId" | keyof Asker>) {
  // Without the right to read contacts the answer is empty, not an error, so the other kinds still
  // come through.
  if (!can(asker, "read")) return [];
  // The visibility rule and the text are separate entries of AND. Spread into one object, an OR in
  // either could replace the other, and the limit on whose contacts are shown might be lost.
  const where = {
    isActive: true,
    AND: [visibleTo(asker, "party"), { OR: [{ displayName: text }, { legalName: text }] }],
  };
  const parties = await database.party.findMany({ ...newestFive, where });
  return parties.map(({ id, displayName, kind }) =>
    result("contact", id, displayName, kind, `/crm/contacts?partyId=${id}`),
  );
}

/**
 * These conditions are spread into the OR of each document search, so a match on either side is
 * enough.
 */
function ofParty(name: Contains) {
  return [{ customer: { name } }, { vendor: { name } }];
}

function result(type: string, id: number, label: string, sublabel: string, to: string): SearchResult {
  return { type, id, label, sublabel, to };
}

function amountLabel(
  currency: Pick<Currency, "code" | "precision"> | null,
  amount: Prisma.Decimal,
  status?: string,
): string {
  // A precision of 0 is kept, since only null or undefined gives way to 2. In that case toFixed
  // returns no decimal point, the fraction is undefined, and the label shows the whole number
  // alone.
  const [whole = "", fraction] = amount.toFixed(currency?.precision ?? 2).split(".");
  // Puts a comma wherever a multiple of three digits remains. 1234567.5 with two decimals becomes
  // "1234567.50", is split, and its whole part turns into "1,234,567". The \B keeps a comma from
  // the front of "123456" and from behind a minus sign.
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, ",");
  return joined(currency?.code, fraction === undefined ? grouped : `${grouped}.${fraction}`, status);
}

/**
 * Empty text is dropped along with null and undefined, so no separator is left dangling when a
 * part is missing.
 */
function joined(...parts: (string | null | undefined)[]): string {
  return parts.filter(Boolean).join(" · ");
}
