// Whether a text has the form of an e-mail address. Whether the address exists, only a letter to it can tell.

export function isEmailAddress(text: string): boolean {
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);
}
