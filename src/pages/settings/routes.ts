// The pages of the settings.
import {
  AppearanceIcon,
  CompanyIcon,
  CurrencyIcon,
  DeviceIcon,
  DocumentIcon,
  LockIcon,
  MailIcon,
  NoticesIcon,
  PeopleIcon,
  PersonIcon,
  SettingsIcon,
  ViewIcon,
} from "../../design-system/icons.js";
import { textToTranslate } from "../../i18n/useTranslate.js";
import type { WorkspaceRoute } from "../workspaceRoutes.js";
import { emailNotifications } from "./account/emailNotifications.js";
import { person } from "./account/person.js";
import { regionalPolicy } from "./company/companyPolicy.js";
import { companyFields, companyProfile } from "./company/companyProfile.js";
import { workspaceBrand } from "./company/workspaceBrand.js";
import { contentsOf, settingsCategories } from "./settingsPlace.js";

/**
 * One loader for the category pages made from settingsCategories below. The import runs when the
 * function is called, not when this list is read.
 */
const categoryPage = async () => (await import("./SettingsCategoryPage.js")).SettingsCategoryPage;

/**
 * The order counts: within a category, useSettingsDestinations keeps the pages as they stand here,
 * apart from moving those with `navigation` to the end. A route without `settings` is left out of
 * the categories and the search, as are the home page and the category pages themselves.
 */
