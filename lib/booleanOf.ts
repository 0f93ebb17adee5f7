// Some clients send a yes or no as text. "false" must not count as yes because it is not empty.

/** The texts "true" and "false" as what they say; anything else unchanged. */
export function booleanOf(value: unknown): unknown {
  if (value === "true") return true;
  return value === "false" ? false : value;
}
