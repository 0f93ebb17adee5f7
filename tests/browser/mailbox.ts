// The mail server to which the program under test sends, so that a test can open the links that people get.
import { vi } from "vitest";
import { type ReceivedMail, startMailServer } from "../../backend/src/testing/mailServer.js";

export const mailServer = await startMailServer();

/** The latest letter to the address with this subject, once the program has sent it. */
export function letterTo(address: string, subject: string): Promise<ReceivedMail> {
  return vi.waitFor(
    () => {
      const letter = mailServer.received.findLast(({ to, headers }) => to === address && headers.subject === subject);
      if (!letter) throw new Error(`No letter "${subject}" has come to ${address}.`);
      return letter;
    },
    { timeout: 15_000 },
  );
}

export function linkIn({ text }: ReceivedMail): string {
  return /https?:\/\/\S+/.exec(text)?.[0] ?? "";
}