export const routes: WorkspaceRoute[] = [
  {
    path: "/settings",
    // The only route here with `navigation`. It has no `settings`, so it doesn't list itself among
    // the pages it leads to.
    page: async () => (await import("./SettingsHomePage.js")).SettingsHomePage,
    label: textToTranslate("Settings"),
    navigation: { area: "settings", icon: SettingsIcon },
    withoutBook: true,
  },
  ...Object.values(settingsCategories).map(({ path, title }) => ({
    path,
    page: categoryPage,
    label: title,
    withoutBook: true,
  })),
  {
    path: "/settings/my-account/profile",
    // contentsOf takes the entries from the form itself, so a field added to `person` is found by
    // the search without a change here. Each anchor is the form's name, a hyphen and the field's
    // key.
    page: async () => (await import("./account/ProfilePage.js")).ProfilePage,
    label: textToTranslate("Profile"),
    withoutBook: true,
    settings: {
      category: "account",
      icon: PersonIcon,
      description: textToTranslate("Your name, phone number and picture."),
      scope: "personal",
      contents: contentsOf(person),
    },
  },
  {
    path: "/settings/my-account/security",
    // These parts aren't fields of a form, so their anchors are written by hand. The search turns
    // the second into "/settings/my-account/security#second-factor"; when an anchor is renamed,
    // the place on the page has to follow. The keywords are further names by which a part can be
    // found.
    page: async () => (await import("./account/SecurityPage.js")).SecurityPage,
    label: textToTranslate("Sign-in & security"),
    withoutBook: true,
    settings: {
      category: "account",
      icon: LockIcon,
      description: textToTranslate("Password, second factor, passkeys and the workspace lock."),
      scope: "personal",
      contents: [
        { label: textToTranslate("Password"), anchor: "password" },
        { label: textToTranslate("Second factor"), anchor: "second-factor", keywords: ["MFA", "2FA", "TOTP"] },
        { label: textToTranslate("Passkeys"), anchor: "passkeys" },
        { label: textToTranslate("Workspace lock"), anchor: "lock", keywords: ["PIN"] },
      ],
    },
  },
  {
    path: "/settings/my-account/devices",
    // Without `contents`, this route gives the search a single entry, the page itself, described
    // by the sentence below.
    page: async () => (await import("./account/DevicesPage.js")).DevicesPage,
    label: textToTranslate("Devices"),
    withoutBook: true,
    settings: {
      category: "account",
      icon: DeviceIcon,
      description: textToTranslate("Where you are signed in, and what happened lately."),
      scope: "personal",
    },
  },
  {
    path: "/settings/my-account/email",
    // An address of its own beside "email-notifications": this page has the addresses, the other
    // the choice of what is sent to them.
    page: async () => (await import("./account/EmailAddressesPage.js")).EmailAddressesPage,
    label: textToTranslate("E-mail addresses"),
    withoutBook: true,
    settings: {
      category: "account",
      icon: MailIcon,
      description: textToTranslate("For signing in, for recovery and for notices."),
      scope: "personal",
    },
  },
  {
    path: "/settings/my-account/email-notifications",
    // Built from the same form definition as the page's entries in the search, so labels and
    // anchors can't drift apart from the fields.
    page: async () => (await import("./account/EmailNotificationsPage.js")).EmailNotificationsPage,
    label: textToTranslate("E-mail notifications"),
    withoutBook: true,
    settings: {
      category: "account",
      icon: NoticesIcon,
      description: textToTranslate("What we write to you about."),
      scope: "personal",
      contents: contentsOf(emailNotifications),
    },
  },
  {
    path: "/settings/my-account/appearance",
    // What can be set here isn't listed in `contents`. This route adds only the page to the
    // search; entries for single settings can still come from settingsRegistry, where they name
    // this path as their parentRoute.
    page: async () => (await import("./account/AppearancePage.js")).AppearancePage,
    label: textToTranslate("Appearance"),
    withoutBook: true,
    settings: {
      category: "account",
      icon: AppearanceIcon,
      description: textToTranslate("Light or dark, language, size, and what makes reading easier."),
      scope: "personal",
    },
  },
  {
    path: "/settings/my-account/preferences",
    // The path doubles as the id of the page's entry in the search, and registry entries are
    // matched to it by exact comparison. A changed path has to be changed there too.
    page: async () => (await import("./account/PreferencesPage.js")).PreferencesPage,
    label: textToTranslate("Preferences"),
    withoutBook: true,
    settings: {
      category: "account",
      icon: ViewIcon,
      description: textToTranslate("Time zone, length of lists and sounds."),
      scope: "personal",
    },
  },
  {
    path: "/settings/company/profile",
    // Three forms share this page, and their names keep the anchors apart: "company-name",
    // "policy-regional-timezone" and "brand-borderRadius". companyFields is passed in place of
    // companyProfile.fields, so the questions that concern one kind of business alone don't turn
    // up in the search for everybody.
    page: async () => (await import("./company/CompanyProfilePage.js")).CompanyProfilePage,
    label: textToTranslate("Company profile"),
    privilege: "settings.manage",
    settings: {
      category: "company",
      icon: CompanyIcon,
      description: textToTranslate("Name, address, logo and kind of business."),
      scope: "company",
      contents: [
        ...contentsOf({ name: companyProfile.name, fields: companyFields }),
        ...contentsOf(regionalPolicy),
        ...contentsOf(workspaceBrand),
      ],
    },
  },
  {
    path: "/settings/company/currencies",
    // Asks for "reports.view", where the two other company pages ask for "settings.manage".
    // Someone may thus have this page in the category without its neighbours. The anchors are
    // written by hand and belong to parts of the page, not to fields.
    page: async () => (await import("./company/CurrenciesPage.js")).CurrenciesPage,
    label: textToTranslate("Currencies"),
    privilege: "reports.view",
    settings: {
      category: "company",
      icon: CurrencyIcon,
      description: textToTranslate("The currency of the books, those you trade in, and their rates."),
      scope: "company",
      contents: [
        { label: textToTranslate("Base currency"), anchor: "base" },
        { label: textToTranslate("Exchange rates"), anchor: "rates" },
      ],
    },
  },
  {
    path: "/settings/company/numbering",
    // The category is given by `settings.category`, not read from the path, so the two have to be
    // kept in step by hand.
    page: async () => (await import("./company/NumberingPage.js")).NumberingPage,
    label: textToTranslate("Document numbering"),
    privilege: "settings.manage",
    settings: {
      category: "company",
      icon: DocumentIcon,
      description: textToTranslate("What the numbers of documents begin with, and which comes next."),
      scope: "company",
    },
  },
  {
    path: "/settings/administration/users",
    // The one page of its category in this list. Its privilege is the same "users.manage" that
    // UserWindow lets only an owner grant.
    page: async () => (await import("./users/UsersPage.js")).UsersPage,
    label: textToTranslate("Users & roles"),
    privilege: "users.manage",
    withoutBook: true,
    settings: {
      category: "administration",
      icon: PeopleIcon,
      description: textToTranslate("Who can sign in, and what each of them may do."),
      scope: "organization",
    },
  },
];
