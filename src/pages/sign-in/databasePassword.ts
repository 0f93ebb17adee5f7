// The password of the program's own database account. No person types it again, so it may be long and strange.

const alphabet = "ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz23456789!@#$%^&*_-+=";
const suggestedLength = 24;

/** Empty where the system has no safe source of chance: then the person chooses one. */
export function suggestDatabasePassword(): string {
  if (typeof crypto === "undefined" || !crypto.getRandomValues) return "";
  const numbers = crypto.getRandomValues(new Uint32Array(suggestedLength));
  return [...numbers].map((number) => alphabet[number % alphabet.length]).join("");
}
