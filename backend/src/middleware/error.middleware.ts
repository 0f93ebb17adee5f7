// Turns every failure that reaches the edge into one answer: a status, a code, a text that is safe to show, and the request id.
import type { ErrorRequestHandler, RequestHandler } from "express";
import {
  createHttpError,
  errorMessage,
  field,
  type HttpError,
  isAppError,
  isDatabaseLayerError,
  isErrorStatus,
  notFound,
} from "../errors.js";
import { logger } from "../logging.js";
import { recordError } from "../services/frame/errorLog.service.js";
import { requestPathForLog } from "./requestPathForLog.js";

/**
 * Translates whatever was thrown into a status and a JSON body. A value is first matched against
 * known failures: the body parser's types, the CORS refusal, database codes, then connection
 * trouble. A match becomes a coded error, and anything else goes on unchanged. toPublicError then
 * decides which text may leave the server, and appErrorHandler logs the failure, records it from
 * 500 upwards and sends the answer. notFoundHandler feeds unmatched requests into the same path,
 * so it belongs after the routes and before the error handler.
 */
export type PublicErrorBody = {
  error: string;
  message: string;
  code?: string;
  details?: unknown;
  requestId?: string;
};

const safeMessage = "The server could not complete this request safely.";

type KnownFailure = { status: number; code: string; message: string };

/**
 * Spread into several table entries that differ only in their message.
 */
const recordMissing = { status: 404, code: "RECORD_NOT_FOUND" };

/**
 * isUnfitValue compares by identity, so the table must hold this very object; a spread copy there
 * would no longer be recognised.
 */
const valueTooLong = {
  status: 400,
  code: "VALUE_TOO_LONG",
  message: "One of the provided values is too long for the database field.",
};

const valueUnreadable = {
  status: 400,
  code: "VALUE_UNREADABLE",
  message: "One of the provided texts contains a damaged character.",
};

/** The database layer's own codes, and what they mean to someone who asked for a record. */
const databaseFailures: Record<string, KnownFailure> = {
  P1000: {
    status: 503,
    code: "DB_AUTH_FAILED",
    message: "Database sign-in failed. Check the configured database username and password.",
  },
  P1001: {
    status: 503,
    code: "DB_UNREACHABLE",
    message: "The API could not reach the database server. Confirm MySQL is running and reachable from this machine.",
  },
  P1002: {
    status: 504,
    code: "DB_CONNECT_TIMEOUT",
    message:
      "The database server did not respond in time. Retry in a moment and check server load if this keeps happening.",
  },
  P1008: {
    status: 504,
    code: "DB_OPERATION_TIMEOUT",
    message: "The database operation timed out before it finished. Retry the request.",
  },
  P1010: {
    status: 503,
    code: "DB_ACCESS_DENIED",
    message: "The database account does not have permission for this operation.",
  },
  P1017: {
    status: 503,
    code: "DB_CONNECTION_CLOSED",
    message: "The database connection was closed unexpectedly. Retry the request.",
  },
  P2002: { status: 409, code: "UNIQUE_CONSTRAINT", message: "A record with the same unique value already exists." },
  P2000: valueTooLong,
  P2006: valueUnreadable,
  P2020: valueTooLong,
  P2001: { ...recordMissing, message: "The requested record does not exist." },
  P2003: {
    status: 409,
    code: "FOREIGN_KEY_CONSTRAINT",
    message: "This record is still linked to other accounting data and cannot be changed that way.",
  },
  P2004: {
    status: 409,
    code: "DB_CONSTRAINT_VIOLATION",
    message: "The database rejected this change because it would violate a required rule or constraint.",
  },
  P2011: { status: 400, code: "NULL_CONSTRAINT", message: "A required field was left empty." },
  P2014: {
    status: 409,
    code: "RELATION_CONSTRAINT",
    message: "This change would break a required relationship between records.",
  },
  P2018: { ...recordMissing, message: "The requested record was not found or was already changed." },
  P2025: { ...recordMissing, message: "The requested record was not found or was already changed." },
  P2024: {
    status: 503,
    code: "DB_POOL_TIMEOUT",
    message: "The database connection pool is busy. Retry in a moment.",
  },
  P2028: {
    status: 409,
    code: "DB_TRANSACTION_FAILED",
    message: "The database transaction could not be completed safely.",
  },
  P2034: {
    status: 409,
    code: "DB_WRITE_CONFLICT",
    message: "The database detected a write conflict or deadlock. Retry the request.",
  },
};

const badJson = { status: 400, code: "INVALID_JSON", message: "Request body must be valid JSON." };

/** The coded error for a failure that is known, or the error itself. */
export function normalizeKnownError(error: unknown): unknown {
  // Null means that the failure is not known, and the caller gets its own error object back, with
  // its status and code untouched.
  const known = knownFailure(error);
  if (!known) return error;
  // INTERNAL_ERROR stands for a null or undefined error and gets no expose flag, so its text stays
  // hidden. The other known failures from 500 upwards carry texts written for the reader and are
  // marked as showable.
  return createHttpError(known.message, {
    ...known,
    ...(known.code === "INTERNAL_ERROR" ? {} : exposedFrom500(known)),
  });
}

