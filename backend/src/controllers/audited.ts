// Operations that leave an event in the audit trail, whether they succeed or fail.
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
