// Reads ZIP archives that may lie: everything the archive says of itself is checked before it is used.
import { crc32, inflateRawSync } from "node:zlib";

/**
 * The values come from the central directory and are only claims until readZipEntry compares them
 * with the local header and the content. Each entry carries the directory's offset as the bound
 * that its data must not cross.
 */
export type ZipEntry = {
  name: string;
  method: number;
  crc: number;
  compressedSize: number;
  size: number;
  headerOffset: number;
  directoryOffset: number;
};

const mebibyte = 1024 * 1024;
/**
 * The signatures are written in the order of their bytes in the file and therefore read
 * big-endian; the other numbers in the format are little-endian.
 */
const localHeader = 0x504b0304;
const directoryHeader = 0x504b0102;
const endRecord = 0x504b0506;
const endRecordLength = 22;
const longestComment = 0xffff;
const mostEntries = 4096;
const largestTotal = 100 * mebibyte;
const unportable = /[\\<>:"|?*\p{Cc}\p{Cf}\u2028\u2029]/u;

/** The entries by their names in small letters, or null for anything but a sound archive. */
export function parseZipEntries(bytes: Buffer): ReadonlyMap<string, ZipEntry> | null {
  const end = findEndRecord(bytes);
  // An end record was found, so at least 22 bytes exist and these reads stay in range. A local
  // header at byte 0 rules out anything placed before the archive.
  if (end === null || bytes.readUInt32BE(0) !== localHeader) return null;
  const total = bytes.readUInt16LE(end + 10);
  const directorySize = bytes.readUInt32LE(end + 12);
  const directoryOffset = bytes.readUInt32LE(end + 16);
  // One 32-bit read covers two 16-bit disk numbers, and both must be zero.
  const isOnePiece = bytes.readUInt32LE(end + 4) === 0 && bytes.readUInt16LE(end + 8) === total;
  if (!isOnePiece || total < 1 || total > mostEntries) return null;
  // The directory must reach exactly to the end record, leaving no gap between them.
  if (directoryOffset < 4 || directoryOffset + directorySize !== end) return null;

  const entries = new Map<string, ZipEntry>();
  let offset = directoryOffset;
  let totalSize = 0;
  for (let index = 0; index < total; index += 1) {
    const read = readDirectoryEntry(bytes, offset, end, directoryOffset);
    if (!read || entries.has(read.entry.name.toLowerCase())) return null;
    totalSize += read.entry.size;
    // These are declared sizes, so an archive that promises too much is refused before anything is
    // unpacked.
    if (totalSize > largestTotal) return null;
    entries.set(read.entry.name.toLowerCase(), read.entry);
    offset = read.next;
  }
  // Fewer entries than the directory has room for would leave bytes that nobody looked at.
  return offset === end ? entries : null;
}

/** The content of an entry, unpacked no further than the cap; null where it is not what the archive says. */
export function readZipEntry(bytes: Buffer, entry: ZipEntry | undefined, cap = 2 * mebibyte): Buffer | null {
  if (!entry || entry.size > cap) return null;
  const { headerOffset, directoryOffset } = entry;
  if (headerOffset + 30 > directoryOffset || bytes.readUInt32BE(headerOffset) !== localHeader) return null;
  const isEncrypted = (bytes.readUInt16LE(headerOffset + 6) & 1) === 1;
  if (isEncrypted || bytes.readUInt16LE(headerOffset + 8) !== entry.method) return null;
  const nameEnd = headerOffset + 30 + bytes.readUInt16LE(headerOffset + 26);
  // The extra field's length is taken from the local header, as it may differ from the
  // directory's. With a header at 0, a 17-byte name and no extra field, the data starts at 47.
  const start = nameEnd + bytes.readUInt16LE(headerOffset + 28);
  const end = start + entry.compressedSize;
  if (end > directoryOffset || decodeName(bytes.subarray(headerOffset + 30, nameEnd)) !== entry.name) return null;
  const content = unpack(bytes.subarray(start, end), entry.method, cap);
  return content?.length === entry.size && crc32(content) === entry.crc ? content : null;
}

/** It stands at the very end, behind it only a comment of the length that it names. */
function findEndRecord(bytes: Buffer): number | null {
  const last = bytes.length - endRecordLength;
  // A file shorter than 22 bytes makes the start negative, so the loop never runs.
  for (let offset = last; offset >= Math.max(0, last - longestComment); offset -= 1) {
    // A signature that happens to stand inside the comment is passed over unless its length field
    // also fits the bytes left behind it.
    if (bytes.readUInt32BE(offset) === endRecord && bytes.readUInt16LE(offset + 20) === last - offset) return offset;
  }
  return null;
}

function readDirectoryEntry(
  bytes: Buffer,
  offset: number,
  end: number,
  directoryOffset: number,
): { entry: ZipEntry; next: number } | null {
  if (offset + 46 > end || bytes.readUInt32BE(offset) !== directoryHeader) return null;
  const nameEnd = offset + 46 + bytes.readUInt16LE(offset + 28);
  const next = nameEnd + bytes.readUInt16LE(offset + 30) + bytes.readUInt16LE(offset + 32);
  const isEncrypted = (bytes.readUInt16LE(offset + 8) & 1) === 1;
  const method = bytes.readUInt16LE(offset + 10);
  // The bound is tested before the name is cut out, since subarray would silently shorten it. An
  // empty name is refused below, like an undecodable one.
  const name = next > end ? null : decodeName(bytes.subarray(offset + 46, nameEnd));
  if (!name || isEncrypted || (method !== 0 && method !== 8)) return null;
  // Only whole path segments of one or two dots are refused; a..b passes.
  if (name.startsWith("/") || unportable.test(name) || /(^|\/)\.{1,2}(\/|$)/.test(name)) return null;
  const entry = {
    name,
    method,
    crc: bytes.readUInt32LE(offset + 16),
    compressedSize: bytes.readUInt32LE(offset + 20),
    size: bytes.readUInt32LE(offset + 24),
    headerOffset: bytes.readUInt32LE(offset + 42),
    directoryOffset,
  };
  return { entry, next };
}

function decodeName(bytes: Uint8Array): string | null {
  try {
    // With ignoreBOM a leading byte order mark stays in the name, where the check for invisible
    // characters finds it.
    return new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(bytes);
  } catch {
    return null;
  }
}

function unpack(data: Buffer, method: number, cap: number): Buffer | null {
  // Stored data is a view of the archive's own memory, not a copy. The caller's length check keeps
  // it within the cap.
  if (method === 0) return data;
  try {
    // Throws as soon as the output would pass the cap, whatever size was declared.
    return inflateRawSync(data, { maxOutputLength: cap });
  } catch {
    return null;
  }
}
