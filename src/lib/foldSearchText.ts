// Makes typed text and labels comparable in every script: without case, accents, digit forms and punctuation.

export function foldSearchText(value: unknown): string {
  const given = String(value ?? "");
  // Most of a long list is plain text, for which the steps below would change nothing.
  if (/^[\x20-\x7e]*$/.test(given)) {
    return given
      .toLowerCase()
      .replace(/[^a-z0-9]+/g, " ")
      .trim();
  }
  const text = given
    .normalize("NFKC")
    .toLowerCase()
    .replace(/\p{Script=Latin}\p{M}*/gu, (letter) => letter.normalize("NFD").replace(/\p{M}/gu, ""))
    .replace(/[\u064b-\u065f\u0670]/g, "")
    .replace(/[أإآٱ]/g, "ا")
    .replace(/ي/g, "ی")
    .replace(/ك/g, "ک")
    .replace(/[\u200b-\u200f\u202a-\u202e\u2066-\u2069]/g, "");
  return latinDigits(text)
    .replace(/[^\p{L}\p{N}\p{M}\s]/gu, " ")
    .replace(/\s+/g, " ")
    .trim();
}

/** One text to search in, from several and their translations. */
export function searchTextOf(
  texts: readonly (string | null | undefined)[],
  translate: (text: string) => string,
): string {
  return foldSearchText(texts.flatMap((text) => (text ? [text, translate(text)] : [])).join(" "));
}

/** Arabic, Persian and Devanagari digits as 0 to 9. Each script's digits follow its zero. */
export function latinDigits(text: string): string {
  return text.replace(/[\u0660-\u0669\u06f0-\u06f9\u0966-\u096f]/g, (digit) => {
    const code = digit.charCodeAt(0);
    return String(code - ([0x0966, 0x06f0, 0x0660].find((zero) => code >= zero) ?? code));
  });
}
