// Where Google answers, and what we ask its users for.

/** Reading and writing all of a person's contacts. */
export const CONTACTS_SCOPE = "https://www.googleapis.com/auth/contacts";
export const GOOGLE_SCOPES = `openid email profile ${CONTACTS_SCOPE}`;

const hosts = {
  authorization: { host: "https://accounts.google.com", path: "/o/oauth2/v2/auth" },
  token: { host: "https://oauth2.googleapis.com", path: "/token" },
  revocation: { host: "https://oauth2.googleapis.com", path: "/revoke" },
  userinfo: { host: "https://openidconnect.googleapis.com", path: "/v1/userinfo" },
  connections: { host: "https://people.googleapis.com", path: "/v1/people/me/connections" },
  createContact: { host: "https://people.googleapis.com", path: "/v1/people:createContact" },
} as const;

/** The setting is for networks that reach Google through a gateway of their own. People's tokens go there: never in the clear. */
export function googleAddress(service: keyof typeof hosts, query: Record<string, string> = {}): string {
  const { host, path } = hosts[service];
  const address = new URL(path, process.env.GOOGLE_GATEWAY_URL?.trim() || host);
  if (address.protocol !== "https:") throw new Error("GOOGLE_GATEWAY_URL must be an HTTPS address");
  for (const [name, value] of Object.entries(query)) address.searchParams.set(name, value);
  return address.href;
}
