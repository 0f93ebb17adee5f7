// Profile pictures come back as their pixels and nothing else, and what is no such picture is refused before it is unpacked.
import { crc32, deflateSync } from "node:zlib";
import sharp from "sharp";
import { expect, test } from "vitest";
import { sanitizeAvatar } from "./pngAvatar.js";

const prefix = "data:image/png;base64,";
const signature = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]);
/**
 * Width and height take four bytes each, then come bit depth, colour type, compression, filter and
 * interlace. Whoever passes other values must pass all five, since they replace the defaults
 * together.
 */
const header = (width: number, height: number, ...rest: number[]) => {
  const data = Buffer.alloc(13);
  data.writeUInt32BE(width, 0);
  data.writeUInt32BE(height, 4);
  data.set(rest.length > 0 ? rest : [8, 2, 0, 0, 0], 8);
  return chunk("IHDR", data);
};
/**
 * Two lines of seven bytes: one filter byte and two pixels of three bytes each, all zero. This
 * fits only a header of two by two without transparency.
 */
const pixels = chunk("IDAT", deflateSync(Buffer.alloc(2 * 7)));
const end = chunk("IEND");

test("a photo keeps its pixels and loses where it was taken", async () => {
  const photo = await sharp({ create: { width: 512, height: 512, channels: 4, background: "#12345680" } })
    .withExif({ IFD0: { ImageDescription: "at home" } })
    .png()
    .toBuffer();
  const sanitized = Buffer.from(
    String(sanitizeAvatar(prefix + photo.toString("base64"))).slice(prefix.length),
    "base64",
  );
  // The first half proves that the upload really carried the text; without it, the second would
  // also pass for a photo that never had any.
  expect([photo.includes("at home"), sanitized.includes("at home")]).toEqual([true, false]);
  // The pixels are compared unpacked, since the rebuilt picture is compressed anew and its bytes
  // may differ.
  const raw = await Promise.all([photo, sanitized].map((picture) => sharp(picture).raw().toBuffer()));
  expect(raw[0]?.equals(raw[1] ?? Buffer.alloc(0))).toBe(true);
});

// The third column is "accepted" or a part of the refusal's text. The picture that is too wide
// fails at its header, so its pixels need not fit. Fifty million zero bytes pack small enough to
// pass the upload limit, but unpacking stops above 2 × 7 = 14 bytes. Four by four needs 4 × 13 =
// 52 bytes and gets 14.
test.each([
  ["a picture of two by two", [header(2, 2), pixels, end], "accepted"],
  ["a note beside it", [header(2, 2), chunk("tEXt", Buffer.from("note")), pixels, end], "accepted"],
  ["one pixel too wide", [header(513, 1), pixels, end], "Crop your"],
  ["sixteen bits", [header(2, 2, 16, 2, 0, 0, 0), pixels, end], "Crop your"],
  ["a palette", [header(2, 2, 8, 3, 0, 0, 0), pixels, end], "Crop your"],
  ["something behind the end", [header(2, 2), pixels, end, Buffer.from([0])], "Invalid PNG profile"],
  ["no end", [header(2, 2), pixels], "Invalid PNG profile"],
  ["pixels torn apart", [header(2, 2), pixels, chunk("tEXt"), pixels, end], "Invalid PNG profile"],
  ["a part that nobody knows", [header(2, 2), chunk("EVIL"), pixels, end], "Unsupported"],
  ["a changed byte", [header(2, 2), Buffer.concat([pixels.subarray(0, -1), Buffer.from([0])]), end], "Corrupted"],
  [
    "far more than it says",
    [header(2, 2), chunk("IDAT", deflateSync(Buffer.alloc(50_000_000))), end],
    "Invalid PNG image",
  ],
  ["less than it says", [header(4, 4), pixels, end], "Invalid PNG image"],
])("%s", (_name, parts, outcome) => {
  const picture = prefix + Buffer.concat([signature, ...parts]).toString("base64");
  // Kept as a function because toThrow has to make the call itself.
  const sanitize = () => (sanitizeAvatar(picture)?.startsWith(prefix) ? "accepted" : "removed");
  if (outcome === "accepted") expect(sanitize()).toBe(outcome);
  else expect(sanitize).toThrow(outcome);
});

/**
 * The length counts the data alone, while the checksum covers type and data. An empty part
 * therefore still takes 12 bytes.
 */
function chunk(type: string, data: Buffer = Buffer.alloc(0)): Buffer {
  const content = Buffer.concat([Buffer.from(type, "latin1"), data]);
  const [length, checksum] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(data.length);
  checksum.writeUInt32BE(crc32(content));
  return Buffer.concat([length, content, checksum]);
}
