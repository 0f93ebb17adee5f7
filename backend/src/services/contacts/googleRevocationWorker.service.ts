// Goes on withdrawing consents at Google that could not be withdrawn at once.
import { getControlPlaneClient, runWithClient } from "../../database.js";
import { logger } from "../../logging.js";
import { periodicJob } from "../frame/periodicJob.js";
import { processDue } from "./googleRevocation.service.js";

export const { start, stop, runOnce } = periodicJob(processQueue, {
  intervalMs: 30_000,
  isEnabled: () => process.env.GOOGLE_REVOCATION_WORKER_DISABLED !== "1",
});

async function processQueue() {
  try {
    return await runWithClient(getControlPlaneClient(), () => processDue());
  } catch {
    logger.warn("Google revocation worker deferred", { code: "GOOGLE_REVOCATION_QUEUE_UNAVAILABLE" });
  }
}
