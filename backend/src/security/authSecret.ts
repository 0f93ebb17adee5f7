// The installation's one secret. Every key that protects stored data is derived from it.
import { internal } from "../errors.js";

export const shortestSecret = 32;

/** The purpose ends the sentence that an operator without a usable secret finds in the log: "to use MFA". */
export function authSecret(purpose: string): string {
  const secret = process.env.AUTH_SECRET ?? "";
  if (secret.length < shortestSecret) throw internal(`AUTH_SECRET must have at least 32 characters ${purpose}`);
  return secret;
}
