// Checks a file that came as JSON: its name, its type, its size, and whether it is what it says. Nothing is stored before.
import { badRequest, createHttpError } from "../errors.js";
import { textOf } from "../requestInput.js";
import { contentMatchesMimeType, fileNameMatchesMimeType, normalizedMimeType } from "./fileTypes.js";

export const MAX_FILE_NAME_CHARS = 255;
export const MAX_EVIDENCE_UPLOAD_BYTES = 10 * 1024 * 1024;

const bytesInMegabyte = 1024 * 1024;
/** What some system reads as a folder, a command or nothing at all; letters that turn a name round are among these. */
const unportable = /[\\/<>:"|?*\p{Cc}\p{Cf}\u2028\u2029]/u;
const deviceName = /^(con|prn|aux|nul|com[1-9]|lpt[1-9])(\.|$)/i;

export type UploadPayload = { fileName?: unknown; mimeType?: unknown; contentBase64?: unknown };
type Base64Rules = { maxBytes: number; label?: string; tooLargeMessage?: string };

export function validateUploadPayload({
  allowedMimeTypes,
  label = "File",
  ...payload
}: UploadPayload & Base64Rules & { allowedMimeTypes?: Iterable<string> }) {
  const fileName = validatedFileName(payload.fileName, label);
  const mimeType = normalizedMimeType(payload.mimeType);
  if (!new Set(allowedMimeTypes).has(mimeType)) {
    throw badRequest(`Unsupported ${label.toLowerCase()} type: ${mimeType || "unknown"}.`);
  }
  if (!fileNameMatchesMimeType(fileName, mimeType)) {
    throw badRequest(`${label} name extension does not match its declared type.`);
  }
  const { bytes, contentBase64 } = decodeCanonicalBase64(payload.contentBase64, { ...payload, label });
  if (!contentMatchesMimeType(mimeType, bytes)) {
    throw badRequest(`${label} content does not match its declared type.`);
  }
  return { fileName, mimeType, contentBase64, sizeBytes: bytes.length };
}

/** The name as it may be stored: plain, and the same file on every system. */
export function validatedFileName(value: unknown, label = "File"): string {
  const name = typeof value === "string" ? value.trim().normalize("NFC") : "";
  if (!name) throw badRequest(`${label} name is required.`);
  if (name.length > MAX_FILE_NAME_CHARS || name.endsWith(".") || unportable.test(name) || deviceName.test(name)) {
    throw badRequest(`${label} name must be a plain name of at most ${MAX_FILE_NAME_CHARS} characters.`);
  }
  return name;
}

/** One text for one content, so that nothing hides between two ways of writing it. */
export function decodeCanonicalBase64(value: unknown, { maxBytes, label = "File", tooLargeMessage }: Base64Rules) {
  const contentBase64 = textOf(value);
  if (!contentBase64) throw badRequest(`${label} content is required.`);
  if (!Number.isSafeInteger(maxBytes) || maxBytes < 1) throw new TypeError("A positive upload byte limit is required");
  const tooLarge = () =>
    createHttpError(tooLargeMessage ?? `${label} exceeds the ${Math.floor(maxBytes / bytesInMegabyte)} MB limit.`, {
      status: 413,
      code: "UPLOAD_TOO_LARGE",
      expose: true,
    });
  // Told from the text alone, before any room is made for the content.
  if (contentBase64.length > Math.ceil(maxBytes / 3) * 4) throw tooLarge();
  const bytes = Buffer.from(contentBase64, "base64");
  if (bytes.length > maxBytes) throw tooLarge();
  if (bytes.length === 0 || bytes.toString("base64") !== contentBase64) {
    throw badRequest(`${label} content is not valid base64.`);
  }
  return { bytes, contentBase64 };
}

/** The name under which a stored file is offered; one stored before these rules may have another. */
export function safeDownloadFileName(fileName: unknown, mimeType: unknown, fallback = "evidence.bin"): string {
  try {
    const name = validatedFileName(fileName);
    if (fileNameMatchesMimeType(name, mimeType)) return name;
  } catch {
    // The fallback stands for it.
  }
  return validatedFileName(fallback);
}
