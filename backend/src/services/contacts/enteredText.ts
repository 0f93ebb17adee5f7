// Text as people type and paste it, in the one form in which it is stored and found again.

/** One form for each letter, whatever keyboard put it together, and no half characters: the database takes none. */
export function enteredText(text: string): string {
  return Buffer.from(text).toString().normalize("NFC").trim();
}
