// The print layouts that apply to the signed-in person in the selected book, and the letterhead of the company.
import { useQuery } from "@tanstack/react-query";
import { isRecord } from "../../lib/isRecord.js";
import { type PrintCanvas, sanitizeCanvas } from "../../lib/printTemplatePolicy/printCanvas.js";
import { getPrintDescriptor } from "../../lib/printTemplatePolicy/printDocuments.js";
import {
  selectedCanvas,
  type TemplateEntry,
  type TemplateLibraries,
  type TemplateScope,
} from "../../lib/printTemplatePolicy/templateEntry.js";
import { accountStorageScope } from "./accountStorage.js";
import { getJson, sendJson } from "./apiRequest.js";
import { queryClient } from "./queryClient.js";

export type Letterhead = Partial<Record<"name" | "address" | "phone" | "email" | "taxId" | "logoUrl", string>>;
export type PrintLayoutLibraries = TemplateLibraries & {
  available: boolean;
  message: string;
  letterhead: Letterhead | null;
};

/**
 * One shared value, so a component that waits for its first answer sees the same object at each
 * render.
 */
const nothing = normalizePrintLayoutLibraries(null);

export function usePrintLayouts() {
  // The scope is part of the query key, so another scope has its own cache entry and never shows
  // the layouts of the one before.
  const scopeKey = accountStorageScope();
  const { data = nothing, refetch } = useQuery({
    queryKey: ["print-layouts", scopeKey],
    queryFn: async () => normalizePrintLayoutLibraries(await getJson<unknown>("/settings/print-layouts")),
    staleTime: 5 * 60_000,
  });
  // The order of the spreads matters: `company` from `outputsOf`, the letterhead, replaces the
  // template library of the same name. `change` returns the saved entry but does not itself put it
  // into the cached data.
  return { ...data, ...outputsOf(data), scopeKey, reload: refetch, change: changePrintLayout };
}

/** The same once, for a print that is just beginning. A library that cannot be read never keeps anybody from printing. */
export async function readPrintLayouts() {
  // The key is the same as in `usePrintLayouts`, so both share one cache entry, and an answer less
  // than five minutes old is used without a new request. The two keys must change together.
  const data = await queryClient
    .fetchQuery({
      queryKey: ["print-layouts", accountStorageScope()],
      queryFn: async () => normalizePrintLayoutLibraries(await getJson<unknown>("/settings/print-layouts")),
      staleTime: 5 * 60_000,
    })
    .catch(() => nothing);
  return outputsOf(data);
}

/** Keeps what can be used: an entry or a version with a broken form is left out. */
export function normalizePrintLayoutLibraries(answer: unknown): PrintLayoutLibraries {
  // An answer that is no record is read as an empty one: not available, no message, no letterhead
  // and two empty libraries.
  const given = isRecord(answer) ? answer : {};
  return {
    available: given.available === true,
    message: typeof given.message === "string" ? given.message : "",
    letterhead: isRecord(given.letterhead) ? given.letterhead : null,
    company: normalizeLibrary(given.company),
    personal: normalizeLibrary(given.personal),
  };
}

/**
 * `getLayout` holds on to the libraries it was made from, so a function kept from before a reload
 * goes on answering from the older data.
 */
function outputsOf(libraries: PrintLayoutLibraries) {
  return {
    /** Null prints the document as the program brings it. */
    getLayout: (documentType: string): PrintCanvas | null => selectedCanvas(libraries, documentType),
    company: libraries.letterhead ?? {},
  };
}

async function changePrintLayout(
  documentType: string,
  scope: TemplateScope,
  operation: object,
): Promise<TemplateEntry> {
  // Encoding keeps the document type within one path segment, even if it contains a slash.
  const path = `/settings/print-layouts/${encodeURIComponent(documentType)}`;
  const { entry } = await sendJson<{ entry: TemplateEntry }>("PUT", path, { scope, operation });
  return entry;
}

function normalizeLibrary(library: unknown): Record<string, TemplateEntry> {
  // `flatMap` removes one level of arrays: `[]` drops the entry, and the doubled brackets further
  // down leave a pair of key and value for `Object.fromEntries`.
  const entries = Object.entries(isRecord(library) ? library : {}).flatMap(([documentType, entry]) => {
    if (!getPrintDescriptor(documentType) || !isRecord(entry)) return [];
    // Without a whole-number revision or a list of templates the whole entry goes. A broken
    // template costs only itself: of three with one broken, two stay.
    if (!Number.isSafeInteger(entry.revision) || !Array.isArray(entry.templates)) return [];
    const templates = entry.templates.flatMap((template) => normalizeTemplate(template, documentType));
    return [[documentType, { ...entry, templates }]];
  });
  return Object.fromEntries(entries);
}

function normalizeTemplate(template: unknown, documentType: string): object[] {
  if (!isRecord(template) || typeof template.id !== "string" || typeof template.name !== "string") return [];
  const stored: unknown[] = Array.isArray(template.versions) ? template.versions : [];
  const versions = stored.flatMap((version) => {
    if (!isRecord(version) || !Number.isSafeInteger(version.number)) return [];
    // The cleaned layout replaces the stored one, so later code gets only what `sanitizeCanvas`
    // returned. When it returns nothing, only this version is dropped.
    const layout = sanitizeCanvas(version.layout, documentType);
    return layout ? [{ ...version, layout }] : [];
  });
  // Versions numbered 1, 2 and "3" leave 1 and 2, since text is no number here. A template with no
  // version left disappears, whereas an entry with no templates left stays and keeps its revision.
  return versions.length > 0 ? [{ ...template, versions }] : [];
}
