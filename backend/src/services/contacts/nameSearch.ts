// Finds people by any part of what is known of them, however it was typed: with or without accents and vowel marks, and on an
// Arabic or a Persian keyboard. To tell two people apart, by contrast, every accent counts.
import { Prisma } from "../../../../generated/prisma/client.js";
import { likeText } from "../../database/likeText.js";

/** Signs that many leave out or never see: accents set apart from their letter, vowel points, tone marks, invisible joiners. */
const optionalMarks =
  "\\u0300-\\u036f\\u0591-\\u05c7\\u0610-\\u061a\\u0640\\u064b-\\u065f\\u0670\\u06d6-\\u06ed\\u093c\\u09bc\\u0a3c\\u0abc\\u0e48-\\u0e4b\\u200b-\\u200f";
const optionalMark = new RegExp(`[${optionalMarks}]`, "g");

/** Letters that stand for each other, since keyboards and habits differ. */
const alikeLetters = ["اآأإٱ", "يیى", "كک", "هةۀ", "وؤ"];

/** Accents within a letter are the collation's business. It knows nothing of marks that are characters of their own. */
const scriptsWithMarks = /[\u0590-\u08ff\u0900-\u0eff]/;

/** Kept between the columns, so that no name runs on into an address. */
const separator = "\u001f";

export function containsText(columns: readonly Prisma.Sql[], search: string): Prisma.Sql {
  const known = Prisma.sql`CONCAT_WS(${separator}, ${Prisma.join([...columns])}) COLLATE utf8mb4_0900_ai_ci`;
  const contained = Prisma.sql`${known} LIKE ${`%${likeText(search)}%`}`;
  const letters = search.replace(optionalMark, "");
  if (!scriptsWithMarks.test(letters)) return contained;
  const pattern = [...letters].map((letter) => `${anyFormOf(letter)}[${optionalMarks}]*`).join("");
  return Prisma.sql`(${contained} OR REGEXP_LIKE(${known}, ${pattern}))`;
}

/** The same name but for capitals and the way its letters were put together. */
export function sameName(column: Prisma.Sql, name: string): Prisma.Sql {
  return Prisma.sql`${column} COLLATE utf8mb4_0900_as_ci = ${name}`;
}

function anyFormOf(letter: string): string {
  const alike = alikeLetters.find((letters) => letters.includes(letter));
  return alike ? `[${alike}]` : `\\x{${letter.codePointAt(0)?.toString(16)}}`;
}
