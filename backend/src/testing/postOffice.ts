// For test files whose letters really leave: through the outbox, its worker and a mail server, into a mailbox to be read.
import { afterAll, beforeAll, vi } from "vitest";
import { processDueBatch } from "../services/messaging/emailDelivery.service.js";
import { type MailServer, type ReceivedMail, startMailServer } from "./mailServer.js";

export const appAddress = "http://localhost:5001";

export function openPostOffice() {
  let server: MailServer;
  beforeAll(async () => {
    server = await startMailServer();
    // A folder in the address leads nowhere: the program's pages lie at its top.
    const settings = { ...server.settings, KELO_APP_BASE_URL: `${appAddress}/books` };
    for (const [name, value] of Object.entries(settings)) vi.stubEnv(name, value);
  });
  afterAll(async () => {
    vi.unstubAllEnvs();
    await server.stop();
  });

  /** What has arrived at the address, oldest first, once all that is due has been sent. */
  const lettersTo = async (address: string): Promise<ReceivedMail[]> => {
    await processDueBatch({ limit: 100 });
    return server.received.filter(({ to }) => to === address);
  };
  const linksTo = async (address: string) =>
    (await lettersTo(address)).flatMap(({ text }) => text.match(/https?:\/\/\S+/g) ?? []);
  const refuse = (address: string, answer: string) => server.refusals.set(address, answer);
  return { lettersTo, linksTo, refuse };
}
