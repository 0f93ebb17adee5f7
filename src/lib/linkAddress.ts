// Addresses that carry authority: one-use tokens in links, and the page to return to after signing in.

type PlainLocation = { pathname?: string; search?: string; hash?: string };

/** The token of a security link. It travels after the # by preference, since that part never reaches a server. */
export function readLinkToken(location: PlainLocation, name = "token"): string {
  const inHash = new URLSearchParams(location.hash?.replace(/^#/, "")).get(name);
  return (inHash ?? new URLSearchParams(location.search).get(name) ?? "").trim();
}

/** The location without the token, in query and fragment. */
export function stripLinkToken(location: PlainLocation, name = "token") {
  const query = new URLSearchParams(location.search);
  const fragment = new URLSearchParams(location.hash?.replace(/^#/, ""));
  const isInQuery = query.has(name);
  const isInFragment = fragment.has(name);
  query.delete(name);
  fragment.delete(name);
  const search = isInQuery ? withSign("?", query) : (location.search ?? "");
  return {
    pathname: location.pathname || "/",
    search,
    // A fragment without the token may be a plain anchor and stays letter for letter.
    hash: isInFragment ? withSign("#", fragment) : (location.hash ?? ""),
    changed: isInQuery || isInFragment,
  };
}

/** Takes the token out of the address bar, so that nobody reads or shares it. True when it was there. */
export function scrubLinkTokenFromAddress(name = "token"): boolean {
  const { pathname, search, hash, changed } = stripLinkToken(window.location, name);
  if (changed) window.history.replaceState(window.history.state, "", pathname + search + hash);
  return changed;
}

/** The candidate when it is a page of this program, else the fallback: a link must not lead people elsewhere. */
export function safeReturnPath(
  candidate: unknown,
  fallback = "/",
  { blockedPathnames = [] }: { blockedPathnames?: readonly string[] } = {},
): string {
  const safeFallback = isPlainPath(fallback) ? fallback : "/";
  const path = typeof candidate === "string" ? candidate.trim() : "";
  // biome-ignore lint/suspicious/noControlCharactersInRegex: browsers drop them, which can turn a path into a host
  if (!isPlainPath(path) || /[\\\u0000-\u001f\u007f]/.test(String(candidate))) return safeFallback;
  const origin = typeof window === "undefined" ? "http://client.invalid" : window.location.origin;
  if (!URL.canParse(path, origin)) return safeFallback;
  const resolved = new URL(path, origin);
  const isOurs = resolved.origin === origin && isPlainPath(resolved.pathname);
  if (!isOurs || blockedPathnames.includes(resolved.pathname)) return safeFallback;
  return resolved.pathname + resolved.search + resolved.hash;
}

function isPlainPath(value: unknown): value is string {
  return typeof value === "string" && /^\/(?!\/)/.test(value);
}

function withSign(sign: string, values: URLSearchParams): string {
  const text = values.toString();
  return text && sign + text;
}
