// Rebuilds an uploaded profile picture from its pixels, so that nothing else of the upload is ever stored or shown: no text, no
// place where it was taken, nothing hidden behind the picture.
import { crc32, deflateSync, inflateSync } from "node:zlib";
import { badRequest, type HttpError } from "../../errors.js";

export const MAX_AVATAR_BYTES = 256 * 1024;

const prefix = "data:image/png;base64,";
const signature = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]);
const longestText = prefix.length + Math.ceil(MAX_AVATAR_BYTES / 3) * 4;
const mostPixels = 512;

type Chunk = { type: string; data: Buffer };

export function sanitizeAvatar(value: unknown): string | null {
  if (value === null || value === "") return null;
  if (typeof value !== "string" || !value.startsWith(prefix) || value.length > longestText) {
    throw refusal("Profile picture must be a PNG image smaller than 256 KB.");
  }
  const text = value.slice(prefix.length);
  const upload = Buffer.from(text, "base64");
  if (upload.toString("base64") !== text) throw refusal("Invalid profile picture encoding.");

  const { header, imageData } = readPicture(upload);
  const scanlines = inflated(imageData, header);
  const rebuilt = Buffer.concat([
    signature,
    chunkBytes({ type: "IHDR", data: header }),
    chunkBytes({ type: "IDAT", data: deflateSync(scanlines, { level: 9 }) }),
    chunkBytes({ type: "IEND", data: Buffer.alloc(0) }),
  ]);
  if (rebuilt.length > MAX_AVATAR_BYTES) throw refusal("Profile picture must be smaller than 256 KB after processing.");
  return prefix + rebuilt.toString("base64");
}

function readPicture(upload: Buffer): { header: Buffer; imageData: Buffer } {
  if (upload.length < 57 || upload.length > MAX_AVATAR_BYTES || !upload.subarray(0, 8).equals(signature))
    throw invalid();
  const chunks = chunksOf(upload);
  const [first, ...rest] = chunks;
  const last = rest.pop();
  if (first?.type !== "IHDR" || last?.type !== "IEND" || last.data.length > 0) throw invalid();
  assertAcceptedHeader(first.data);

  for (const { type } of rest) {
    if (type === "IHDR" || type === "IEND") throw invalid();
    // A capital first letter marks what a reader must understand to show the picture.
    if (type !== "IDAT" && !/^[a-z][A-Za-z]{3}$/.test(type)) throw refusal("Unsupported PNG profile picture.");
  }
  const start = rest.findIndex(({ type }) => type === "IDAT");
  const end = rest.findLastIndex(({ type }) => type === "IDAT");
  const imageChunks = rest.slice(start, end + 1);
  if (start < 0 || imageChunks.some(({ type }) => type !== "IDAT")) throw invalid();
  return { header: first.data, imageData: Buffer.concat(imageChunks.map(({ data }) => data)) };
}

/** Up to the end of the picture, behind which nothing may follow. */
function chunksOf(upload: Buffer): Chunk[] {
  const chunks: Chunk[] = [];
  let position = signature.length;
  while (chunks.at(-1)?.type !== "IEND") {
    if (position + 12 > upload.length) throw invalid();
    const end = position + 8 + upload.readUInt32BE(position);
    if (end + 4 > upload.length) throw invalid();
    if (crc32(upload.subarray(position + 4, end)) !== upload.readUInt32BE(end)) {
      throw refusal("Corrupted PNG profile picture.");
    }
    const type = upload.toString("latin1", position + 4, position + 8);
    chunks.push({ type, data: upload.subarray(position + 8, end) });
    position = end + 4;
  }
  if (position !== upload.length) throw invalid();
  return chunks;
}

/** Eight bits for each colour, with or without transparency, in one pass. */
function assertAcceptedHeader(header: Buffer): void {
  if (header.length !== 13) throw invalid();
  const { width, height } = sizeOf(header);
  const [bitDepth, colorType, compression, filter, interlace] = header.subarray(8);
  const isSizeAccepted = [width, height].every((side) => side >= 1 && side <= mostPixels);
  const isPlain = bitDepth === 8 && compression === 0 && filter === 0 && interlace === 0;
  if (isSizeAccepted && isPlain && (colorType === 2 || colorType === 6)) return;
  throw refusal("Crop your profile picture to a PNG of at most 512 × 512 pixels.");
}

/** To exactly the size that the header tells: a small upload must not unpack into a large one. */
function inflated(imageData: Buffer, header: Buffer): Buffer {
  const { width, height } = sizeOf(header);
  const lineLength = width * (header[9] === 6 ? 4 : 3) + 1;
  try {
    const scanlines = inflateSync(imageData, { maxOutputLength: height * lineLength });
    const hasKnownFilters = Array.from({ length: height }, (_, line) => scanlines[line * lineLength] ?? 5).every(
      (filter) => filter <= 4,
    );
    if (scanlines.length === height * lineLength && hasKnownFilters) return scanlines;
  } catch {
    // Refused below like any other data that is no picture.
  }
  throw refusal("Invalid PNG image data.");
}

function sizeOf(header: Buffer): { width: number; height: number } {
  return { width: header.readUInt32BE(0), height: header.readUInt32BE(4) };
}

function chunkBytes({ type, data }: Chunk): Buffer {
  const content = Buffer.concat([Buffer.from(type, "latin1"), data]);
  const [length, checksum] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(data.length);
  checksum.writeUInt32BE(crc32(content));
  return Buffer.concat([length, content, checksum]);
}

function invalid(): HttpError {
  return refusal("Invalid PNG profile picture.");
}

function refusal(text: string): HttpError {
  return badRequest(text);
}
