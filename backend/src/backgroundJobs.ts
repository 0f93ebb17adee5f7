// The work that repeats by itself while the server runs, in the order in which it is started and stopped.
import * as googleRevocation from "./services/contacts/googleRevocationWorker.service.js";
import * as auditWitness from "./services/frame/auditWitness.service.js";
import * as businessEvents from "./services/ledger/businessEventWorker.service.js";
import * as emailDelivery from "./services/messaging/emailDelivery.service.js";
import type { BackgroundJob } from "./shutdown.js";

const jobs: readonly BackgroundJob[] = [
  // WhatsApp messages
  // E-mail delivery
  { start: emailDelivery.startWorker, stop: emailDelivery.stopWorker },
  // E-mails that customers get on a schedule
  // E-mails about new releases
  // Payroll
  // Business events
  businessEvents,
  // Scheduled reports
  // Withdrawn consent to Google contacts
  googleRevocation,
  // Audit checkpoints for the external witness
  auditWitness,
];

export function startBackgroundJobs(): readonly BackgroundJob[] {
  for (const job of jobs) job.start();
  return jobs;
}
