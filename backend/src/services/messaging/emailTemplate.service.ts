// Turns a template and its values into an e-mail: subject, plain text and page, in the reader's language.
import { isRecord } from "../../../../lib/isRecord.js";
import { formatTemplate } from "../../../../src/i18n/formatTemplate.js";
import { type Language, languageOf } from "../../../../src/i18n/languages.js";
import { badRequest } from "../../errors.js";
import { isProduction } from "../../runtimeKind.js";
import { emailPage } from "./emailPage.js";
import { type EmailContent, type EmailPayload, emailTemplates } from "./emailTemplates.js";
import ar from "./emailTexts/ar.json" with { type: "json" };
import es from "./emailTexts/es.json" with { type: "json" };
import faAF from "./emailTexts/fa-AF.json" with { type: "json" };
import hi from "./emailTexts/hi.json" with { type: "json" };
import psAF from "./emailTexts/ps-AF.json" with { type: "json" };
import ru from "./emailTexts/ru.json" with { type: "json" };
import zhCN from "./emailTexts/zh-CN.json" with { type: "json" };

export type RenderedEmail = { subject: string; html: string; text: string; listUnsubscribeUrl: string | null };

export type TemplateKey = keyof typeof emailTemplates;

const MAX_STATEMENT_ROWS = 100;
const longestSubject = 240;
const longestBrand = 160;

const translations: Partial<Record<Language["id"], Readonly<Record<string, string>>>> = {
  ar,
  es,
  "fa-AF": faAF,
  hi,
  "ps-AF": psAF,
  ru,
  "zh-CN": zhCN,
};

const aliases: Readonly<Record<string, TemplateKey>> = {
  "balance-summary": "balanceSummary",
  "customer-statement": "customerStatement",
  "payment-reminder": "paymentReminder",
  "product-update": "productUpdate",
  "maintenance-notice": "maintenanceNotice",
  "verify-email": "verifyEmail",
  "password-reset": "passwordReset",
  "password-changed": "passwordChanged",
};

export const templateKeys = Object.keys(emailTemplates);

/** The template that a name or its other spelling means; null when there is none. */
export function templateKeyOf(template: string): TemplateKey | null {
  const key = Object.hasOwn(aliases, template) ? aliases[template] : template;
  return isTemplateKey(key) ? key : null;
}

/** The payload names the reader's language as `language`; without one the e-mail is in English. */
export function render(template: string, payload: EmailPayload = {}, { brand = "" } = {}): RenderedEmail {
  const key = templateKeyOf(template);
  if (!key) throw badRequest(`Unknown email template: ${template}`);
  const language = languageOf(payload.language);
  const say = wordingOf(language);
  const text = (field: string) => textOf(payload[field]);
  const content: EmailContent = emailTemplates[key]({
    payload,
    text,
    say,
    greeting: (name) => (text(name) ? say("Hello {name},", { name: text(name) }) : say("Hello,")),
    money: (amount) => `${text(amount)} ${text("currencyCode")}`.trim(),
  });

  const sender = (brand || content.brand || "Kelo Rorovi").slice(0, longestBrand);
  const link = content.action && safeLink(content.action.link);
  const preferencesUrl = safeLink(payload.preferencesUrl);
  const parts = {
    language,
    brand: sender,
    subject: content.subject.slice(0, longestSubject).replace(/[\r\n]/g, " "),
    paragraphs: content.paragraphs.filter(Boolean),
    rows: content.rows?.filter(({ value }) => textOf(value) !== ""),
    statementRows: statementRowsOf(content.statementRows),
    action: content.action && link ? { label: content.action.label, link } : null,
    preferences: preferencesUrl ? { label: say("Manage email preferences"), link: preferencesUrl } : null,
    signature: say("Sent by {brand}.", { brand: sender }),
    transactionLabel: say("Transaction"),
  };
  return { subject: parts.subject, html: emailPage(parts), text: plainText(parts), listUnsubscribeUrl: preferencesUrl };
}

/** Null without a link. An unsafe one fails the e-mail: people have learned to trust what we send them. */
export function safeLink(value: unknown): string | null {
  const address = textOf(value);
  if (!address) return null;
  if (!URL.canParse(address)) throw badRequest("Invalid email action URL");
  const url = new URL(address);
  const isLocal = url.protocol === "http:" && ["localhost", "127.0.0.1"].includes(url.hostname);
  if (url.protocol !== "https:" && !(isLocal && !isProduction())) throw badRequest("Email action URLs must use HTTPS");
  if (url.username || url.password) throw badRequest("Email action URL may not contain credentials");
  return url.href;
}

export type EmailParts = {
  language: Language;
  brand: string;
  subject: string;
  paragraphs: string[];
  rows?: EmailContent["rows"];
  statementRows: StatementRow[];
  action: { label: string; link: string } | null;
  preferences: { label: string; link: string } | null;
  signature: string;
  transactionLabel: string;
};
export type StatementRow = { date?: unknown; description?: unknown; amount?: unknown; balance?: unknown };

function plainText(parts: EmailParts): string {
  const { paragraphs, rows = [], statementRows, action, preferences, signature } = parts;
  return [
    ...paragraphs,
    ...rows.map(({ label, value }) => `${label}: ${value}`),
    ...statementRows.map(({ date, description, amount, balance }) =>
      [date, description, amount, balance]
        .map(textOf)
        .filter((part) => part !== "")
        .join(" | "),
    ),
    ...[action, preferences].flatMap((link) => (link ? `${link.label}: ${link.link}` : [])),
    signature,
  ].join("\n\n");
}

function wordingOf({ id, dir }: Language) {
  const texts = translations[id] ?? {};
  return (sentence: string, values: Record<string, string> = {}) => {
    const wording = Object.hasOwn(texts, sentence) ? (texts[sentence] ?? sentence) : sentence;
    // A Latin name or number would pull the words around it to its own side.
    const isolated = Object.entries(values).map(([name, value]) => [name, value && `\u2068${value}\u2069`]);
    return formatTemplate(wording, dir === "rtl" ? Object.fromEntries(isolated) : values);
  };
}

function statementRowsOf(rows: unknown): StatementRow[] {
  return Array.isArray(rows) ? rows.filter(isRecord).slice(0, MAX_STATEMENT_ROWS) : [];
}

function isTemplateKey(key: unknown): key is TemplateKey {
  return typeof key === "string" && Object.hasOwn(emailTemplates, key);
}

function textOf(value: unknown): string {
  return value === undefined || value === null ? "" : String(value);
}
