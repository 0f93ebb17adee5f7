// The free text by which a document is known to the customer or supplier, such as their order number.
import { badRequest } from "../../errors.js";

export const MAX_DOCUMENT_REFERENCE_LENGTH = 160;

export function normalizeDocumentReference(value: unknown): string | null {
  const reference = String(value ?? "").trim();
  if (reference.length > MAX_DOCUMENT_REFERENCE_LENGTH) {
    throw badRequest(`Reference must be ${MAX_DOCUMENT_REFERENCE_LENGTH} characters or fewer`, {
      code: "REFERENCE_TOO_LONG",
    });
  }
  return reference || null;
}
