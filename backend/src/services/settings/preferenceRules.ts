// How a stored or sent preference becomes a usable one: each rule answers its default for whatever it cannot use.

/** Absent or null means the default. Everything else counts by what it is: even the text "false" is something. */
export function flag(value: unknown, fallback: boolean): boolean {
  return value === undefined || value === null ? fallback : Boolean(value);
}

/** Out of bounds means the default, not the nearest bound: such a number was never chosen on purpose. */
export function wholeNumber(value: unknown, least: number, most: number, fallback: number): number {
  const number = toNumber(value);
  return Number.isInteger(number) && number >= least && number <= most ? number : fallback;
}

export function oneOf<Choice extends string>(value: unknown, choices: readonly Choice[], fallback: Choice): Choice {
  return choices.find((choice) => choice === value) ?? fallback;
}

/** The margins that the paper layouts know. */
export function pageMargin(value: unknown): number {
  const margin = toNumber(value);
  if (!Number.isFinite(margin)) return 14;
  return margin <= 10 ? 10 : margin >= 18 ? 18 : 14;
}

/** A path on this server or the picture itself. An address elsewhere would tell that server who opens an invoice. */
export function logoUrl(value: unknown): string {
  const longest = 400_000;
  const legacyDefault = "/company-logo.jpg";
  if (typeof value !== "string" || value.length > longest || value === legacyDefault) return "";
  const address = value.trim();
  return address.startsWith("data:image/") || address.startsWith("/") ? address : "";
}

/** The names of tours and tips, without repeats, up to a hundred. */
export function identifierList(value: unknown): string[] {
  const names = new Set<string>();
  for (const name of Array.isArray(value) ? value : []) {
    if (names.size === 100) break;
    if (typeof name === "string" && /^[a-z0-9][a-z0-9.-]{0,79}$/.test(name)) names.add(name);
  }
  return [...names];
}

function toNumber(value: unknown): number {
  // A record or a list has no number; JavaScript would make 0 of an empty list.
  return typeof value === "object" && value !== null ? Number.NaN : Number(value);
}
