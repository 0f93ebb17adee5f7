// The page that an e-mail shows: our look, in the little of HTML that every mail program understands.
import type { EmailParts, StatementRow } from "./emailTemplate.service.js";

/**
 * The names are quoted singly because the list is placed inside a style attribute with double
 * quotes.
 */
const fonts =
  "Inter,Vazirmatn,'Noto Sans Devanagari','Noto Sans SC','PingFang SC','Microsoft YaHei',system-ui,sans-serif";

/** The colours of the look by name, as light and dark screens show them. */
const colours = {
  frame: ["#f0f2f2", "#15181a"],
  page: ["#ffffff", "#1c2022"],
  line: ["#e6e9ea", "#2a3033"],
  rule: ["#d6dbdd", "#383f43"],
  ink: ["#1a2125", "#e8eced"],
  quiet: ["#616c74", "#96a1a7"],
  link: ["#234a9f", "#9db7f5"],
  button: ["#234a9f", "#4468c8"],
} as const;

/**
 * Replaces in one pass, so the ampersand of an entity just inserted is not escaped again: "<b>"
 * becomes "&lt;b&gt;". Null and undefined become empty text. Quotes are covered too, as the result
 * also goes into attributes.
 */
export function escapeHtml(value: unknown): string {
  const entities: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;", "'": "&#39;" };
  return String(value ?? "").replace(/[&<>"']/g, (character) => entities[character] ?? character);
}

/**
 * Light colours are written on the elements themselves, and the classes exist for darkRules to
 * override them. Text from the parts must pass through escapeHtml here or in the helpers, since
 * the page is joined as a plain string.
 */
export function emailPage(parts: EmailParts): string {
  const { language, brand, subject, paragraphs, rows, statementRows, action } = parts;
  const text = `margin:0 0 14px;font-size:14px;line-height:22px`;
  return `<!doctype html>
<html lang="${language.id}" dir="${language.dir}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1">
<meta name="color-scheme" content="light dark">
<meta name="supported-color-schemes" content="light dark">
<title>${escapeHtml(subject)}</title>
<style>${darkRules()}</style>
</head>
<body class="frame" style="margin:0;padding:0;${fill("frame")}">
<table role="presentation" class="frame" width="100%" cellpadding="0" cellspacing="0" style="${fill("frame")}">
<tr><td align="center" style="padding:28px 12px">
<table role="presentation" class="page rule" width="600" cellpadding="0" cellspacing="0" style="width:100%;max-width:600px;text-align:start;font-family:${fonts};${fill("page")};border:1px solid ${colours.rule[0]}">
<tr><td class="ink line" style="padding:14px 28px;${ink("ink")};font-size:15px;line-height:20px;font-weight:600;border-bottom:1px solid ${colours.line[0]}">${escapeHtml(brand)}</td></tr>
<tr><td class="ink" style="padding:28px 28px 14px;${ink("ink")}">
<h1 style="margin:0 0 14px;font-size:18px;line-height:24px;font-weight:600">${escapeHtml(subject)}</h1>
${paragraphs.map((paragraph) => `<p style="${text}">${escapeHtml(paragraph)}</p>`).join("\n")}
${rows ? ledger(rows.map(({ label, value, isTotal }) => ledgerRow(label, value, isTotal ? total : ""))) : ""}
${statementRows.length > 0 ? ledger(statementRows.map((row) => statementRow(row, parts))) : ""}
${action ? button(action) : ""}
</td></tr>
<tr><td class="quiet line" style="padding:14px 28px;${ink("quiet")};font-size:12px;line-height:16px;border-top:1px solid ${colours.line[0]}">${footer(parts)}</td></tr>
</table>
</td></tr>
</table>
</body>
</html>`;
}

/** Words at the start, figures at the right, and between them the money rule, as in every table of the program. */
function ledger(rows: string[]): string {
  // The rows are finished HTML and are joined as they are, so the escaping must have happened in
  // ledgerRow.
  const style = `width:100%;margin:6px 0 20px;border-collapse:collapse;font-size:13px;line-height:20px;border-top:1px solid ${colours.line[0]}`;
  return `<table class="line" cellpadding="0" cellspacing="0" style="${style}">\n${rows.join("\n")}\n</table>`;
}

/** The last figure of an account is underlined twice. */
const total = "font-weight:600;border-bottom:3px double currentColor";

/**
 * The last argument is CSS for the figure, not text to show. It sits on the inner span, so the
 * double line under a total is as wide as the figure and not as the cell. There dir="auto" lets
 * the figure follow its own direction while the column stays at the right.
 */
function ledgerRow(label: unknown, value: unknown, figure: string): string {
  const cell = `padding:7px 10px;border-bottom:1px solid ${colours.line[0]}`;
  const rule = `width:36%;border-inline-end:1px solid ${colours.rule[0]}`;
  return `<tr><th class="quiet line rule-end" scope="row" style="${cell};${rule};${ink("quiet")};font-weight:400;text-align:start">${escapeHtml(label)}</th><td class="ink line" style="${cell};${ink("ink")};text-align:right"><span dir="auto" style="${figure}">${escapeHtml(value)}</span></td></tr>`;
}

function statementRow({ date, description, amount, balance }: StatementRow, { transactionLabel }: EmailParts): string {
  // The label is the first that is not empty: date, description, then the general word. Amount and
  // balance share one cell, and the word spacing sets them apart: "120.00" and "880.00" become
  // "120.00 880.00" with a wide gap.
  return ledgerRow(date || description || transactionLabel, `${amount || ""} ${balance || ""}`, "word-spacing:14px");
}

function button({ label, link }: { label: string; link: string }): string {
  // Escaped once for two uses: as the target of the button and as the visible link below it, which
  // can be copied where the button does not work. That line is set left to right even in a
  // right-to-left letter, and may break anywhere.
  const href = escapeHtml(link);
  return `<p style="margin:20px 0 14px"><a class="button" href="${href}" style="display:inline-block;padding:9px 16px;border-radius:6px;background-color:${colours.button[0]};color:#ffffff;font-size:14px;line-height:20px;font-weight:500;text-decoration:none">${escapeHtml(label)}</a></p>
<p class="quiet" dir="ltr" style="margin:0 0 14px;${ink("quiet")};font-size:12px;line-height:16px;word-break:break-all;text-align:inherit">${href}</p>`;
}

function footer({ signature, preferences }: EmailParts): string {
  // Without preferences the signature stands alone.
  if (!preferences) return escapeHtml(signature);
  const link = `<a class="link" href="${escapeHtml(preferences.link)}" style="${ink("link")}">${escapeHtml(preferences.label)}</a>`;
  // Languages end their sentences with different signs.
  return `${escapeHtml(signature)} ${link}${escapeHtml(signature.at(-1))}`;
}

function fill(name: keyof typeof colours): string {
  // The first of each pair is the light colour. The second is used only in darkRules.
  return `background-color:${colours[name][0]}`;
}

function ink(name: keyof typeof colours): string {
  return `color:${colours[name][0]}`;
}

/** Only these can be rules: styles on the elements themselves know no dark screen. */
function darkRules(): string {
  // Without !important the inline light colours would win over these rules.
  const dark = (name: keyof typeof colours) => `${colours[name][1]}!important`;
  // The class names must match those on the elements above; an element without its class keeps its
  // light colour on a dark screen. The line class colours both top and bottom, which shows only
  // where the element has such a border.
  return `@media (prefers-color-scheme:dark){${[
    ...(["frame", "page"] as const).map((name) => `.${name}{background-color:${dark(name)}}`),
    ...(["ink", "quiet", "link"] as const).map((name) => `.${name}{color:${dark(name)}}`),
    `.line{border-top-color:${dark("line")};border-bottom-color:${dark("line")}}`,
    `.rule{border-color:${dark("rule")}}`,
    `.rule-end{border-inline-end-color:${dark("rule")}}`,
    `.button{background-color:${dark("button")}}`,
  ].join("")}}`;
}
