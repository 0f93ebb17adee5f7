// One text for one value, whatever the order of its keys: every hash and signature over a record is taken of this text.

/** Keys are sorted by code units at every depth. Stringifying a rebuilt object would not do: its number-like keys come first. */
export function stableStringify(value: unknown): string {
  return canonicalText(value) ?? "null";
}

/** What JSON leaves out has no text here either: a record and its file read back give the same hash. */
function canonicalText(value: unknown): string | undefined {
  if (value === null || typeof value !== "object") return JSON.stringify(value);
  if ("toJSON" in value && typeof value.toJSON === "function") return canonicalText(value.toJSON());
  if (Array.isArray(value)) return `[${value.map(stableStringify).join(",")}]`;
  const members = Object.entries(value)
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .flatMap(([key, member]) => {
      const text = canonicalText(member);
      return text === undefined ? [] : `${JSON.stringify(key)}:${text}`;
    });
  return `{${members.join(",")}}`;
}
