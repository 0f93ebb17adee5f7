// The addresses that mail goes to and comes from.
import { normalizedEmail } from "../federation/identityAddresses.js";

export type Sender = { name: string; address: string };

export function normalizeEmail(value: unknown): string {
  return normalizedEmail(value, "A valid email address is required");
}

/** The mailbox of whoever runs this server, from which everything comes that no company sends itself; null without one. */
export function platformAddress(environment: NodeJS.ProcessEnv = process.env): string | null {
  const address = environment.EMAIL_FROM_ADDRESS?.trim() || environment.EMAIL_SMTP_USER?.trim();
  return address ? normalizeEmail(address) : null;
}

export function senderOf(name: string, address: string): Sender {
  return { name: name.replace(/[\r\n<>]/g, "").slice(0, 120), address };
}

/** In quotes, since a company's name may hold a comma. */
export function senderLine({ name, address }: Sender): string {
  return `"${name.replace(/["\\]/g, "\\$&")}" <${address}>`;
}
