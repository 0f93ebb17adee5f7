// Tells pictures, PDF and old Excel files by how they begin, end and are built. Damaged files fail, and never raise an error.

const pngSignature = Buffer.from("89504e470d0a1a0a", "hex");
const compoundFileSignature = Buffer.from("d0cf11e0a1b11ae1", "hex");

export function isPng(bytes: Buffer): boolean {
  if (!bytes.subarray(0, 8).equals(pngSignature)) return false;
  let hasPicture = false;
  let offset = 8;
  while (offset + 12 <= bytes.length) {
    const length = bytes.readUInt32BE(offset);
    const type = bytes.toString("latin1", offset + 4, offset + 8);
    const end = offset + 12 + length;
    if (end > bytes.length || !/^[A-Za-z]{4}$/.test(type)) return false;
    if (offset === 8 && (type !== "IHDR" || length !== 13)) return false;
    if (type === "IDAT") hasPicture = true;
    // Whatever followed the end would be a second file in the first.
    if (type === "IEND") return hasPicture && length === 0 && end === bytes.length;
    offset = end;
  }
  return false;
}

export function isJpeg(bytes: Buffer): boolean {
  return bytes.length >= 4 && bytes.readUInt16BE(0) === 0xffd8 && bytes.readUInt16BE(bytes.length - 2) === 0xffd9;
}

export function isWebp(bytes: Buffer): boolean {
  return hasText(bytes, 0, "RIFF") && hasText(bytes, 8, "WEBP") && bytes.readUInt32LE(4) === bytes.length - 8;
}

export function isGif(bytes: Buffer): boolean {
  return (hasText(bytes, 0, "GIF87a") || hasText(bytes, 0, "GIF89a")) && bytes.at(-1) === 0x3b;
}

/** Pictures of the family that films use too: the brands in their first box say how to read them. */
export function isIsoMedia(...brands: string[]): (bytes: Buffer) => boolean {
  return (bytes) => {
    if (bytes.length < 16 || !hasText(bytes, 4, "ftyp")) return false;
    const boxSize = bytes.readUInt32BE(0);
    if (boxSize < 16 || boxSize > bytes.length || boxSize % 4 !== 0) return false;
    if (brands.some((brand) => hasText(bytes, 8, brand))) return true;
    for (let offset = 16; offset < boxSize; offset += 4) {
      if (brands.some((brand) => hasText(bytes, offset, brand))) return true;
    }
    return false;
  };
}

export function isTiff(bytes: Buffer): boolean {
  if (bytes.length < 8) return false;
  const isLittleEndian = bytes.readUInt32BE(0) === 0x49492a00;
  if (!isLittleEndian && bytes.readUInt32BE(0) !== 0x4d4d002a) return false;
  const directory = isLittleEndian ? bytes.readUInt32LE(4) : bytes.readUInt32BE(4);
  return directory >= 8 && directory < bytes.length;
}

export function isBmp(bytes: Buffer): boolean {
  if (bytes.length < 26 || !hasText(bytes, 0, "BM") || bytes.readUInt32LE(2) !== bytes.length) return false;
  const picture = bytes.readUInt32LE(10);
  return picture >= 14 && picture < bytes.length;
}

export function isPdf(bytes: Buffer): boolean {
  const end = bytes.subarray(-1024).toString("latin1");
  return bytes.length >= 12 && hasText(bytes, 0, "%PDF-") && /%%EOF[\t\n\f\r ]*$/.test(end);
}

export function isOldExcel(bytes: Buffer): boolean {
  return (
    bytes.length >= 512 &&
    bytes.subarray(0, 8).equals(compoundFileSignature) &&
    bytes.readUInt16BE(0x1c) === 0xfeff &&
    [9, 12].includes(bytes.readUInt16LE(0x1e))
  );
}

function hasText(bytes: Buffer, offset: number, text: string): boolean {
  return bytes.toString("latin1", offset, offset + text.length) === text;
}
