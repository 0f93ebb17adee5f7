// What a person enters to register a customer or a supplier.
import { isEmailAddress } from "../../../../lib/emailForm.js";
import { badRequest } from "../../errors.js";
import { isCompletePhone } from "./contactDuplicates.service.js";
import { type ProfileKind, profileKinds } from "./contactProfileAccess.service.js";
import { enteredText } from "./enteredText.js";

/** Stored requests are recognised by this text form: its members keep their order. */
export type Registration = {
  contactType: ProfileKind;
  name: string;
  phone: string;
  whatsapp: string | null;
  email: string | null;
  address: string | null;
  businessType: string | null;
  notes: string | null;
};

/**
 * Fields are read in turn and the first fault is thrown, so only one is reported at a time. A
 * fixed type wins, and the body's contactType is then not even looked at.
 */
export function readRegistration(body: Record<string, unknown>, fixedType?: ProfileKind): Registration {
  const contactType = fixedType ?? readContactType(body.contactType);
  const name = requiredText(body.name, "Company / person name", 191);
  const phone = requiredText(body.phone, "Phone", 191);
  if (!isCompletePhone(phone)) throw badRequest("Enter a complete phone number with at least 7 digits.");
  const whatsapp = optionalText(body.whatsapp, "WhatsApp", 191);
  const email = optionalText(body.email, "Email", 191);
  // A missing email is null by now and skips the check; only an entered one must have the right
  // form.
  if (email && !isEmailAddress(email)) throw badRequest("Enter a valid email address.");
  const address = optionalText(body.address, "Address", 1000);
  const businessType = optionalText(body.businessType, "Business type", 191);
  const notes = optionalText(body.notes, "Notes", 4000);
  // The order of this literal is what a text form of the object follows, so new members change it
  // too.
  return { contactType, name, phone, whatsapp, email, address, businessType, notes };
}

/**
 * Case and outer spaces do not matter: " Vendor " gives vendor. Anything unknown gives undefined,
 * and readContactType turns that into a refusal.
 */
export function contactTypeOf(value: unknown): ProfileKind | undefined {
  const text = typeof value === "string" ? value.trim().toLowerCase() : "";
  return profileKinds.find((kind) => kind === text);
}

export function requiredText(value: unknown, label: string, most: number): string {
  const text = optionalText(value, label, most);
  if (!text) throw badRequest(`${label} is required.`);
  return text;
}

function readContactType(value: unknown): ProfileKind {
  const contactType = contactTypeOf(value);
  if (!contactType) throw badRequest("Contact type must be customer or vendor.");
  return contactType;
}

function optionalText(value: unknown, label: string, most: number): string | null {
  // A number is refused rather than converted, so a phone sent as 7001234 without quotes fails
  // here.
  if (value !== undefined && value !== null && typeof value !== "string") throw badRequest(`${label} must be text.`);
  // Empty text becomes null, which is what requiredText refuses and what optional fields store.
  const text = enteredText(value ?? "") || null;
  // The length is measured on the text as enteredText returns it, and exactly the limit still
  // passes.
  if (text && text.length > most) throw badRequest(`${label} must be ${most} characters or fewer.`);
  return text;
}
