// The one way to ask Google anything: no redirect is followed, and an answer that is too long or too slow is given up.
import { isRecord, recordOf } from "../../../../lib/isRecord.js";
import { createHttpError, field, isAppError, serviceUnavailable } from "../../errors.js";
import {
  budgetError,
  MAX_GOOGLE_RESPONSE_BYTES,
  millisecondsLeft,
  spendBytes,
  syncExhausted,
} from "./googleSyncBudget.js";

type RequestOptions = { method?: string; headers?: Record<string, string>; body?: string };

const requestMilliseconds = 20_000;
const longestCode = 64;

export async function responseJson(
  address: string,
  options: RequestOptions = {},
  failure = "Google Contacts request failed",
): Promise<Record<string, unknown>> {
  // Asked before the request goes out, so an exchange that has used up its budget sends nothing
  // more.
  if (syncExhausted()) throw budgetError();
  const { status, isAccepted, answer } = await ask(address, options);
  if (isAccepted) return answer;
  const { error } = answer;
  // Google names its errors in two ways: an object such as { error: { status: "PERMISSION_DENIED"
  // } }, or a bare string in the same place, as OAuth answers do.
  const named = isRecord(error) ? error.status : error;
  const code =
    status === 401 ? "GOOGLE_CONTACTS_RECONNECT_REQUIRED" : String(named || "GOOGLE_CONTACTS_PROVIDER_ERROR");
  // A 400 reaches our caller as 401 too, and a 403 as 502. googleStatus keeps the real number,
  // because googleRequest may renew the access only after a true 401.
  const ours = status === 400 || status === 401 ? 401 : 502;
  throw Object.assign(createHttpError(failure, { status: ours, code: code.slice(0, longestCode) }), {
    googleStatus: status,
  });
}

/** What Google itself answered with, if it was Google that refused. */
export function googleStatusOf(error: unknown): unknown {
  return field(error, "googleStatus");
}

async function ask(address: string, options: RequestOptions) {
  try {
    // The same signal also covers the reading of the body, so a slow answer cannot outlast the
    // limit by sending its headers early.
    const signal = AbortSignal.timeout(millisecondsLeft(requestMilliseconds));
    const response = await fetch(address, { ...options, redirect: "error", signal });
    return { status: response.status, isAccepted: response.ok, answer: await readProviderJson(response) };
  } catch (error) {
    const code = String(field(error, "code") ?? "");
    // Exhaustion comes first: a timeout caused by the spent budget would otherwise be reported as
    // Google being out of reach.
    if (syncExhausted()) throw budgetError(code.startsWith("GOOGLE_CONTACTS_") ? code : undefined);
    if (isAppError(error)) throw error;
    throw serviceUnavailable("Google cannot be reached. Check the connection and try again.", {
      code: "GOOGLE_CONTACTS_UNAVAILABLE",
      cause: error,
    });
  }
}

/** Read as it arrives, so that too long an answer is never held whole. */
async function readProviderJson(response: Response): Promise<Record<string, unknown>> {
  const chunks: Uint8Array[] = [];
  let size = 0;
  const count = (bytes: number) => {
    size += bytes;
    spendBytes(bytes, size);
  };
  try {
    // A missing header gives 0 and an unreadable one NaN. Neither is greater than the limit, so
    // such an answer is measured only while it arrives.
    const declared = Number(response.headers.get("content-length"));
    if (declared > MAX_GOOGLE_RESPONSE_BYTES) count(declared);
    for await (const chunk of response.body ?? []) {
      count(chunk.length);
      chunks.push(chunk);
    }
  } catch (error) {
    await response.body?.cancel().catch(() => undefined);
    throw error;
  }
  try {
    return recordOf(JSON.parse(Buffer.concat(chunks).toString()));
  } catch {
    // An error page that is not JSON still keeps its status, and responseJson then falls back to
    // the general provider code.
    return {};
  }
}
