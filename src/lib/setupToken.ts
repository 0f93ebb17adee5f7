// The one-use right to register the first owner, handed over in the address that the start of the program prints.
import { readLinkToken, scrubLinkTokenFromAddress } from "./linkAddress.js";

export type SetupLink = { token: string; email: string };

let link: SetupLink = { token: "", email: "" };

/** Takes token and address out of the page's address, once at the start. They stay in memory and nowhere else. */
export function takeSetupLink(): void {
  const token = readLinkToken(window.location, "setup");
  if (!token) return;
  link = { token, email: readLinkToken(window.location, "email") };
  scrubLinkTokenFromAddress("setup");
  scrubLinkTokenFromAddress("email");
}

/** The address that the person at this machine gave for the owner, empty without one. */
export function setupOwnerEmail(): string {
  return link.email;
}

/** The token, for the two requests that may carry it. */
export function setupTokenFor(path: string): string | null {
  const isSetup = path === "/setup/status" || path === "/setup/register-owner";
  return isSetup && link.token ? link.token : null;
}
