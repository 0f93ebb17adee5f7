// Hands finished letters to whoever delivers them: the providers of whoever runs this server, or a company's own mailbox.
import { recordOf } from "../../../../lib/isRecord.js";
import { getActiveClient } from "../../database.js";
import { errorMessage, field } from "../../errors.js";
import { isProduction } from "../../runtimeKind.js";
import { withDeliveryLease } from "../backup/deliveryRestoreBarrier.service.js";
import { normalizeEmail, platformAddress, senderOf } from "./emailAddress.js";
import { type MailboxConfig, sendOAuthCompany } from "./mailboxTransport.js";
import { sendPostmark } from "./postmarkTransport.js";
import { type OutgoingMail, parseSmtpConfig, type Sent, sendSmtp } from "./smtpTransport.js";
import { isAmbiguousDeliveryError, transportFailure } from "./transportFailure.js";

export type Letter = Omit<OutgoingMail, "from">;
type PlatformProvider = "smtp" | "postmark";
type Environment = NodeJS.ProcessEnv;

export type CompanySender = {
  address: string;
  displayName: string;
  provider: string;
  verifiedAt: Date | null;
  connectionCheckedAt: Date | null;
  disabledAt: Date | null;
};

/** Postmark takes letters with it, and delivers none. */
const postmarkTestToken = "POSTMARK_API_TEST";
const refusedAccess = ["EAUTH", "POSTMARK_401", "POSTMARK_403"];

/** Who sends, and who steps in. Throws, with a code, while nothing could be sent. */
export function assertPlatformReady(environment: Environment = process.env) {
  assertDomainAuthenticated(environment);
  try {
    const [primary, failover = null] = platformProviders(environment);
    for (const provider of [primary, failover]) if (provider) platformConfig(provider, environment);
    return { primary, failover };
  } catch (error) {
    throw transportFailure(errorMessage(error), { code: "EMAIL_PROVIDER_NOT_CONFIGURED", permanent: true });
  }
}

export function providerStatus(environment: Environment = process.env) {
  const domainAttested = environment.EMAIL_DOMAIN_AUTH_VERIFIED === "1";
  try {
    const providers = assertPlatformReady({ ...environment, EMAIL_DOMAIN_AUTH_VERIFIED: "1" });
    return { configured: true, ...providers, from: platformAddress(environment), domainAttested };
  } catch {
    return { configured: false, primary: null, failover: null, from: null, domainAttested };
  }
}

export function sendPlatform(letter: Letter, environment: Environment = process.env): Promise<Sent> {
  return withDeliveryLease(getActiveClient(), async () => {
    assertDomainAuthenticated(environment);
    let failure: unknown;
    for (const provider of platformProviders(environment)) {
      try {
        return await platformConfig(provider, environment)(letter);
      } catch (error) {
        failure = error;
        // Another provider could deliver a second copy of a report, or would refuse the same letter again.
        const mayHaveLeft = letter.category === "report" && isAmbiguousDeliveryError(error);
        const isRefused = field(error, "permanent") === true && !refusedAccess.includes(String(field(error, "code")));
        if (mayHaveLeft || isRefused) break;
      }
    }
    throw failure;
  });
}

/** Answers also the mailbox's access where it was renewed on the way. */
export function sendCompany(
  letter: Letter,
  sender: CompanySender,
  config: unknown,
): Promise<Sent & { config?: MailboxConfig }> {
  return withDeliveryLease(getActiveClient(), async () => {
    const { provider, displayName, address } = sender;
    if (!sender.verifiedAt || !sender.connectionCheckedAt || sender.disabledAt) {
      throw transportFailure("Company sending identity is not verified", {});
    }
    const mail = { ...letter, from: senderOf(displayName || "Company", normalizeEmail(address)) };
    const settings = recordOf(config);
    if (provider === "smtp") return sendSmtp(parseSmtpConfig(settings, { company: true }), mail, { company: true });
    if (provider !== settings.provider || !isMailboxConfig(settings)) {
      throw transportFailure("Company OAuth identity configuration is invalid", { code: "EAUTH" });
    }
    return sendOAuthCompany(mail, settings);
  });
}

function platformProviders(environment: Environment = process.env): PlatformProvider[] {
  const wished = [environment.EMAIL_PROVIDER, environment.EMAIL_FAILOVER_PROVIDER]
    .map((name) => name?.trim().toLowerCase())
    .filter(Boolean);
  const providers = wished.filter((name) => name === "smtp" || name === "postmark");
  if (providers.length === 0 || providers.length < wished.length) {
    throw transportFailure("EMAIL_PROVIDER must be smtp or postmark", {});
  }
  return [...new Set(providers)];
}

/** The provider with its settings, ready to take letters. */
function platformConfig(provider: PlatformProvider, environment: Environment): (letter: Letter) => Promise<Sent> {
  const address = platformAddress(environment);
  if (!address) throw transportFailure("EMAIL_FROM_ADDRESS is required", {});
  const from = senderOf(environment.EMAIL_FROM_NAME || "Kelo Rorovi", address);
  if (provider === "postmark") {
    const token = environment.EMAIL_POSTMARK_SERVER_TOKEN?.trim();
    if (!token || token === postmarkTestToken) throw transportFailure("A live Postmark server token is required", {});
    return (letter) => sendPostmark(token, { ...letter, from });
  }
  const config = parseSmtpConfig({
    host: environment.EMAIL_SMTP_HOST,
    port: environment.EMAIL_SMTP_PORT,
    username: environment.EMAIL_SMTP_USER,
    password: environment.EMAIL_SMTP_PASSWORD,
  });
  if (normalizeEmail(config.username) !== address) {
    throw transportFailure(`Platform SMTP must authenticate as ${address}`, {});
  }
  return (letter) => sendSmtp(config, { ...letter, from });
}

/** Letters of a domain that does not vouch for them end as spam, and so would all that follow. */
function assertDomainAuthenticated(environment: Environment): void {
  if (!isProduction(environment) || environment.EMAIL_DOMAIN_AUTH_VERIFIED === "1") return;
  throw transportFailure("Domain authentication must be verified before production email sending", {
    code: "EMAIL_DOMAIN_NOT_VERIFIED",
    permanent: true,
  });
}

function isMailboxConfig(config: Record<string, unknown>): config is MailboxConfig {
  return config.provider === "google" || config.provider === "microsoft";
}
