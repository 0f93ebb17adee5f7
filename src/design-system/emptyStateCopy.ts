// What the daily lists say before their first record, and the button that makes it.
import { textToTranslate, translate } from "../i18n/useTranslate.js";

/**
 * Supplies the title, description and button label for a list that has no records, chosen by the
 * kind of list. The texts are kept untranslated in a table built once at load, and each call
 * translates the chosen entry, so the result follows the language in use at that moment. Kinds
 * without an entry share one general text, and the caller can replace single fields.
 */
export type EmptyStateCopy = { title: string; description: string; actionLabel: string };

/**
 * Checked with satisfies rather than given a type, so the keys stay literal and EmptyListKind can
 * be derived from them. A new entry here extends that type by itself.
 */
const copies = {
  journals: {
    title: textToTranslate("No journal entries yet"),
    description: textToTranslate(
      "Journals are the heart of the ledger. Post a manual double-entry here, or let sales, bills and banking create them for you.",
    ),
    actionLabel: textToTranslate("New journal entry"),
  },
  recurring: {
    title: textToTranslate("No recurring transactions yet"),
    description: textToTranslate(
      "Set up templates for entries you repeat — rent, depreciation, subscriptions — and they’ll generate on schedule.",
    ),
    actionLabel: textToTranslate("New recurring"),
  },
  bills: {
    title: textToTranslate("No supplier bills yet"),
    description: textToTranslate(
      "Record what you owe suppliers. Bills feed accounts payable, aging, and your cash-flow outlook.",
    ),
    actionLabel: textToTranslate("New bill"),
  },
  invoices: {
    title: textToTranslate("No customer invoices yet"),
    description: textToTranslate(
      "Bill your customers here. Invoices drive revenue, receivables, and the sales dashboard.",
    ),
    actionLabel: textToTranslate("New invoice"),
  },
  customers: {
    title: textToTranslate("No customers yet"),
    description: textToTranslate("Add the people and businesses you sell to. You can also bulk-import them later."),
    actionLabel: textToTranslate("New customer"),
  },
  vendors: {
    title: textToTranslate("No suppliers yet"),
    description: textToTranslate("Add the suppliers you buy from so you can record bills and payments against them."),
    actionLabel: textToTranslate("New supplier"),
  },
} satisfies Record<string, EmptyStateCopy>;

const usualCopy: EmptyStateCopy = {
  title: textToTranslate("Nothing here yet"),
  description: textToTranslate("Create your first record to get started."),
  actionLabel: "",
};

export type EmptyListKind = keyof typeof copies;

/** In the language of the screen. What is given in `overrides` takes the place of the usual words. */
export function emptyStateCopy(
  kind: EmptyListKind | (string & {}),
  overrides: Partial<EmptyStateCopy> = {},
): EmptyStateCopy {
  // Looks at own keys only, so a kind such as "toString", which objects inherit, gets the usual
  // copy instead of a function.
  const { title, description, actionLabel } = Object.hasOwn(copies, kind) ? copies[kind as EmptyListKind] : usualCopy;
  // Overrides are spread last and are not translated here, so callers pass words already in the
  // screen's language. A key that is present but undefined also replaces the usual text. An empty
  // action label is passed on without calling translate.
  return {
    title: translate(title),
    description: translate(description),
    actionLabel: actionLabel && translate(actionLabel),
    ...overrides,
  };
}
