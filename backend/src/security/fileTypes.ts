// The types of files that the system takes in, their name endings, and how each is told by its content.
import { isBmp, isGif, isIsoMedia, isJpeg, isOldExcel, isPdf, isPng, isTiff, isWebp } from "./fileSignatures.js";
import { isOfficeOpenXml, officeProfiles } from "./officeDocument.js";
import { isPlainText, isSafeCsvFile } from "./textFiles.js";

/**
 * Extensions are written in small letters without the dot, because a name's ending is put in small
 * letters before it is looked up here. The content is judged apart from the name, by matches
 * alone.
 */
type FileType = { extensions: readonly string[]; matches: (bytes: Buffer) => boolean };

/**
 * One object stands under three MIME names, so a change to the endings or the content check holds
 * for all three.
 */
const jpeg: FileType = { extensions: ["jpg", "jpeg", "jpe"], matches: isJpeg };

const images: Record<string, FileType> = {
  "image/png": { extensions: ["png"], matches: isPng },
  "image/jpeg": jpeg,
  "image/jpg": jpeg,
  "image/pjpeg": jpeg,
  "image/webp": { extensions: ["webp"], matches: isWebp },
  "image/gif": { extensions: ["gif"], matches: isGif },
  "image/avif": { extensions: ["avif"], matches: isIsoMedia("avif", "avis") },
  "image/heic": { extensions: ["heic"], matches: isIsoMedia("heic", "heix", "hevc", "hevx", "heim", "heis") },
  "image/heif": {
    extensions: ["heif"],
    matches: isIsoMedia("mif1", "msf1", "heic", "heix", "hevc", "hevx", "heim", "heis"),
  },
  "image/tiff": { extensions: ["tif", "tiff"], matches: isTiff },
  "image/bmp": { extensions: ["bmp"], matches: isBmp },
};

/**
 * Built from officeProfiles, so a profile added there is taken in here with its ending and its
 * content check.
 */
const officeDocuments: Record<string, FileType> = Object.fromEntries(
  officeProfiles.map((profile) => [
    profile.mimeType,
    { extensions: [profile.extension], matches: (bytes: Buffer) => isOfficeOpenXml(profile, bytes) },
  ]),
);

/**
 * A Map finds only what was put into it: a MIME type of "constructor" gives undefined, where a
 * plain object would hand out an inherited member.
 */
const fileTypes: ReadonlyMap<string, FileType> = new Map(
  Object.entries({
    ...images,
    "application/pdf": { extensions: ["pdf"], matches: isPdf },
    "text/csv": { extensions: ["csv"], matches: isSafeCsvFile },
    "text/plain": { extensions: ["txt"], matches: isPlainText },
    ...officeDocuments,
    "application/vnd.ms-excel": { extensions: ["xls"], matches: isOldExcel },
  }),
);

/**
 * Taken from the table itself, so the list can't name a type that has no content check.
 */
export const SAFE_RASTER_IMAGE_MIME_TYPES = Object.keys(images);
export const PBC_EVIDENCE_MIME_TYPES = [...fileTypes.keys()];

/** Without parameters, as in "text/csv; charset=utf-8". */
export function normalizedMimeType(value: unknown): string {
  // Anything but text leaves an empty list, so type falls back to "", which no entry has as its
  // key.
  const [type = ""] = typeof value === "string" ? value.split(";") : [];
  return type.trim().toLowerCase();
}

/**
 * "Scan.PDF" with "application/pdf; x=1" gives "pdf" on both sides and passes. The pattern wants
 * at least one character before the last dot, so ".pdf" alone, like a name without a dot, has no
 * ending and is refused.
 */
export function fileNameMatchesMimeType(fileName: string, mimeType: unknown): boolean {
  const [, extension = ""] = /^.+\.([^.]+)$/.exec(fileName) ?? [];
  return fileTypes.get(normalizedMimeType(mimeType))?.extensions.includes(extension.toLowerCase()) ?? false;
}

/**
 * Unlike the check of the name, this looks the type up just as it comes. Pass it through
 * normalizedMimeType first, or "text/csv; charset=utf-8" finds no entry and counts as no match.
 */
export function contentMatchesMimeType(mimeType: string, bytes: Buffer): boolean {
  return fileTypes.get(mimeType)?.matches(bytes) ?? false;
}
