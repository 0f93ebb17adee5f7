// The selected book for services that must have one. They fail without it, since any other company would be the wrong one.
import { bookRequestContext, type RequestBookScope } from "../../bookRequestContext.js";
import { createHttpError } from "../../errors.js";

export function requireRequestBookScope(): RequestBookScope {
  const scope = bookRequestContext.current();
  const legalEntityId = Number(scope?.legalEntityId);
  if (!scope || !Number.isSafeInteger(legalEntityId) || legalEntityId < 1) {
    throw createHttpError("Validated accounting-book context is unavailable.", {
      status: 500,
      code: "ACCOUNTING_BOOK_CONTEXT_MISSING",
    });
  }
  return { ...scope, legalEntityId };
}

export function getRequestLegalEntityId(): number {
  return requireRequestBookScope().legalEntityId;
}
