// The print layouts kept for one kind of document, by the company or by one person: named layouts with every version they had.
import { createHttpError } from "../httpError.js";
import { isRecord, recordOf } from "../isRecord.js";
import { shortened } from "../shortened.js";
import { validateCanvas } from "./canvasValidation.js";
import { isLayoutId, type PrintCanvas } from "./printCanvas.js";
import { getPrintDescriptor } from "./printDocuments.js";

export type TemplateScope = "company" | "personal";
/**
 * Numbers start at 1, and each new version takes the last one's number plus one. What is saved is
 * the layout that validateCanvas returned, not the raw input.
 */
export type LayoutVersion = { number: number; createdAt: string; actor: string; layout: PrintCanvas };
/**
 * The name belongs to all versions together: each save replaces it, also for the older ones.
 */
export type NamedLayout = { id: string; name: string; versions: LayoutVersion[] };
export type TemplateEntry = {
  /** Rises by one with each change. */
  revision: number;
  /** "original" prints without a layout, and "inherit" as the company does. */
  selection: "original" | "inherit" | { id: string; version: number };
  templates: NamedLayout[];
};
/**
 * Within each scope the entries are keyed by document type.
 */
export type TemplateLibraries = Record<TemplateScope, Record<string, TemplateEntry>>;
type Change = { scope?: TemplateScope; actor?: string; now?: string };

/**
 * The refusals in templateToSave spell out 12 and 30 as words of their text, so a new limit here
 * has to be changed there too.
 */
const mostLayouts = 12;
const mostVersions = 30;
/**
 * Counted in characters of the entry's JSON, not in bytes.
 */
const longestEntry = 240_000;

/**
 * A person starts out following the company, and the company starts out with the original.
 * Revision 0 is what the first change has to expect.
 */
export function emptyTemplateEntry(scope: TemplateScope): TemplateEntry {
  return { revision: 0, selection: scope === "personal" ? "inherit" : "original", templates: [] };
}

/** The entry as it is after the operation. The existing one stays as it was, also when the operation is refused. */
export function changeTemplateEntry(
  existing: unknown,
  documentType: string,
  requested: unknown,
  { scope = "company", actor = "", now = new Date().toISOString() }: Change = {},
): TemplateEntry {
  if (!getPrintDescriptor(documentType)) throw refusal("Unknown printable document type.");
  const operation = recordOf(requested);
  // All later steps alter this copy in place, which is why a refusal at any point leaves the
  // existing entry alone.
  const entry: unknown = structuredClone(existing ?? emptyTemplateEntry(scope));
  // If two devices both read revision 7, the first save makes it 8 and the second, still expecting
  // 7, is refused instead of overwriting. The comparison is strict, so "7" does not pass for 7.
  if (operation.expectedRevision !== recordOf(entry).revision) {
    throw refusal("This print layout changed on another device. Reload before saving.", 409, "CONFLICT");
  }
  if (!isTemplateEntry(entry)) throw refusal("Invalid saved template library.");

  // Returns the id and number in the form of a selection, so the caller can make the new version
  // the one that prints.
  const addVersion = (template: NamedLayout, layout: PrintCanvas) => {
    const number = (template.versions.at(-1)?.number ?? 0) + 1;
    template.versions.push({ number, createdAt: now, actor: shortened(actor, 64), layout });
    return { id: template.id, version: number };
  };
  const { action } = operation;
  if (action === "original" || action === "inherit") {
    if (action === "inherit" && scope !== "personal") {
      throw refusal("Company defaults cannot inherit a personal layout.");
    }
    entry.selection = action;
  } else if (action === "save") {
    const isDefault = Boolean(operation.makeDefault);
    // Only a layout that is to print at once must pass in full; otherwise it is checked as a
    // draft, which may still lack a protected block.
    const layout = requireValidLayout(operation.layout, documentType, { draft: !isDefault });
    const saved = addVersion(templateToSave(entry, operation), layout);
    if (isDefault) entry.selection = saved;
  } else if (action === "select" || action === "restore") {
    const { template, version } = findVersion(entry, operation);
    // Checked again without the draft option, since the version found may have been saved as a
    // draft and would print from now on.
    const layout = requireValidLayout(version.layout, documentType);
    // Only restoring adds a version; selecting just points to one, and so still works when all 30
    // are used.
    if (action === "restore" && template.versions.length >= mostVersions) {
      throw refusal("Create a new layout to retain this history.");
    }
    entry.selection = action === "select" ? { id: template.id, version: version.number } : addVersion(template, layout);
  } else {
    throw refusal("Unknown print layout operation.");
  }

  entry.revision += 1;
  // Measured after the change, so the new version and its layout are counted.
  if (JSON.stringify(entry).length > longestEntry) {
    throw refusal(
      "This document's template library exceeds the safe storage limit. Create a smaller layout; no history has been removed.",
    );
  }
  return entry;
}

