// Which files are taken in: those that are what they say and do nothing when opened.
import { deflateSync } from "node:zlib";
import exceljs from "exceljs";
import sharp from "sharp";
import { expect, test } from "vitest";
import { type ZipPart, zipFile } from "../testing/zipFile.js";
import { PBC_EVIDENCE_MIME_TYPES } from "./fileTypes.js";
import { safeDownloadFileName, validatedFileName, validateUploadPayload } from "./uploadPayload.js";

/**
 * Each call starts a fresh 4 by 4 red image, so every format below is encoded from its own source.
 */
const picture = () => sharp({ create: { width: 4, height: 4, channels: 3, background: "red" } });
const xlsx = "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet";
const docx = "application/vnd.openxmlformats-officedocument.wordprocessingml.document";

/**
 * Answers with "taken" or with the refusal's message, so a test can tell one refusal from another
 * by comparing strings. The content is encoded here in canonical base64, which keeps the base64
 * check out of the way when name, type or content is what is being tested.
 */
function upload(fileName: string, mimeType: string, content: Buffer | string, maxBytes = 1_000_000): string {
  const contentBase64 = Buffer.from(content).toString("base64");
  try {
    validateUploadPayload({ fileName, mimeType, contentBase64, maxBytes, allowedMimeTypes: PBC_EVIDENCE_MIME_TYPES });
    return "taken";
  } catch (error) {
    return error instanceof Error ? error.message : String(error);
  }
}

const mismatch = "File content does not match its declared type.";

test("real files of each kind are taken, and none as another kind or cut short", async () => {
  const workbook = new exceljs.Workbook();
  workbook.addWorksheet("Cash").addRow([1, 2]);
  // The capitals in the first extension and the version parameter behind the PDF type belong to
  // the test: both have to be taken. The letter is declared further down, which works because this
  // callback runs only after the whole module has been evaluated.
  const files: [name: string, type: string, content: Buffer][] = [
    ["Scan.PNG", "image/png", await picture().png().toBuffer()],
    ["scan.jpg", "image/jpeg", await picture().jpeg().toBuffer()],
    ["scan.webp", "image/webp", await picture().webp().toBuffer()],
    ["scan.gif", "image/gif", await picture().gif().toBuffer()],
    ["scan.avif", "image/avif", await picture().avif().toBuffer()],
    ["scan.tiff", "image/tiff", await picture().tiff().toBuffer()],
    ["bill.pdf", "application/pdf; version=1.7", Buffer.from("%PDF-1.7\n1 0 obj\n%%EOF\r\n")],
    ["cash.xlsx", xlsx, Buffer.from(await workbook.xlsx.writeBuffer())],
    ["letter.docx", docx, zipFile(letter)],
  ];
  for (const [name, type, content] of files) {
    // The name stands on both sides so that a failure shows which file it was.
    expect([name, upload(name, type, content)]).toEqual([name, "taken"]);
    // A picture that lacks its end may be shown in part, but these two formats do not say where they end.
    const hasEnd = !["image/avif", "image/tiff"].includes(type);
    // Six bytes are enough to break each ending: the PDF keeps only the first percent sign of its
    // end marker, and a ZIP's 22-byte end record without a comment no longer fits.
    if (hasEnd) expect([name, upload(name, type, content.subarray(0, -6))]).toEqual([name, mismatch]);
    const isPng = type === "image/png";
    // Name and declared type agree here, so only the content can cause the refusal. The PNG is
    // offered as a GIF because offering it as a PNG would be right.
    expect(isPng ? upload("x.gif", "image/gif", content) : upload("x.png", "image/png", content)).toBe(mismatch);
  }
  const [, , png] = files[0] ?? [];
  // The picture is whole, but two bytes follow its end, and that alone must have it refused.
  expect(upload("x.png", "image/png", Buffer.concat([png ?? Buffer.alloc(0), Buffer.from("MZ")]))).toBe(mismatch);
});

/**
 * The optional change receives the archive entry and returns an altered copy, which lets a case
 * make the archive's own statements disagree with its content.
 */
const part = (name: string, content: string, change?: ZipPart["change"]): ZipPart => ({ name, content, change });
const officeRelation = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument";
/**
 * One attribute is in single quotes and the other in double quotes, so both ways of writing XML
 * have to be understood. The part name begins with a slash, while the archive's entry name does
 * not.
 */
const contentTypes = part(
  "[Content_Types].xml",
  `<Types><Override PartName='/word/document.xml' ContentType="${docx}.main+xml"/></Types>`,
);
const relation = (attributes = "") =>
  part(
    "_rels/.rels",
    `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">
     <Relationship Id="a" Type="${officeRelation}" Target="/word/document.xml" ${attributes}/></Relationships>`,
  );
/**
 * The text in "before" goes ahead of the root element, where a document type would stand; "change"
 * touches only the archive entry and leaves the XML alone.
 */
const mainPart = (change?: ZipPart["change"], before = "") =>
  part(
    "word/document.xml",
    `${before}<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main">Hello</w:document>`,
    change,
  );
/**
 * The first test takes this letter as it is, so each case below is refused for the one thing it
 * adds or alters.
 */
const letter = [contentTypes, relation(), mainPart()];

