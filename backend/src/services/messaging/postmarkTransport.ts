// Sends through Postmark, a provider that is asked over the web.
import { senderLine } from "./emailAddress.js";
import { mailHeaders, type OutgoingMail, type Sent } from "./smtpTransport.js";
import { isPermanentRefusal, postToProvider, transportFailure } from "./transportFailure.js";

const longestProviderId = 255;

export async function sendPostmark(token: string, mail: OutgoingMail): Promise<Sent> {
  const { from, to, subject, html, text, category } = mail;
  // A link that opens an account must reach its owner alone, and not be rewritten to be counted.
  const untracked = category.trim().toLowerCase() === "security" ? { TrackOpens: false, TrackLinks: "None" } : {};
  const address = new URL("/email", process.env.EMAIL_POSTMARK_API_URL || "https://api.postmarkapp.com");
  const { status, isAccepted, answer } = await postToProvider(
    address.href,
    { Accept: "application/json", "Content-Type": "application/json", "X-Postmark-Server-Token": token },
    JSON.stringify({
      From: senderLine(from),
      To: to,
      Subject: subject,
      HtmlBody: html,
      TextBody: text,
      MessageStream: "outbound",
      Tag: (category || "transactional").slice(0, 50),
      ...untracked,
      Headers: Object.entries(mailHeaders(mail)).map(([Name, Value]) => ({ Name, Value })),
    }),
  );
  // Postmark reports success as ErrorCode 0, so any other code counts as a refusal, even beside an
  // accepted status.
  if (!isAccepted || answer.ErrorCode) {
    // The HTTP status alone decides whether the refusal is final: 422 is permanent, while 429 and
    // 500 are not. An ErrorCode that comes with status 200 gives POSTMARK_200 and is not permanent
    // either.
    const permanent = isPermanentRefusal(status);
    throw transportFailure("Postmark rejected the email", { code: `POSTMARK_${status}`, permanent });
  }
  // A missing MessageID leaves an empty id instead of failing, since the letter has been accepted
  // by then and an error here would report it as unsent.
  return { providerMessageId: String(answer.MessageID ?? "").slice(0, longestProviderId), provider: "postmark" };
}
