// Marks the beginning and the end of an operation in the log, tied together by an id, with how long it took.
import { randomBytes } from "node:crypto";
import type { Logger } from "../../../../lib/kelo-structured-log.js";
import { errorMessage } from "../../errors.js";
import { logger as processLogger } from "../../logging.js";

/** Pass the request's logger where there is one: its lines name the request. */
export async function traceOperation<Result>(
  name: string,
  operation: () => Result | Promise<Result>,
  { logger = processLogger, attributes = {} }: { logger?: Logger; attributes?: Record<string, unknown> } = {},
): Promise<Result> {
  const span = randomBytes(8).toString("hex");
  const startedAt = performance.now();
  const ended = (outcome: "ok" | "error") => {
    return { span, op: name, durationMs: Math.round(performance.now() - startedAt), outcome };
  };
  logger.info(`trace.start ${name}`, { span, op: name, ...attributes });
  try {
    const result = await operation();
    logger.info(`trace.end ${name}`, { ...ended("ok"), ...attributes });
    return result;
  } catch (error) {
    logger.error(`trace.error ${name}`, { ...ended("error"), error: errorMessage(error), ...attributes });
    throw error;
  }
}
