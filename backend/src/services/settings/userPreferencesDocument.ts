// A person's preferences as one document: the settings that follow the person from device to device.
import { dayMilliseconds } from "../../../../lib/durations.js";
import { isRecord, recordOf } from "../../../../lib/isRecord.js";
import { shortened } from "../../../../lib/shortened.js";
import { flag, identifierList, logoUrl, oneOf, pageMargin, wholeNumber } from "./preferenceRules.js";
import { mergeWorkspaceViews, normalizeWorkspaceViews, type WorkspaceViews } from "./workspaceViews.js";

/**
 * A section as it was stored or sent: the field names are expected, but their values may be
 * anything.
 */
type Source = Record<string, unknown>;

export type ConnectedGoogleAccount = {
  subjectFingerprint: string;
  email: string;
  linkedAt: string | null;
  scopes: string[];
};

/**
 * Derived from the functions below, so a new setting needs no second declaration. A new section
 * also has to be listed in eachSection, which does not compile without it.
 */
type Sections = { [Name in keyof typeof sections]: ReturnType<(typeof sections)[Name]> };

/**
 * The eight sections and connectedAccounts are always present. The optional parts appear only when
 * something usable was stored or sent for them, so a reader must expect them to be absent.
 */
export type UserPreferences = { version: 1 } & Sections & {
    connectedAccounts: { google?: ConnectedGoogleAccount };
    workspaceViews?: WorkspaceViews;
    assistantGuidance?: ReturnType<typeof assistantGuidance>;
    shell?: { sidebarExpanded: boolean };
  };

/** The sections that a patch may change field by field, and return to their defaults with null. */
const sections = {
  // Every field passes through a rule, so an unknown field disappears and a missing one gets its
  // default. The entries of customElements are the exception: any list is kept as it is, without a
  // look at its contents.
  printLayout: (from: Source) => ({
    template: oneOf(from.template, ["classic", "modern"], "modern"),
    density: oneOf(from.density, ["compact", "comfortable"], "comfortable"),
    logoUrl: logoUrl(from.logoUrl),
    showLogo: flag(from.showLogo, true),
    showPaymentDetails: flag(from.showPaymentDetails, true),
    showSignatureLines: flag(from.showSignatureLines, true),
    pageMarginMm: pageMargin(from.pageMarginMm),
    customLayoutEnabled: flag(from.customLayoutEnabled, false),
    customElements: listOrNull(from.customElements),
  }),
  // A cache lifetime of 0 or 2000 minutes lies outside 1 to 1440 and becomes 15.
  search: (from: Source) => ({
    rememberQueries: flag(from.rememberQueries, true),
    includeDescriptions: flag(from.includeDescriptions, true),
    preferExactMatches: flag(from.preferExactMatches, false),
    cacheLifetimeMin: wholeNumber(from.cacheLifetimeMin, 1, 1440, 15),
  }),
  // Nothing sent or stored has an influence here; every document gets this one value.
  security: (_from: Source) => ({ sessionMode: "everyLaunch" }),
  appearance: (from: Source) => ({
    titlebarStyle: oneOf(
      from.titlebarStyle,
      ["custom", "macos", "linux", "windows", "compact", "glass", "enterprise"],
      "custom",
    ),
    windowMode: oneOf(from.windowMode, ["windowed", "maximized", "fullscreen"], "windowed"),
    titlebarDensity: oneOf(from.titlebarDensity, ["comfortable", "compact"], "comfortable"),
    showWindowStatus: flag(from.showWindowStatus, true),
    reducedMotion: flag(from.reducedMotion, false),
    lowPowerMode: flag(from.lowPowerMode, false),
  }),
  // Numbers may arrive as text, so "50" is a valid page size. An absent precision becomes 2, but
  // null counts as 0 and is kept. The time zone is trimmed before it is cut to 64, and if nothing
  // is left it becomes UTC.
  erp: (from: Source) => ({
    currencyPrecision: wholeNumber(from.currencyPrecision, 0, 6, 2),
    timezone: shortened(textOr(from.timezone, "").trim(), 64) || "UTC",
    pageSize: wholeNumber(from.pageSize, 5, 200, 25),
    audioNotifications: flag(from.audioNotifications, false),
    defaultInvoiceNote: shortened(textOr(from.defaultInvoiceNote, ""), 500),
    dbCacheLimitMb: wholeNumber(from.dbCacheLimitMb, 32, 4096, 128),
    backupRetentionDays: wholeNumber(from.backupRetentionDays, 1, 3650, 30),
  }),
  // All notices are on by default except low stock and email alerts. The two numbers start at 1,
  // so a 0 returns to the default: 1 day overdue, or 10 pieces in stock.
  notifications: (from: Source) => ({
    desktopEnabled: flag(from.desktopEnabled, true),
    overdueInvoices: flag(from.overdueInvoices, true),
    overdueInvoiceDays: wholeNumber(from.overdueInvoiceDays, 1, 365, 1),
    approvalRequests: flag(from.approvalRequests, true),
    activityReminders: flag(from.activityReminders, true),
    assignments: flag(from.assignments, true),
    lowStock: flag(from.lowStock, false),
    lowStockThreshold: wholeNumber(from.lowStockThreshold, 1, 100_000, 10),
    paymentReceived: flag(from.paymentReceived, true),
    targetAchieved: flag(from.targetAchieved, true),
    periodClosing: flag(from.periodClosing, true),
    emailAlerts: flag(from.emailAlerts, false),
  }),
  reports: (from: Source) => ({
    defaultDateRange: oneOf(
      from.defaultDateRange,
      [
        "thisMonth",
        "lastMonth",
        "thisQuarter",
        "lastQuarter",
        "thisYear",
        "lastYear",
        "last30days",
        "last90days",
        "custom",
      ],
      "thisMonth",
    ),
    defaultComparePeriod: oneOf(
      from.defaultComparePeriod,
      ["lastYear", "lastQuarter", "lastMonth", "none"],
      "lastYear",
    ),
    exportFormat: oneOf(from.exportFormat, ["pdf", "csv", "excel"], "pdf"),
    includeZeroBalance: flag(from.includeZeroBalance, false),
    autoGroupByMonth: flag(from.autoGroupByMonth, true),
  }),
  developer: (from: Source) => ({
    debugMode: flag(from.debugMode, false),
    logLevel: oneOf(from.logLevel, ["info", "debug", "warn", "error"], "info"),
  }),
};

