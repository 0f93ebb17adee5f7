// Searching for a text as it was typed: to the database, some signs of it would stand for anything.

/** For LIKE, and for Prisma's `contains` and `startsWith`, which pass the text on as it is. */
export function likeText(text: string): string {
  return text.replace(/[\\%_]/g, "\\$&");
}
