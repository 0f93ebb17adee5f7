// Letters about an account, to the person whose account it is.
import { enqueue, type QueuedEmail } from "../messaging/email.service.js";
import type { EmailPayload } from "../messaging/emailTemplates.js";

export type SecurityLetter = {
  recipient: string;
  template: "verifyEmail" | "passwordReset" | "passwordChanged" | "securityAlert" | "newDeviceLogin";
  payload: EmailPayload;
  /** One letter for one event, however often somebody tries. */
  idempotencyKey: string;
};

export function queueSecurityLetter(
  user: { id: number; organizationId: number },
  letter: SecurityLetter,
): Promise<QueuedEmail> {
  return enqueue({
    ...letter,
    organizationId: user.organizationId,
    category: "security",
    recipientRef: { type: "user", id: user.id },
  });
}
