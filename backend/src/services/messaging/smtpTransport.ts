// Sends through a mail server, always encrypted, and to no server but the one that was meant.
import { lookup } from "node:dns/promises";
import { isIP, isIPv4 } from "node:net";
import { createTransport } from "nodemailer";
import { badRequest, field, unprocessable } from "../../errors.js";
import { textOf } from "../../requestInput.js";
import { isPublicAddress } from "../../security/publicAddress.js";
import { normalizeEmail, type Sender } from "./emailAddress.js";
import { transportFailure } from "./transportFailure.js";

export type SmtpConfig = { host: string; port: number; username: string; password: string };

/** One letter as it leaves: the message id is that of the outbox. */
export type OutgoingMail = {
  from: Sender;
  to: string;
  subject: string;
  html: string;
  text: string;
  messageId: string;
  category: string;
  listUnsubscribeUrl: string | null;
};
export type Sent = { providerMessageId: string; provider: "smtp" | "postmark" | "google" | "microsoft" };

/** What a company enters may lead to no server inside our own network. Whoever runs this server may use one. */
type Purpose = { company?: boolean };

const tlsFromTheStart = 465;
const ports = [tlsFromTheStart, 587, 2525];
const longestProviderId = 255;

export function parseSmtpConfig(input: Record<string, unknown>, { company = false }: Purpose = {}): SmtpConfig {
  const host = textOf(input.host).trim().toLowerCase().replace(/\.$/, "");
  const port = Number(input.port);
  if (!/^[a-z0-9.-]{1,253}$/.test(host) || host.includes("..") || !ports.includes(port)) {
    throw badRequest("A valid SMTP host and secure port are required");
  }
  const username = textOf(input.username).trim();
  const password = textOf(input.password);
  if (!username || !password) throw badRequest("SMTP authentication is required");
  if (company && (isIP(host) || host === "localhost" || /\.(local|internal)$/.test(host))) {
    throw badRequest("Company SMTP must use a public hostname");
  }
  return { host, port, username, password };
}

export async function sendSmtp(config: SmtpConfig, mail: OutgoingMail, purpose: Purpose = {}): Promise<Sent> {
  const client = await smtpClient(config, purpose);
  try {
    const { accepted, messageId } = await client.sendMail(mailOptions(mail));
    if (!accepted.some((address) => normalizeEmail(address) === mail.to)) {
      throw transportFailure("The SMTP server rejected the recipient", { code: "RECIPIENT_REJECTED", permanent: true });
    }
    return { providerMessageId: messageId.slice(0, longestProviderId), provider: "smtp" };
  } finally {
    client.close();
  }
}

/** Signs in and leaves again, so that a company learns of a wrong password while it enters it. */
export async function verifyCompanySmtp(input: Record<string, unknown>): Promise<true> {
  const client = await smtpClient(parseSmtpConfig(input, { company: true }), { company: true });
  try {
    return await client.verify();
  } catch (cause) {
    throw companySmtpVerificationError(cause);
  } finally {
    client.close();
  }
}

/** The parts that every road needs which takes a whole message. */
export function mailOptions({ from, to, subject, html, text, ...mail }: OutgoingMail) {
  return { from, to, subject, html, text, headers: mailHeaders(mail) };
}

export function mailHeaders({ messageId, listUnsubscribeUrl }: Pick<OutgoingMail, "messageId" | "listUnsubscribeUrl">) {
  return {
    "X-Kelo-Message-ID": messageId,
    ...(listUnsubscribeUrl ? { "List-Unsubscribe": `<${listUnsubscribeUrl}>` } : {}),
  };
}

async function smtpClient({ host, port, username, password }: SmtpConfig, { company = false }: Purpose) {
  return createTransport({
    host: company ? await pinPublicSmtpHost(host) : host,
    // The certificate must be the named server's, whichever address was looked up for it.
    servername: isIP(host) ? undefined : host,
    port,
    secure: port === tlsFromTheStart,
    requireTLS: true,
    tls: { minVersion: "TLSv1.2" },
    auth: { user: username, pass: password },
    name: company ? "keloledger-company" : "keloledger-platform",
    connectionTimeout: 8000,
    greetingTimeout: 8000,
    socketTimeout: 15_000,
    disableFileAccess: true,
    disableUrlAccess: true,
  });
}

/** The address that was judged is the one connected to: asked again, the name might lead elsewhere. */
async function pinPublicSmtpHost(host: string): Promise<string> {
  const addresses = (await lookup(host, { all: true, order: "verbatim" })).map(({ address }) => address);
  const [first] = addresses;
  if (!first || !addresses.every(isPublicAddress)) {
    throw badRequest("Company SMTP hostname must resolve only to public addresses");
  }
  return addresses.find(isIPv4) ?? first;
}

function companySmtpVerificationError(cause: unknown) {
  // The mail client calls a wrong certificate a failure of the connection, and keeps its own name beside it.
  const codes = [field(cause, "code"), field(cause, "originalCode")].join(" ");
  if (codes.includes("EAUTH") || field(cause, "responseCode") === 535) {
    return unprocessable("SMTP authentication failed. Check the SMTP username and dedicated provider credential.", {
      code: "EMAIL_SMTP_AUTH_FAILED",
      cause,
    });
  }
  if (/CERT|TLS|SSL/.test(codes)) {
    return unprocessable(
      "SMTP TLS verification failed. Check that the provider supports TLS/STARTTLS with a valid certificate.",
      { code: "EMAIL_SMTP_TLS_FAILED", cause },
    );
  }
  return unprocessable(
    "Could not connect securely to the SMTP provider. Check the host, secure port, and provider availability.",
    { code: "EMAIL_SMTP_CONNECTION_FAILED", cause },
  );
}