test.each<{ trick: string; parts: ZipPart[] }>([
  { trick: "a macro", parts: [...letter, part("word/vbaProject.bin", "x")] },
  { trick: "an embedded object", parts: [...letter, part("word/Embeddings/a.bin", "x")] },
  { trick: "a document elsewhere", parts: [contentTypes, relation('TargetMode="external"'), mainPart()] },
  { trick: "definitions of its own", parts: [contentTypes, relation(), mainPart(undefined, "<!DOCTYPE x>")] },
  { trick: "two parts of one name", parts: [...letter, part("WORD/document.xml", "x")] },
  { trick: "a way out of its folder", parts: [...letter, part("word/../../x", "x")] },
  {
    trick: "a part with two names",
    parts: [contentTypes, relation(), mainPart((e) => ({ ...e, localName: "word/documenu.xml" }))],
  },
  { trick: "a wrong checksum", parts: [contentTypes, relation(), mainPart((entry) => ({ ...entry, crc: 1 }))] },
  {
    trick: "more inside than it says",
    parts: [contentTypes, relation(), mainPart((entry) => ({ ...entry, size: 5 }))],
  },
  {
    trick: "far more inside than it says",
    parts: [...letter, part("a", "", (entry) => ({ ...entry, size: 101 * 2 ** 20 }))],
  },
  {
    trick: "another packing than it says",
    parts: [contentTypes, relation(), mainPart((entry) => ({ ...entry, compressed: deflateSync("x") }))],
  },
])("a letter with $trick is refused", ({ parts }) => expect(upload("a.docx", docx, zipFile(parts))).toBe(mismatch));

// In the first row -12.5 and +1,234.50% are plain signed numbers, the quotes keep the comma inside
// its cell, and a=b has its sign in the middle. The closing line break leaves one empty last cell,
// which is allowed. In the refused rows the formula sign stands behind a blank, in full width
// (NFKC turns it into =), before something that is no number, or at the start of a quoted cell
// that spans two lines; the last two have a quote out of place.
test.each([
  { type: "csv", text: 'Cash,-12.5\r\n"+1,234.50%",a=b\n', taken: true },
  { type: "csv", text: "a, =1+1", taken: false },
  { type: "csv", text: "\uFF1D1", taken: false },
  { type: "csv", text: "-A1", taken: false },
  { type: "csv", text: '"@x\ny"', taken: false },
  { type: "csv", text: 'a"b', taken: false },
  { type: "csv", text: '"a', taken: false },
  { type: "plain", text: "x < y\tand <scripture>", taken: true },
  { type: "plain", text: "< SVG onload=x>", taken: false },
  { type: "plain", text: "a\0b", taken: false },
  { type: "plain", text: Buffer.from([0xc3, 0x28]), taken: false },
])("text/$type is taken ($taken): $text", ({ type, text, taken }) => {
  // The extension follows the type, so a refusal comes from the content. For plain text,
  // "scripture" passes because a tag name must not run on into further letters, while "< SVG" is
  // caught despite its blank and capitals. The bytes c3 28 are no UTF-8: c3 needs a continuation
  // byte after it.
  expect(upload(type === "csv" ? "a.csv" : "a.txt", `text/${type}`, text)).toBe(taken ? "taken" : mismatch);
});

// 255 characters are the most allowed. A device name counts only when a dot or the end follows, so
// con.txt is refused and console.txt kept. The character U+202E turns what follows it round, so
// that name would be shown as ending in .pdf.
test.each([
  { name: " Año 1.pdf ", kept: "Año 1.pdf" },
  { name: "console.txt", kept: "console.txt" },
  { name: "x".repeat(255), kept: "x".repeat(255) },
  ...["x".repeat(256), "con.txt", "LPT1", "a/b", "a\\b", "a:b", ".", "..", "a.", "a\u202Efdp.exe", "a\u200Bb"].map(
    (name) => ({ name, kept: null }),
  ),
])("a file named $name is kept as $kept", ({ name, kept }) => {
  if (kept === null) expect(() => validatedFileName(name)).toThrow("must be a plain name");
  else expect(validatedFileName(name)).toBe(kept);
});

test("name, type, writing and size each have their refusal", () => {
  expect(upload("a.pdf.exe", "application/pdf", "x")).toBe("File name extension does not match its declared type.");
  expect(upload("a.exe", "application/x-msdownload", "x")).toBe("Unsupported file type: application/x-msdownload.");
  // Gives back a function because toThrow has to make the call itself; where a result is wanted,
  // it is called at once.
  const text =
    (contentBase64: string, maxBytes = 3) =>
    () =>
      validateUploadPayload({
        ...{ fileName: "a.txt", mimeType: "text/plain", contentBase64, maxBytes },
        allowedMimeTypes: ["text/plain"],
      });
  expect(text("QUJD")()).toMatchObject({ sizeBytes: 3 });
  // None is longer than the four characters that three bytes allow, so the size check lets them
  // through. Most decode to something but encode back differently: QR== gives one byte, whose
  // proper form is QQ==.
  for (const wrong of ["QQ", "QR==", "QU\nD", "QU-D", "Q==="]) expect(text(wrong)).toThrow("is not valid base64");
  // Eight characters exceed the limit of four, so this is refused before it is decoded.
  expect(text("QUJDRA==")).toThrow(expect.objectContaining({ status: 413, code: "UPLOAD_TOO_LARGE" }));
  expect(text("")).toThrow("File content is required.");
});

test("a stored file with a name from before is offered under a safe one", () => {
  expect(safeDownloadFileName("bill.pdf", "application/pdf")).toBe("bill.pdf");
  // This name is refused for its slash; the next one is a plain name, but its extension does not
  // fit the type.
  expect(safeDownloadFileName("a/bill.pdf", "application/pdf")).toBe("evidence.bin");
  expect(safeDownloadFileName("bill.html", "application/pdf", "receipt.bin")).toBe("receipt.bin");
});