/**
 * Taken from the section itself with an empty source, so these defaults cannot drift from those a
 * person gets. The custom layout is left out. It is computed when the module loads and must
 * therefore stand below sections.
 */
export const DEFAULT_PRINT_LAYOUT = (() => {
  const { customLayoutEnabled: _enabled, customElements: _elements, ...layout } = sections.printLayout({});
  return layout;
})();

/** Reads whatever is stored as a whole document. Reading its result again changes nothing. */
export function normalizeUserPreferences(stored: unknown): UserPreferences {
  const source = recordOf(stored);
  // This has no default: anything but true or false leaves out the shell altogether, so "never
  // chosen" stays distinct from "closed".
  const sidebarExpanded = recordOf(source.shell).sidebarExpanded;
  return {
    version: 1,
    ...eachSection((name) => recordOf(source[name])),
    connectedAccounts: connectedAccounts(source.connectedAccounts),
    ...("workspaceViews" in source ? { workspaceViews: normalizeWorkspaceViews(source.workspaceViews) } : {}),
    ...("assistantGuidance" in source
      ? { assistantGuidance: assistantGuidance(recordOf(source.assistantGuidance)) }
      : {}),
    ...(typeof sidebarExpanded === "boolean" ? { shell: { sidebarExpanded } } : {}),
  };
}

/**
 * Lays the patch over the normalized document and normalizes the outcome. It writes nothing; the
 * caller has to keep others from changing the stored document between reading and saving.
 */
