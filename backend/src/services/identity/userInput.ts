// What a name and an address must look like before a user gets them.
import { badRequest } from "../../errors.js";

export function assertValidName(name: string, { required = true }: { required?: boolean } = {}): void {
  if (required && !name) throw badRequest("name is required");
  if (name.length > 120) throw badRequest("name must be 120 characters or fewer");
}

export function assertValidEmail(email: string): void {
  if (!email.includes("@")) throw badRequest("valid email is required");
  if (email.length > 254) throw badRequest("email must be 254 characters or fewer");
}
