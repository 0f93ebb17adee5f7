// What a mail provider is asked over the web, and how a letter that it did not take is reported to the delivery worker.
import { recordOf } from "../../../../lib/isRecord.js";
import { errorMessage, field } from "../../errors.js";

const requestMilliseconds = 15_000;

/** Marked permanent, the same letter would be refused again, also by another provider. */
export function transportFailure(message: string, { code, permanent = false }: { code?: string; permanent?: boolean }) {
  return Object.assign(new Error(message), { code, permanent });
}

/** A refusal that this very letter met. Too many requests at once are no fault of the letter. */
export function isPermanentRefusal(status: number): boolean {
  return status >= 400 && status < 500 && status !== 429;
}

export async function postToProvider(address: string, headers: Record<string, string>, body: string) {
  const response = await fetch(address, {
    method: "POST",
    // Elsewhere the letter and the provider's key would go to somebody else.
    redirect: "error",
    signal: AbortSignal.timeout(requestMilliseconds),
    headers,
    body,
  });
  const answer = recordOf(await response.json().catch(() => null));
  return { status: response.status, isAccepted: response.ok, answer };
}

const neverSent = ["ECONNREFUSED", "ENOTFOUND"];
const perhapsSent = [
  ...["ETIMEDOUT", "ECONNRESET", "EPIPE", "ESOCKET", "ECONNECTION"],
  ...["UND_ERR_HEADERS_TIMEOUT", "UND_ERR_BODY_TIMEOUT", "UND_ERR_SOCKET"],
];

/** Whether the letter may have left although nobody confirmed it. */
export function isAmbiguousDeliveryError(failure: unknown): boolean {
  const codes = [
    field(failure, "code"),
    // What the mail client found, before it gave the failure a name of its own.
    field(failure, "originalCode"),
    field(field(failure, "cause"), "code"),
  ].map((code) => String(code).toUpperCase());
  if (codes.some((code) => neverSent.includes(code) || code.includes("CERT"))) return false;
  const hasTimedOut = field(failure, "name") === "TimeoutError";
  return hasTimedOut || codes.some((code) => perhapsSent.includes(code)) || /fetch failed/i.test(errorMessage(failure));
}
