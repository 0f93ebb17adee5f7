// The one form in which sign-in addresses are stored and compared, and the address of the account that developers start with.

const defaultBootstrapAddress = "developer@local";
const misspeltBootstrapAddress = "develope@local";

type Environment = Record<string, string | undefined>;

export function normalizeLoginEmail(raw: unknown): string {
  const address = String(raw ?? "")
    .trim()
    .toLowerCase();
  // An old mistake in this one address. Any more general correction would give one person another's account.
  return address === misspeltBootstrapAddress ? defaultBootstrapAddress : address;
}

export function getBootstrapDeveloperEmail(environment: Environment = process.env): string {
  return normalizeLoginEmail(environment.DEVELOPER_EMAIL || defaultBootstrapAddress);
}

/** Only while developing: nowhere else does the address mean anything. */
export function isDevelopmentBootstrapIdentity(
  user: { email?: string | null },
  environment: Environment = process.env,
): boolean {
  const isDevelopment = environment.NODE_ENV === "development" || environment.KELO_DESKTOP_DEV === "1";
  if (environment.NODE_ENV === "production" || !isDevelopment) return false;
  return normalizeLoginEmail(user.email) === getBootstrapDeveloperEmail(environment);
}
