// The one form in which sign-in addresses are stored and compared, and the address of the account that developers start with.
import { isProduction } from "../../runtimeKind.js";

const defaultBootstrapAddress = "developer@local";
const misspeltBootstrapAddress = "develope@local";

type Environment = NodeJS.ProcessEnv;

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
  if (isProduction(environment) || !isDevelopment) return false;
  return normalizeLoginEmail(user.email) === getBootstrapDeveloperEmail(environment);
}
