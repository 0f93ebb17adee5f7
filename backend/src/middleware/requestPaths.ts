// Requests that stay possible while a book is closed, locked or not yet open: the way out must not lie behind the door.

/** A path under another is that path itself, or goes on after a slash. */
export function isUnder(path: string, parents: readonly string[]): boolean {
  return parents.some((parent) => path === parent || path.startsWith(`${parent}/`));
}

/** Saving and checking the books' data. */
export function isBookLockRecoveryPath(path: string): boolean {
  return isUnder(path, ["/admin/backup-export", "/admin/backup-validate", "/admin/backup-verify"]);
}

/** Finding and withdrawing the keys of other programs. Making new ones is never among these. */
export function isApiCredentialRecoveryRequest({ method, path }: { method: string; path: string }): boolean {
  const patterns: Record<string, RegExp> = {
    GET: /^\/admin\/(api-keys|developer-applications(\/[1-9]\d*)?)$/,
    POST: /^\/admin\/developer-applications\/[1-9]\d*\/disable$/,
    DELETE: /^\/admin\/api-keys\/[1-9]\d*$/,
  };
  return patterns[method]?.test(path) ?? false;
}