/** The layout that prints: the person's own choice where there is one, else the company's. Null prints the original. */
export function selectedCanvas({ personal, company }: TemplateLibraries, documentType: string): PrintCanvas | null {
  const own = personal[documentType];
  // Any personal selection other than "inherit" decides alone, "original" included.
  const deciding = own && own.selection !== "inherit" ? own : company[documentType];
  if (!deciding || typeof deciding.selection === "string") return null;
  const { id, version } = deciding.selection;
  const chosen = deciding.templates
    .find((template) => template.id === id)
    ?.versions.find(({ number }) => number === version);
  // A version that is gone arrives here as undefined and fails the check like any bad layout, so
  // the original prints. Layouts are checked at each use because the rules may be stricter than
  // when they were saved.
  const { layout, errors } = validateCanvas(chosen?.layout, documentType);
  return errors.length === 0 ? layout : null;
}

function requireValidLayout(raw: unknown, documentType: string, options?: { draft: boolean }): PrintCanvas {
  const { layout, errors } = validateCanvas(raw, documentType, options);
  if (!layout || errors.length > 0) throw refusal(errors.join(" "));
  return layout;
}

/** The named layout that the new version goes into, made where there is none yet. */
function templateToSave({ templates }: TemplateEntry, operation: Record<string, unknown>): NamedLayout {
  const { id } = operation;
  if (!isLayoutId(id)) throw refusal("Invalid layout identity.");
  const known = templates.find((template) => template.id === id);
  // The limit concerns new names only; a layout already known can take further versions in a full
  // library.
  if (!known && templates.length >= mostLayouts) throw refusal("The document already has 12 named layouts.");
  // Trimmed before it is cut, so blanks in front do not use up the 80 places.
  const name = typeof operation.name === "string" ? shortened(operation.name.trim(), 80) : "";
  if (!name) throw refusal("Give the layout a name.");
  const template = known ?? { id, name, versions: [] };
  if (template.versions.length >= mostVersions) {
    throw refusal("The layout has 30 saved revisions. Create a new named layout to retain this history.");
  }
  // Added only once nothing can be refused here any more; addVersion then gives it its first
  // version.
  if (!known) templates.push(template);
  template.name = name;
  return template;
}

function findVersion({ templates }: TemplateEntry, { id, version }: Record<string, unknown>) {
  const template = templates.find((known) => known.id === id);
  // Number lets "1" find version 1; a missing version becomes NaN, which equals nothing, and is
  // refused.
  const found = template?.versions.find(({ number }) => number === Number(version));
  if (!template || !found) throw refusal("That saved layout revision is unavailable.");
  return { template, version: found };
}

/** What is stored went through this module, so that the rest follows from its form. */
function isTemplateEntry(value: unknown): value is TemplateEntry {
  const { revision, templates } = recordOf(value);
  const isLayout = (template: unknown) => isRecord(template) && Array.isArray(template.versions);
  return Number.isInteger(revision) && Array.isArray(templates) && templates.every(isLayout);
}

function refusal(message: string, status = 400, code = "VALIDATION_FAILED"): Error {
  return createHttpError(message, { status, code });
}
