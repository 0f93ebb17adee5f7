// Tells whether an API path lies under another: "/auth/me" under "/auth", but not "/authority".

export function isPathUnder(path: string, prefix: string): boolean {
  return path.startsWith(prefix) && ["", "/", "?"].includes(path.charAt(prefix.length));
}
