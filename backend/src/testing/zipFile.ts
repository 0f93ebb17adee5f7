// Writes ZIP archives for tests, also such as no honest program would write.
import { crc32, deflateRawSync } from "node:zlib";

/**
 * Each part becomes a local header with its deflated bytes and a record in the central directory;
 * the archive is all the entries, then the directory, then the end record. A part's `change`
 * receives the true header values and may return others, which are written unchecked. Both headers
 * repeat them, but the directory keeps the part's own name, so the two names can differ.
 */
export type ZipPart = { name: string; content: string; change?: (entry: ZipHeader) => ZipHeader };
type ZipHeader = { method: number; crc: number; compressed: Buffer; size: number; localName: string };

export function zipFile(parts: readonly ZipPart[]): Buffer {
  const locals: Buffer[] = [];
  const directory: Buffer[] = [];
  let offset = 0;
  for (const { name, content, change = (entry: ZipHeader) => entry } of parts) {
    const bytes = Buffer.from(content);
    const honest = { method: 8, crc: crc32(bytes), compressed: deflateRawSync(bytes), size: bytes.length };
    const entry = change({ ...honest, localName: name });
    // These 26 bytes stand in both headers in the same order; only the length of the name can
    // differ.
    const common = (nameLength: number) =>
      numbers(
        [20, 2],
        [0, 2],
        [entry.method, 2],
        [0, 4],
        [entry.crc, 4],
        [entry.compressed.length, 4],
        [entry.size, 4],
      ).concat(numbers([nameLength, 2], [0, 2]));
    const localName = Buffer.from(entry.localName);
    const local = Buffer.concat([...text("PK\x03\x04"), ...common(localName.length), localName, entry.compressed]);
    const centralName = Buffer.from(name);
    const rest = numbers([0, 2], [0, 2], [0, 2], [0, 4], [offset, 4]);
    directory.push(...text("PK\x01\x02"), ...numbers([20, 2]), ...common(centralName.length), ...rest, centralName);
    locals.push(local);
    // The next entry begins where this one ends: 30 header bytes, a name of 5 and 20 compressed
    // bytes move it on by 55. After the last part this is where the directory begins, which the
    // end record states.
    offset += local.length;
  }
  const central = Buffer.concat(directory);
  const counts = numbers([0, 4], [parts.length, 2], [parts.length, 2], [central.length, 4], [offset, 4], [0, 2]);
  return Buffer.concat([...locals, central, ...text("PK\x05\x06"), ...counts]);
}

const text = (value: string) => [Buffer.from(value, "latin1")];

function numbers(...values: [value: number, bytes: 2 | 4][]): Buffer[] {
  return values.map(([value, length]) => {
    // A value that does not fit throws a RangeError: two bytes take 65535 at most.
    const buffer = Buffer.alloc(length);
    buffer.writeUIntLE(value, 0, length);
    return buffer;
  });
}
