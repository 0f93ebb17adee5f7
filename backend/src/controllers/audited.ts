// Leaves events of what people do in the audit trail, each with who did it and from where.
import type { Request } from "express";
import { recordOf } from "../../../lib/isRecord.js";
import { errorMessage } from "../errors.js";
import { logEvent } from "../services/frame/audit.service.js";
import type { EventDescription } from "../services/frame/auditEvent.js";
import { actorMeta } from "./_http.js";

type Operation<Result> = {
  area: string;
  action: string;
  /** The answer comes only once the event is stored. A slow audit trail holds up no other. */
  waits?: boolean;
  /** What the event says beyond that; the result is there when the operation succeeded. */
  describe?: (result?: Result) => Pick<EventDescription, "details" | "entityType" | "entityId">;
};

/** Does the work and leaves an event of it, whether it succeeds or fails. */
export async function audited<Result>(
  request: Request,
  { area, action, waits = false, describe }: Operation<Result>,
  work: () => Promise<Result>,
): Promise<Result> {
  const event = { area, action, ...actorMeta(request) };
  try {
    const result = await work();
    const stored = logEvent({ ...event, success: true, ...describe?.(result) });
    if (waits) await stored;
    return result;
  } catch (error) {
    const described = describe?.() ?? {};
    const details = { ...recordOf(described.details), error: errorMessage(error) };
    const stored = logEvent({ ...event, success: false, ...described, details });
    if (waits) await stored;
    throw error;
  }
}

/** Leaves an event of what has been done already. The answer does not wait for it. */
export function recordEvent(request: Request, description: EventDescription): void {
  void logEvent({ ...actorMeta(request), ...description });
}

/** The same for what happens to accounts, sessions and the rules for them. */
export function recordSecurityEvent(
  request: Request,
  action: string,
  details?: Record<string, unknown>,
  more: EventDescription = {},
): void {
  recordEvent(request, { area: "security", action, details, ...more });
}
