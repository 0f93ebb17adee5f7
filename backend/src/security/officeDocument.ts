// Office documents without macros, embedded objects or parts from elsewhere: opened, they do nothing but show themselves.
import { readableText } from "./textFiles.js";
import { parseZipEntries, readZipEntry } from "./zipArchive.js";

/**
 * What isOfficeOpenXml has to find in an archive before it counts as this kind of document. The
 * extension plays no part there; it serves the check of the file's name.
 */
export type OfficeProfile = {
  mimeType: string;
  extension: string;
  /** The part of the archive that holds the document itself. */
  mainPart: string;
  rootElement: string;
  /** In the transitional and the strict form of the standard (ECMA-376), without the scheme. */
  namespaces: readonly string[];
};

/**
 * The profile function stands further down, which works because function declarations are hoisted.
 * The constants of this file would not be ready yet if it used them.
 */
export const officeProfiles: readonly OfficeProfile[] = [
  profile("spreadsheetml", "sheet", { extension: "xlsx", mainPart: "xl/workbook.xml", rootElement: "workbook" }),
  profile("wordprocessingml", "document", {
    extension: "docx",
    mainPart: "word/document.xml",
    rootElement: "document",
  }),
  profile("presentationml", "presentation", {
    extension: "pptx",
    mainPart: "ppt/presentation.xml",
    rootElement: "presentation",
  }),
];

const largestMainPart = 8 * 1024 * 1024;
/**
 * Matches whole steps of a path in any case: "xl/vbaProject.bin" and "word/embeddings/a.docx" are
 * caught, "xl/embeddingsnote.xml" is not.
 */
const activePart = /(^|\/)(vbaproject\.bin|vbadata\.xml|activex|embeddings|macrosheets)(\/|$)/i;
const packageRelationships = "schemas.openxmlformats.org/package/2006/relationships";
/**
 * Compared as whole texts, the transitional form first and the strict one second, so a new form
 * needs its full address here.
 */
const documentRelationships = [
  "http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument",
  "http://purl.oclc.org/ooxml/officeDocument/relationships/officeDocument",
];

/**
 * A name on the list of active parts refuses the archive before anything is unpacked. The rest is
 * read by names in small letters, though archives usually write "[Content_Types].xml", so the keys
 * from parseZipEntries must be in small letters too.
 */
export function isOfficeOpenXml(profile: OfficeProfile, bytes: Buffer): boolean {
  const entries = parseZipEntries(bytes);
  if (!entries || [...entries.keys()].some((name) => activePart.test(name))) return false;
  const readXml = (name: string, cap?: number): string | null => {
    const part = readZipEntry(bytes, entries.get(name), cap);
    const text = part && readableText(part);
    // Definitions of its own could make a text out of one that is not there, or fetch one from elsewhere.
    return text && !/<!(doctype|entity)/i.test(text) ? text : null;
  };
  // Only the main part gets a limit of its own, since it grows with the document; these two leave
  // the cap to readZipEntry.
  const contentTypes = readXml("[content_types].xml");
  const relationships = readXml("_rels/.rels");
  const main = readXml(profile.mainPart, largestMainPart);
  if (!contentTypes || !relationships || !main) return false;
  // The list of types, the relationship and the main part's own content must all tell the same
  // story, so renaming one part is not enough to pass.
  return (
    declaresMainPart(contentTypes, profile) &&
    leadsToMainPart(relationships, profile) &&
    hasElement(main, profile.rootElement) &&
    profile.namespaces.some((namespace) => main.includes(`://${namespace}`))
  );
}

function profile(
  format: string,
  kind: string,
  parts: Pick<OfficeProfile, "extension" | "mainPart" | "rootElement">,
): OfficeProfile {
  // For "spreadsheetml" and "sheet" the type ends in "spreadsheetml.sheet", and the first
  // namespace reads schemas.openxmlformats.org/spreadsheetml/2006/main.
  return {
    mimeType: `application/vnd.openxmlformats-officedocument.${format}.${kind}`,
    ...parts,
    namespaces: [`schemas.openxmlformats.org/${format}/2006/main`, `purl.oclc.org/ooxml/${format}/main`],
  };
}

/**
 * For a workbook the part "/xl/workbook.xml" must carry the MIME type followed by ".main+xml".
 * Macro-enabled formats declare another type and so fail here.
 */
function declaresMainPart(xml: string, { mimeType, mainPart }: OfficeProfile): boolean {
  return (
    hasElement(xml, "Types") &&
    elements(xml, "Override").some(
      (override) =>
        override.get("partname") === `/${mainPart}` && override.get("contenttype") === `${mimeType}.main+xml`,
    )
  );
}

/**
 * The target may be "xl/workbook.xml" or "/xl/workbook.xml", as one leading slash is dropped. A
 * target mode of "external" is refused, since the main part has to lie in this archive.
 */
function leadsToMainPart(xml: string, { mainPart }: OfficeProfile): boolean {
  return (
    hasElement(xml, "Relationships") &&
    xml.includes(`://${packageRelationships}`) &&
    elements(xml, "Relationship").some(
      (relationship) =>
        documentRelationships.includes(relationship.get("type") ?? "") &&
        relationship.get("target")?.replace(/^\//, "") === mainPart &&
        relationship.get("targetmode")?.toLowerCase() !== "external",
    )
  );
}

function hasElement(xml: string, name: string): boolean {
  // The character after the name keeps "workbookPr" from passing as "workbook", while a prefix as
  // in "x:workbook" is allowed. The name goes into the pattern unescaped, so it must hold no
  // special characters.
  return new RegExp(`<([\\w.-]+:)?${name}[\\s/>]`).test(xml);
}

/** The attributes of each element of that name, by their names in small letters. */
function elements(xml: string, name: string): ReadonlyMap<string, string>[] {
  // The blank required after the name keeps "Relationships" out of a search for "Relationship".
  const tags = xml.matchAll(new RegExp(`<(?:[\\w.-]+:)?${name}\\s([^<>]*)>`, "g"));
  return [...tags].map(([, attributes = ""]) => {
    const pairs = attributes.matchAll(/([\w:.-]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g);
    // Only one of the two quote groups is filled. With ?? an empty value in double quotes stays
    // empty instead of falling through to the other group.
    return new Map([...pairs].map(([, key = "", double, single]) => [key.toLowerCase(), double ?? single ?? ""]));
  });
}
