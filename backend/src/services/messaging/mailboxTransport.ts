// Sends from a company's mailbox at Google or Microsoft, with the access that the company has granted us.
import { createTransport } from "nodemailer";
import { field } from "../../errors.js";
import { mailHeaders, mailOptions, type OutgoingMail, type Sent } from "./smtpTransport.js";
import { isPermanentRefusal, postToProvider, transportFailure } from "./transportFailure.js";

export type MailboxProvider = "google" | "microsoft";

export type MailboxConfig = {
  provider: MailboxProvider;
  accessToken: string;
  refreshToken: string;
  /** When the access token ends. The other one renews it. */
  expiresAt: string;
};

/**
 * An access token with a minute or less to run counts as ended, so that it does not run out while
 * a letter is on its way to the provider.
 */
const renewalAheadMilliseconds = 60_000;
const longestProviderId = 255;

/** The answer carries the access as it is now: whoever stored it must store it anew. */
export async function sendOAuthCompany(
  mail: OutgoingMail,
  stored: MailboxConfig,
): Promise<Sent & { config: MailboxConfig }> {
  // This first renewal stands outside the try: when it fails with EAUTH, a second, forced one
  // would meet the same refusal.
  let config = await refreshOAuthConfig(stored);
  try {
    return { ...(await oauthProviderSend(mail, config)), config };
  } catch (error) {
    // Only a refused sign-in is tried again. After a timeout, for example, the provider may
    // already have taken the letter, and a second attempt could deliver it twice.
    if (field(error, "code") !== "EAUTH") throw error;
    // The provider may have withdrawn the token before its time.
    config = await refreshOAuthConfig(config, { force: true });
    return { ...(await oauthProviderSend(mail, config)), config };
  }
}

async function refreshOAuthConfig(config: MailboxConfig, { force = false } = {}): Promise<MailboxConfig> {
  const { provider, accessToken, refreshToken, expiresAt } = config;
  // An expiresAt that cannot be read gives NaN, which compares as false and so leads to a renewal.
  // A token that still holds returns before the client settings are looked up, and the caller gets
  // the same object back.
  if (!force && accessToken && Date.parse(expiresAt) > Date.now() + renewalAheadMilliseconds) return config;
  const client = oauthClient(provider);
  if (!refreshToken) throw transportFailure("Company email authorization must be renewed", { code: "EAUTH" });
  const form = new URLSearchParams({
    client_id: client.id,
    client_secret: client.secret,
    refresh_token: refreshToken,
    grant_type: "refresh_token",
    ...(provider === "microsoft" ? { scope: "openid profile email offline_access Mail.Send" } : {}),
  });
  const headers = { "Content-Type": "application/x-www-form-urlencoded" };
  const { status, isAccepted, answer } = await postToProvider(client.tokenAddress, headers, form.toString());
  if (!isAccepted || !answer.access_token) {
    // EAUTH marks a grant that the token address itself refused with 400 or 401. Any other
    // outcome, such as 503, or a 200 without an access token, gets the provider code.
    const code = status === 400 || status === 401 ? "EAUTH" : "EMAIL_OAUTH_PROVIDER";
    throw transportFailure("Company email authorization refresh failed", { code });
  }
  // A lifetime that is missing, zero or unreadable counts as an hour, and one of 20 seconds is
  // raised to 60.
  const lifetimeSeconds = Math.max(60, Number(answer.expires_in) || 3600);
  return {
    provider,
    accessToken: String(answer.access_token),
    refreshToken: answer.refresh_token ? String(answer.refresh_token) : refreshToken,
    expiresAt: new Date(Date.now() + lifetimeSeconds * 1000).toISOString(),
  };
}

async function oauthProviderSend(mail: OutgoingMail, { provider, accessToken }: MailboxConfig): Promise<Sent> {
  const headers = { Authorization: `Bearer ${accessToken}`, "Content-Type": "application/json" };
  const { address, body } = provider === "google" ? await gmailRequest(mail) : graphRequest(mail);
  const { status, isAccepted, answer } = await postToProvider(address, headers, JSON.stringify(body));
  if (!isAccepted) {
    const name = provider === "google" ? "Google" : "Microsoft";
    // The 401 becomes EAUTH because sendOAuthCompany waits for that code to renew the token, and
    // it is kept from being permanent, which isPermanentRefusal would call it. A 403 from Google
    // becomes GOOGLE_403 and is permanent; 429 and 500 are not.
    throw transportFailure(`${name} rejected the company email`, {
      code: status === 401 ? "EAUTH" : `${provider.toUpperCase()}_${status}`,
      permanent: status !== 401 && isPermanentRefusal(status),
    });
  }
  // Graph answers sendMail without a body, so our own message id, marked with a prefix, stands in
  // for the provider's.
  const id = provider === "google" ? String(answer.id ?? mail.messageId) : `graph:${mail.messageId}`;
  return { providerMessageId: id.slice(0, longestProviderId), provider };
}

/** Gmail takes the finished message. */
async function gmailRequest(mail: OutgoingMail) {
  // This transport connects to no server: it composes the MIME message and hands it back whole, as
  // a buffer, ready for encoding.
  const composer = createTransport({
    streamTransport: true,
    buffer: true,
    disableFileAccess: true,
    disableUrlAccess: true,
  });
  const { message } = await composer.sendMail(mailOptions(mail));
  return {
    address: endpoint("EMAIL_GMAIL_API_URL", "https://gmail.googleapis.com", "/gmail/v1/users/me/messages/send"),
    body: { raw: Buffer.from(String(message)).toString("base64url") },
  };
}

/** Microsoft composes the message itself, and sends it as the mailbox that it belongs to. */
function graphRequest(mail: OutgoingMail) {
  const message = {
    subject: mail.subject,
    body: { contentType: "HTML", content: mail.html },
    toRecipients: [{ emailAddress: { address: mail.to } }],
    internetMessageHeaders: Object.entries(mailHeaders(mail)).map(([name, value]) => ({ name, value })),
  };
  return {
    address: endpoint("EMAIL_GRAPH_API_URL", "https://graph.microsoft.com", "/v1.0/me/sendMail"),
    body: { message, saveToSentItems: true },
  };
}

function oauthClient(provider: MailboxProvider) {
  const setting = (name: string) => process.env[`${provider.toUpperCase()}_EMAIL_OAUTH_${name}`]?.trim() ?? "";
  const client = { id: setting("CLIENT_ID"), secret: setting("CLIENT_SECRET") };
  const tenant = setting("TENANT") || "common";
  // The Microsoft tenant becomes part of the token address's path, so a slash, a question mark or
  // a space in it is refused. Google's address has no tenant, and there the setting is ignored.
  if (!client.id || !client.secret || (provider === "microsoft" && !/^[a-z0-9.-]{1,120}$/i.test(tenant))) {
    const name = provider === "google" ? "Google" : "Microsoft";
    throw transportFailure(`${name} company email OAuth is not configured`, { code: "EAUTH" });
  }
  const tokenAddress =
    provider === "google"
      ? endpoint("EMAIL_GOOGLE_TOKEN_URL", "https://oauth2.googleapis.com", "/token")
      : endpoint("EMAIL_MICROSOFT_TOKEN_URL", "https://login.microsoftonline.com", `/${tenant}/oauth2/v2.0/token`);
  return { ...client, tokenAddress };
}

function endpoint(setting: string, standard: string, path: string): string {
  return new URL(path, process.env[setting] || standard).href;
}