/** Only the database noticed, but it is what the person entered: the system is as healthy as before. */
export function isUnfitValue(error: unknown): boolean {
  // Needs the error as it was thrown. Once normalized it carries VALUE_TOO_LONG or
  // VALUE_UNREADABLE in place of the database code, and the lookup finds nothing.
  const failure = knownFailure(error);
  return failure === valueTooLong || failure === valueUnreadable;
}

export function inferStatus(error: unknown, fallback = 500): number {
  const candidates = [field(error, "status"), field(error, "statusCode"), field(error, "httpStatus")];
  // The nested statusCode is read only if the nested status is null or undefined. Both rank behind
  // the three fields on the error itself.
  candidates.push(field(field(error, "output"), "status") ?? field(field(error, "output"), "statusCode"));
  // The first candidate that isErrorStatus accepts wins. The fallback has to pass the same test,
  // so an unusable default ends as 500.
  return candidates.find(isErrorStatus) ?? (isErrorStatus(fallback) ? fallback : 500);
}

export function toPublicError(
  error: unknown,
  options: { fallback?: string; defaultStatus?: number; requestId?: string } = {},
): { status: number; body: PublicErrorBody } {
  const known = normalizeKnownError(error);
  const status = inferStatus(known, options.defaultStatus);
  const label = options.fallback || "Request failed";
  const expose = field(known, "expose");
  // An explicit expose decides either way. Without one, a 409 shows its own message and a 500
  // shows safeMessage.
  const exposed = expose === true || (expose !== false && status < 500);
  const code = field(known, "code");
  // Sent only together with an exposed message, because details could reveal what the hidden text
  // withholds.
  const details = field(known, "details");
  return {
    status,
    body: {
      error: status >= 500 ? "Internal server error" : label,
      message: exposed ? errorMessage(known).trim() || label : safeMessage,
      ...(code ? { code: String(code) } : {}),
      ...(exposed && details !== undefined ? { details } : {}),
      ...(options.requestId ? { requestId: options.requestId } : {}),
    },
  };
}

export const notFoundHandler: RequestHandler = (_request, _response, next) => {
  next(notFound("Not found", { code: "ROUTE_NOT_FOUND" }));
};

/** The last step of the chain. Express tells it from the others by its four parameters. */
export const appErrorHandler: ErrorRequestHandler = (error, request, response, _next) => {
  // Normalized here as well, so that the log and the stored record carry the same code as the
  // answer.
  const known = normalizeKnownError(error);
  const { status, body } = toPublicError(known, { requestId: request.requestId });
  const record = {
    requestId: request.requestId ?? null,
    method: request.method,
    path: requestPathForLog(request),
    status,
    code: field(known, "code") ?? null,
    message: errorMessage(known) || "Unknown error",
  };
  if (status >= 500) {
    logger.error("HTTP 5xx - check stack / DB / validation", { ...record, err: known });
    // Not awaited: the client's answer does not wait until the error is recorded.
    void recordError({ ...record, stack: field(known, "stack"), actorId: request.authUserId ?? null });
  } else {
    logger.warn("HTTP 4xx - client or auth issue", record);
  }
  // An answer that has begun cannot be taken back: cutting it off tells the client that it is incomplete.
  if (response.headersSent) response.destroy();
  else response.status(status).json(body);
};

function knownFailure(error: unknown): KnownFailure | null {
  if (error === undefined || error === null) {
    return { status: 500, code: "INTERNAL_ERROR", message: "Unexpected server error." };
  }
  const message = errorMessage(error);
  const type = field(error, "type");
  // These type names are set by Express's body parser and are more reliable than its message
  // texts, so they are tested first.
  if (type === "entity.parse.failed") return badJson;
  if (type === "entity.too.large") {
    return { status: 413, code: "PAYLOAD_TOO_LARGE", message: "Request body is too large." };
  }
  // A SyntaxError counts as a bad body only if its message mentions JSON; others go on to the
  // tests below.
  if (error instanceof SyntaxError && /json/i.test(message)) return badJson;
  // Must equal the text that createCorsOptions raises, letter for letter. If only one of them
  // changed, the refusal would no longer be known here and would end as a 500 instead of a 403.
  if (message === "CORS blocked for origin") {
    return { status: 403, code: "CORS_BLOCKED", message: "This origin is not allowed to call the API." };
  }
  // Errors that isAppError recognises skip connectionFailure. Its patterns are broad, and a
  // deliberate message containing "timeout" would otherwise be turned into a database failure.
  return databaseFailure(error) ?? (isAppError(error) ? null : connectionFailure(error, message));
}

