// The road by which letters about an account leave the server. While there is none, what only sends letters is not offered.

export type SecurityLetter = {
  organizationId: number;
  recipient: string;
  category: "security";
  template: "verifyEmail" | "passwordReset" | "passwordChanged" | "securityAlert";
  identityKind: "platform";
  payload: Record<string, string>;
  /** One letter for one event, however often somebody tries. */
  idempotencyKey: string;
  recipientRef: { type: "user"; id: number };
};

export type SecurityMail = {
  /** Throws, with a code, while nothing can be sent. */
  assertPlatformReady(): unknown;
  enqueue(letter: SecurityLetter): Promise<{ id: string; status: string }>;
};

export const securityMail: SecurityMail | null = null;

export function letterTo(
  user: { id: number; organizationId: number },
  letter: Pick<SecurityLetter, "recipient" | "template" | "payload" | "idempotencyKey">,
): SecurityLetter {
  return {
    ...letter,
    organizationId: user.organizationId,
    category: "security",
    identityKind: "platform",
    recipientRef: { type: "user", id: user.id },
  };
}
