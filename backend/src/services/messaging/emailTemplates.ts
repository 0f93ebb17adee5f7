// What each of our e-mails says. The English texts are the keys of their translations, as on screen.
import { isRecord } from "../../../../lib/isRecord.js";

export type EmailPayload = Readonly<Record<string, unknown>>;

export type DetailRow = {
  label: string;
  value: unknown;
  /** The figure that the e-mail is about. */
  isTotal?: boolean;
};

export type EmailContent = {
  subject: string;
  /** Empty ones are left out. */
  paragraphs: string[];
  rows?: DetailRow[];
  statementRows?: unknown;
  action?: { label: string; link: unknown };
  /** In whose name it speaks, where that is not ours. */
  brand?: string;
};

type Draft = {
  payload: EmailPayload;
  /** A field as text: empty when it is missing. */
  text: (field: string) => string;
  /** The sentence in the reader's language. */
  say: (sentence: string, values?: Record<string, string>) => string;
  greeting: (nameField: string) => string;
  /** An amount with its currency. */
  money: (field: string) => string;
};

const longestReport = 1000;
const longestManagementReport = 100;

export const emailTemplates = {
  scheduledReport: ({ payload, text, say }) => ({
    subject: `${text("report") || say("Scheduled report")} — ${text("asOf")}`,
    paragraphs: [
      `${text("companyName") || say("Company")}: ${text("report") || say("report")}`,
      say("Period: {period}", { period: text("period") || text("asOf") }),
      text("currencyCode") && say("Amounts in {currencyCode}.", { currencyCode: text("currencyCode") }),
    ],
    rows: listOf(payload.rows)
      .slice(0, longestReport)
      .filter(isRecord)
      .map(({ label, value }) => ({ label: String(label), value })),
    brand: text("companyName"),
  }),
  "operational-notice": ({ text, say }) => ({
    subject: text("title") || say("Kelo Rorovi business notification"),
    paragraphs: [text("detail") || say("A business notification is available in your Kelo Rorovi inbox.")],
  }),
  "management-report": ({ payload, text, say }) => ({
    subject: text("title") || say("Scheduled management report"),
    paragraphs: [
      text("detail"),
      say("Scheduled occurrence: {occurrence}", { occurrence: text("occurrence") }),
      say("Generated: {generatedAt}", { generatedAt: text("generatedAt") }),
      ...listOf(payload.rows).slice(0, longestManagementReport).map(String),
    ],
  }),
  welcome: ({ payload, text, say }) => ({
    subject: say("Welcome to Kelo Rorovi"),
    paragraphs: [
      text("name")
        ? say("Welcome, {name}. Your account is ready.", { name: text("name") })
        : say("Welcome. Your account is ready."),
      say("You can now use Kelo Rorovi to manage your work."),
    ],
    action: optional(say("Open Kelo Rorovi"), payload.appUrl),
  }),
  verifyEmail: ({ payload, say, greeting }) => ({
    subject: say("Verify your email address"),
    paragraphs: [
      greeting("name"),
      say(
        "Confirm this email address to use it for account recovery. If you did not request this, you can ignore this email.",
      ),
    ],
    action: { label: say("Verify email"), link: payload.verifyUrl },
  }),
  passwordReset: ({ payload, say, greeting }) => ({
    subject: say("Reset your Kelo Rorovi password"),
    paragraphs: [
      greeting("name"),
      say(
        "Use the link below to set a new password. The link expires soon and works only once. If you did not request it, you can ignore this email.",
      ),
    ],
    action: { label: say("Reset password"), link: payload.resetUrl },
  }),
  passwordChanged: ({ say, greeting }) => ({
    subject: say("Your Kelo Rorovi password was changed"),
    paragraphs: [
      greeting("name"),
      say("Your password was changed. If this was not you, contact your administrator immediately."),
    ],
  }),
  newDeviceLogin: ({ text, say, greeting }) => {
    const device = text("device");
    const ipAddress = text("ipAddress");
    const from = (device && " from {device}") + (ipAddress && " (IP {ipAddress})");
    return {
      subject: say("New sign-in to Kelo Rorovi"),
      paragraphs: [
        greeting("name"),
        say(`A new sign-in was recorded${from}. If this was not you, secure your account.`, { device, ipAddress }),
      ],
    };
  },
  securityAlert: ({ text, say, greeting }) => ({
    subject: say("Kelo Rorovi security alert"),
    paragraphs: [greeting("name"), say(text("detail") || "A security event requires your attention.")],
  }),
  invoice: ({ payload, text, say, greeting, money }) => ({
    subject: say("Invoice {invoiceNumber} from {companyName}", {
      invoiceNumber: text("invoiceNumber"),
      companyName: text("companyName") || say("your company"),
    }).trim(),
    paragraphs: [greeting("customerName"), say("An invoice has been issued for your account.")],
    rows: [
      { label: say("Invoice"), value: payload.invoiceNumber },
      { label: say("Amount"), value: money("amount"), isTotal: true },
      { label: say("Issued"), value: payload.issueDate },
      { label: say("Due"), value: payload.dueDate },
      { label: say("Status"), value: payload.status },
    ],
    action: optional(say("View invoice"), payload.invoiceUrl),
    brand: text("companyName"),
  }),
  receipt: ({ payload, text, say, greeting, money }) => ({
    subject: say("Receipt {receiptNumber} from {companyName}", {
      receiptNumber: text("receiptNumber"),
      companyName: text("companyName") || say("your company"),
    }).trim(),
    paragraphs: [greeting("customerName"), say("A payment receipt has been recorded.")],
    rows: [
      { label: say("Receipt"), value: payload.receiptNumber },
      { label: say("Amount"), value: money("amount"), isTotal: true },
      { label: say("Date"), value: payload.paymentDate },
    ],
    action: optional(say("View receipt"), payload.receiptUrl),
    brand: text("companyName"),
  }),
  paymentReminder: ({ payload, text, say, greeting, money }) => ({
    subject: say("Payment reminder") + (text("invoiceNumber") && `: ${text("invoiceNumber")}`),
    paragraphs: [greeting("customerName"), say("This is a reminder about an outstanding amount.")],
    rows: [
      { label: say("Invoice"), value: payload.invoiceNumber },
      { label: say("Outstanding"), value: money("amount"), isTotal: true },
      { label: say("Due"), value: payload.dueDate },
    ],
    action: optional(say("View invoice"), payload.invoiceUrl),
    brand: text("companyName"),
  }),
  balanceSummary: ({ payload, text, say, greeting, money }) => ({
    subject: text("companyName")
      ? say("Account balance summary from {companyName}", { companyName: text("companyName") })
      : say("Account balance summary"),
    paragraphs: [greeting("customerName"), say("Here is your account balance summary.")],
    rows: [
      { label: say("Outstanding balance"), value: money("amount"), isTotal: true },
      { label: say("As of"), value: payload.asOf },
    ],
    action: optional(say("View statement"), payload.statementUrl),
    brand: text("companyName"),
  }),
  customerStatement: ({ payload, text, say, greeting, money }) => ({
    subject: text("companyName")
      ? say("Account statement from {companyName}", { companyName: text("companyName") })
      : say("Account statement"),
    paragraphs: [greeting("customerName"), say("Your account statement is available.")],
    rows: [
      { label: say("Period"), value: `${text("fromDate")} – ${text("toDate")}` },
      { label: say("Opening balance"), value: money("opening") },
      { label: say("Closing balance"), value: money("closing"), isTotal: true },
    ],
    statementRows: payload.rows,
    action: optional(say("View statement"), payload.statementUrl),
    brand: text("companyName"),
  }),
  productUpdate: ({ payload, text, say }) => ({
    subject: say("Kelo Rorovi {version} is available", { version: text("version") || say("update") }),
    paragraphs: [
      say("Kelo Rorovi {version} is available.", { version: text("version") }),
      text("summary") || say("See the release notes for details."),
    ],
    action: optional(say("View release notes"), payload.releaseUrl),
  }),
  maintenanceNotice: ({ text, say }) => ({
    subject: say("Kelo Rorovi maintenance notice"),
    paragraphs: [
      text("title") || say("Scheduled maintenance"),
      text("detail") || say("Service maintenance is scheduled."),
      text("when") && say("When: {when}", { when: text("when") }),
    ],
  }),
  customerEmailConfirmation: ({ payload, text, say, greeting }) => ({
    subject: say("Confirm email notifications from {companyName}", {
      companyName: text("companyName") || say("your company"),
    }),
    paragraphs: [
      greeting("customerName"),
      say(
        "Confirm this email address to receive the financial notifications selected for your account. If you did not expect this request, ignore it.",
      ),
    ],
    action: { label: say("Confirm email preferences"), link: payload.confirmUrl },
    brand: text("companyName"),
  }),
  companyIdentityConfirmation: ({ payload, text, say, greeting }) => ({
    subject: say("Confirm your company sending address"),
    paragraphs: [
      greeting("name"),
      say(
        "A Kelo Rorovi administrator requested to connect {address} as a company sender. Confirm only if your organization owns this mailbox.",
        { address: text("address") || say("this address") },
      ),
    ],
    action: { label: say("Confirm sending address"), link: payload.confirmUrl },
  }),
  testEmail: ({ say }) => ({
    subject: say("Kelo Rorovi test email"),
    paragraphs: [
      say("Your Kelo Rorovi email configuration sent this test message."),
      say(
        "A successful test means the configured provider accepted the message. Inbox delivery still depends on the recipient and domain setup.",
      ),
    ],
  }),
} satisfies Record<string, (draft: Draft) => EmailContent>;

function optional(label: string, link: unknown) {
  return link ? { label, link } : undefined;
}

function listOf(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}