function databaseFailure(error: unknown): KnownFailure | null {
  const name = field(error, "name");
  if (name === "PrismaClientValidationError") {
    return {
      status: 400,
      code: "DB_QUERY_VALIDATION",
      message: "The request could not be processed because some fields were not valid for this database action.",
    };
  }
  if (name === "PrismaClientRustPanicError") {
    return {
      status: 503,
      code: "DB_ENGINE_PANIC",
      message: "The database engine stopped unexpectedly. Restart the API and retry the request.",
    };
  }
  // A code may be a number or a text; as a string, either can serve as a table key.
  const code = String(field(error, "code") ?? field(error, "errorCode") ?? "");
  // Takes the whole P5 and P6 ranges, so P6001 ends here while P2002 goes on to the table.
  if (/^P[56]\d{3}$/.test(code)) {
    return {
      status: 503,
      code: "DB_CONNECTOR_MISCONFIGURED",
      message:
        "The database connector is misconfigured for this runtime. Verify the direct `DATABASE_URL` and the data-access engine settings.",
    };
  }
  // The same codes come from mail servers and other peers, whose failures say nothing about the database.
  const ofDatabase = isDatabaseLayerError(error) ? driverCodes[code] : undefined;
  // The number inside the message goes first, as it is more exact than the layer's code. For
  // example, 1062 in the text leads to P2002 and a 409. An ECONNRESET becomes P1017 and a 503 only
  // if the database layer raised it; from another peer the code stays as it is and matches no
  // entry.
  return driverFailure(errorMessage(error)) ?? layerFailure(ofDatabase ?? code);
}

function layerFailure(code: string): KnownFailure | null {
  // An own-property test, because a foreign code such as "constructor" would otherwise find what
  // each object inherits.
  return Object.hasOwn(databaseFailures, code) ? (databaseFailures[code] ?? null) : null;
}

/** The database server's own numbers, the connection's codes, and the layer's codes for the same. */
const driverCodes: Record<string, string> = {
  "1053": "P1017",
  "1062": "P2002",
  "1213": "P2034",
  "1264": "P2020",
  "1292": "P2020",
  "1406": "P2000",
  "1451": "P2003",
  "1452": "P2003",
  // Half of a character that takes two: text in ordinary columns may hold it, JSON may not.
  "3140": "P2006",
  "45001": "P1017",
  "45004": "P1017",
  "45009": "P1017",
  "45013": "P1017",
  "45019": "P1017",
  ECONNRESET: "P1017",
  EPIPE: "P1017",
};

/** What the layer has no code for, it passes on with the driver's own number. */
function driverFailure(message: string): KnownFailure | null {
  // Reads the number and text out of the layer's message. Without a match both stay empty, which
  // finds no entry and yields null.
  const [, number = "", text = ""] = /Code: `(\d+)`\. Message: `([^`]+)`/.exec(message) ?? [];
  // A trigger's refusal, in its own words.
  if (number === "1644") return { status: 409, code: "DB_CONSTRAINT_VIOLATION", message: `${text}.` };
  // A pool with connections in use overrides the number: "active=10" gives P2024, which asks for a
  // retry. With "active=0" the pool is not busy, so the number decides.
  return layerFailure(/pool connections: active=[1-9]/.test(text) ? "P2024" : (driverCodes[number] ?? ""));
}

/** Failures below the database layer, which bring no code of its own. */
function connectionFailure(error: unknown, message: string): KnownFailure | null {
  // Code and message are both tested in the groups below, since some errors carry only a text. The
  // order counts: a message that mentions both a refused connection and a timeout is answered as
  // unreachable with 503, not as a 504.
  const code = String(field(error, "code") ?? field(error, "errno") ?? "");
  if (
    ["ECONNREFUSED", "ENOTFOUND", "EAI_AGAIN", "PROTOCOL_CONNECTION_LOST"].includes(code) ||
    /connect econnrefused|connection refused|can't reach database server|retrieve a connection from pool/i.test(message)
  ) {
    return {
      status: 503,
      code: "DB_UNREACHABLE",
      message:
        "The API could not connect to the database server. Confirm the database service is running and reachable.",
    };
  }
  if (code === "ETIMEDOUT" || /timed out|timeout|socket hang up/i.test(message)) {
    return {
      status: 504,
      code: "DB_TIMEOUT",
      message: "The database operation timed out. Retry the request and check database load if this continues.",
    };
  }
  // Comes last, so a message that also speaks of a timeout has already been answered above.
  if (
    code === "ER_ACCESS_DENIED_ERROR" ||
    /access denied for user|authentication failed against database server/i.test(message)
  ) {
    return {
      status: 503,
      code: "DB_AUTH_FAILED",
      message: "Database sign-in failed. Check the configured database credentials.",
    };
  }
  // Null leaves the error as it is, and its status then comes from its own fields or the default.
  return null;
}

/**
 * Below 500 no flag is needed, since toPublicError shows those messages unless told otherwise.
 */
function exposedFrom500(known: KnownFailure): Pick<HttpError, "expose"> {
  return known.status >= 500 ? { expose: true } : {};
}
