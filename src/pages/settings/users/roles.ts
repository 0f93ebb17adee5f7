// The roles that people are given, and what each right is called.
import { ROLE_PRESETS } from "../../../../lib/privileges.js";
import { textsToTranslate, textToTranslate, translate } from "../../../i18n/useTranslate.js";
import enterprisePrivileges from "../../../lib/enterprisePrivileges.json";

/**
 * The label is a source text that still has to pass through translate when it is shown, as
 * roleDisplayLabel does. Showing it directly would ignore the chosen language.
 */
export type Role = { key: string; label: string; description: string };

/**
 * The keys are compared with the role of a User, so renaming one here makes people who hold it
 * show the bare key. The key "owner" is also compared literally in UsersPage, where it decides who
 * may delete whom.
 */
export const roles: readonly Role[] = [
  {
    key: "owner",
    label: textToTranslate("Owner"),
    description: textToTranslate("Full control including user administration and protected backups."),
  },
  {
    key: "administrator",
    label: textToTranslate("Administrator"),
    description: textToTranslate("Company setup, operations, and accounting controls without granting owner access."),
  },
  {
    key: "accountant",
    label: textToTranslate("Accountant"),
    description: textToTranslate("Daily accounting, AR/AP, inventory, banking, and reporting."),
  },
  {
    key: "cashier",
    label: textToTranslate("Cashier"),
    description: textToTranslate("Sales, receipts, customers, product lookup, and basic dashboard access."),
  },
  {
    key: "marketer",
    label: textToTranslate("Marketer"),
    description: textToTranslate("Manage assigned contacts, leads and follow-ups without access to financial records."),
  },
  {
    key: "auditor",
    label: textToTranslate("Auditor"),
    description: textToTranslate("Read-focused dashboard and reporting access."),
  },
  {
    key: "external_auditor",
    label: textToTranslate("External auditor"),
    description: textToTranslate(
      "Read-only financial statements, journal/GL drilldown, and compliance controls, plus uploading evidence to PBC requests assigned to them. No other access.",
    ),
  },
];

/** A role of the company's own is called as it was named there. */
export function roleDisplayLabel(key: string | null | undefined): string {
  // The match is exact, including case. The key "auditor" gives the translated "Auditor", an
  // unknown "night shift" comes back unchanged, and null, undefined or an empty string gives
  // "Custom". The last case needs || here, because ?? would let an empty string through.
  const known = roles.find((role) => role.key === key);
  return known ? translate(known.label) : key || translate("Custom");
}

/**
 * A role without a preset yields an empty list, so callers can loop over the result without
 * testing it first.
 */
export function presetOf(role: string): readonly string[] {
  return ROLE_PRESETS.get(role) ?? [];
}

/**
 * The key is the identifier of the right, and the label is the text that people read for it.
 */
export type Privilege = { key: string; label: string };
export type PrivilegeGroup = { title: string; privileges: readonly Privilege[] };

/**
 * Each group maps the key of a right to its text. The order written here is the order in
 * privilegeGroups, because Object.entries follows insertion order for keys like these.
 */
const ownGroups = [
  {
    title: textToTranslate("Ledger"),
    texts: textsToTranslate({
      "dashboard.view": "See the dashboard",
      "reports.view": "See the ledger and its reports",
      "gl.manage": "Post journals and lock periods",
      "banking.manage": "Manage bank and cash",
    }),
  },
  {
    title: textToTranslate("Sales and purchases"),
    texts: textsToTranslate({
      "customers.manage": "Manage customers",
      "ar.invoices.manage": "Manage sales invoices",
      "ar.receipts.manage": "Manage customer receipts",
      "vendors.manage": "Manage suppliers",
      "ap.bills.manage": "Manage supplier bills",
      "ap.payments.manage": "Manage supplier payments",
      "products.manage": "Manage products",
      "inventory.manage": "Manage stock",
      "contacts.register": "Register contacts",
      "marketing.activity.read": "See marketing activity",
    }),
  },
  {
    title: textToTranslate("Accounting books"),
    texts: textsToTranslate({
      "book.view": "See books",
      "book.open": "Open books",
      "book.create": "Create books",
      "book.edit": "Change books",
      "book.close": "Close books",
      "book.archive": "Archive books",
      "book.restore": "Restore books",
      "book.delete": "Delete books",
      "book.password.manage": "Set the passwords of books",
      "opening.view": "See opening balances",
      "opening.edit": "Enter opening balances",
      "opening.finalize": "Finalize opening balances",
    }),
  },
  {
    title: textToTranslate("Audit"),
    texts: textsToTranslate({
      "audit.read": "Read the audit trail",
      "pbc.manage": "Request evidence",
      "pbc.respond": "Provide evidence",
    }),
  },
  {
    title: textToTranslate("Administration"),
    texts: textsToTranslate({
      "settings.manage": "Change company settings",
      "users.manage": "Manage users",
      "backup.manage": "Make and restore backups",
      "maintenance.run": "Run maintenance",
      "system.configure": "Configure the system",
    }),
  },
];

/**
 * Built once, when the module loads. It can call enterpriseGroups ahead of its declaration because
 * function declarations are hoisted; a const arrow function in that place would throw here. Groups
 * are joined end to end, so an enterprise group that shares a title with one above stays a
 * separate entry.
 */
export const privilegeGroups: readonly PrivilegeGroup[] = [
  ...ownGroups.map(({ title, texts }) => ({
    title,
    privileges: Object.entries(texts).map(([key, label]) => ({ key, label })),
  })),
  ...enterpriseGroups(),
];

/**
 * Turns a flat map of key to [group, label] into titled groups.
 */
function enterpriseGroups(): PrivilegeGroup[] {
  // Missing parts get defaults: an entry with only a group is labelled with its own key, and an
  // empty entry lands in the group titled "". Defaults replace undefined only, so an empty label
  // in the data stays empty.
  const all = Object.entries(enterprisePrivileges).map(([key, [group = "", label = key]]) => ({ key, group, label }));
  // A Set keeps the order of first appearance, so groups met as A, B, A give the titles A, B.
  const titles = [...new Set(all.map(({ group }) => group))];
  // Rights of one group may lie scattered in the data; the filter gathers them and keeps their
  // relative order.
  return titles.map((title) => ({ title, privileges: all.filter(({ group }) => group === title) }));
}
