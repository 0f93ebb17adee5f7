// Errors that carry the status, code and text with which a request is refused.

export type HttpErrorOptions = {
  status?: number;
  statusCode?: number;
  code?: string;
  details?: unknown;
  /** True shows the text even on a server fault, false hides it even on a refusal. */
  expose?: boolean;
  cause?: unknown;
};

export type HttpError = Error & { status: number; code?: string; details?: unknown; expose?: boolean };

export function createHttpError(message: string, options: HttpErrorOptions = {}): HttpError {
  const error = new Error(
    message || "Request failed",
    options.cause === undefined ? undefined : { cause: options.cause },
  );
  return Object.assign(error, {
    status: options.status ?? options.statusCode ?? 500,
    ...(options.code === undefined ? {} : { code: options.code }),
    ...(options.details === undefined ? {} : { details: options.details }),
    ...(typeof options.expose === "boolean" ? { expose: options.expose } : {}),
  });
}