export function mergeUserPreferencesPatch(stored: unknown, patch: unknown): UserPreferences {
  const base = normalizeUserPreferences(stored);
  const changes = recordOf(patch);
  // Starting from the whole base keeps what the patch does not mention. The connected accounts
  // come from there alone, since no step below reads them from the changes.
  const merged: Source = {
    ...base,
    ...eachSection((name) => {
      // Null empties the section, so each field takes its default. Anything else that is not a
      // record changes nothing. An unusable field falls to its default and not to the stored
      // value: a page size of 1000 sent over a stored 50 gives 25.
      const change = changes[name];
      return change === null ? {} : { ...base[name], ...recordOf(change) };
    }),
  };
  // Views are merged one by one according to their times, so a device with old views cannot undo a
  // later arrangement. Null does not clear them, unlike a section.
  if (isRecord(changes.workspaceViews)) {
    merged.workspaceViews = mergeWorkspaceViews(base.workspaceViews ?? {}, changes.workspaceViews);
  }
  // Fields that were not sent stay, but a list that was sent replaces the stored one. With "first"
  // stored and "second" sent as completed tours, only "second" remains, so a device must send its
  // full list.
  if (isRecord(changes.assistantGuidance)) {
    merged.assistantGuidance = { ...base.assistantGuidance, ...changes.assistantGuidance };
  }
  // The key itself is removed, so the shell is absent from the result instead of returning to a
  // default. A shell without a true or false in it leaves the stored choice alone.
  if (changes.shell === null) delete merged.shell;
  else if (typeof recordOf(changes.shell).sidebarExpanded === "boolean") merged.shell = changes.shell;
  // The parts merged above are still as they were sent. This pass applies their rules and drops
  // extra fields, such as others inside the shell.
  return normalizeUserPreferences(merged);
}

/**
 * Reading and merging differ only in where a section's source comes from, which sourceOf decides.
 * The names are written out so that each section keeps its own type.
 */
function eachSection(sourceOf: (name: keyof Sections) => Source): Sections {
  return {
    printLayout: sections.printLayout(sourceOf("printLayout")),
    search: sections.search(sourceOf("search")),
    security: sections.security(sourceOf("security")),
    appearance: sections.appearance(sourceOf("appearance")),
    erp: sections.erp(sourceOf("erp")),
    notifications: sections.notifications(sourceOf("notifications")),
    reports: sections.reports(sourceOf("reports")),
    developer: sections.developer(sourceOf("developer")),
  };
}

/** Progress through tours and tips alone. Nothing that was asked or answered is ever kept here. */
function assistantGuidance(from: Source) {
  // Leaves room for a device whose clock runs up to a day ahead. A time beyond that, or one sent
  // as text, becomes 0.
  const latest = Date.now() + dayMilliseconds;
  return {
    version: 1,
    guideMode: from.guideMode === true,
    completedTours: identifierList(from.completedTours),
    dismissedTours: identifierList(from.dismissedTours),
    dismissedTips: identifierList(from.dismissedTips),
    updatedAt: typeof from.updatedAt === "number" ? wholeNumber(from.updatedAt, 0, latest, 0) : 0,
  };
}

/** The mark of a linked Google account. Single sign-on writes it; a patch cannot. */
function connectedAccounts(stored: unknown): { google?: ConnectedGoogleAccount } {
  // Both levels may be missing or of the wrong kind; either way the fingerprint is then undefined
  // and the answer is an empty object.
  const google = recordOf(recordOf(stored).google);
  const { subjectFingerprint, linkedAt } = google;
  // The fingerprint must be exactly 64 lower-case hexadecimal digits. Without it the whole link is
  // dropped, even if an email address is there.
  if (typeof subjectFingerprint !== "string" || !/^[0-9a-f]{64}$/.test(subjectFingerprint)) return {};
  // An unreadable date becomes null and the account stays linked. The check for NaN is needed
  // because toISOString throws on an invalid date.
  const linked = typeof linkedAt === "string" ? new Date(linkedAt) : null;
  return {
    google: {
      subjectFingerprint,
      email: shortened(textOr(google.email, "").trim().toLowerCase(), 320),
      linkedAt: linked && !Number.isNaN(linked.getTime()) ? linked.toISOString() : null,
      scopes: ["openid", "email", "profile"],
    },
  };
}

/**
 * Null means that no list was given, which stays distinct from a list that was emptied.
 */
function listOrNull(value: unknown): unknown[] | null {
  return Array.isArray(value) ? value : null;
}

/**
 * Numbers and records are not turned into text: a note sent as 5 becomes the fallback, not "5".
 */
function textOr(value: unknown, fallback: string): string {
  return typeof value === "string" ? value : fallback;
}
