// What e-mails say: whole in every language, harmless whatever a name or a link holds.
import { expect, test } from "vitest";
import { SUPPORTED_LANGUAGES } from "../../../../src/i18n/languages.js";
import { render, templateKeys } from "./emailTemplate.service.js";

const link = "https://books.example/page?a=1&b=2";
/** Values without a letter, so that every letter left in English is one of ours. */
const payload = {
  ...{ appUrl: link, verifyUrl: link, resetUrl: link, confirmUrl: link, preferencesUrl: link },
  ...{ invoiceUrl: link, receiptUrl: link, statementUrl: link, releaseUrl: link },
  ...{ name: "1", customerName: "2", companyName: "3", report: "4", occurrence: "5", generatedAt: "6", version: "7" },
  ...{ invoiceNumber: "8", receiptNumber: "9", amount: 0, opening: 10, closing: 11, currencyCode: "$", address: "12" },
  ...{ issueDate: "13", dueDate: "14", status: "15", paymentDate: "16", asOf: "17", fromDate: "18", toDate: "19" },
  ...{ device: "20", ipAddress: "21", when: "22" },
};

test.each(SUPPORTED_LANGUAGES.slice(1))("every e-mail is whole in $label", ({ id, dir }) => {
  const inEnglish = (template: string) => sentencesOf(render(template, payload));
  const left = templateKeys.flatMap((template) => {
    const { html, ...email } = render(template, { ...payload, language: id });
    expect(html).toContain(`<html lang="${id}" dir="${dir}">`);
    const sentences = sentencesOf(email);
    return inEnglish(template).filter((sentence) => sentences.includes(sentence) && /[a-z]/i.test(sentence));
  });
  expect(left).toEqual([]);
});

test("a name cannot become part of the page, nor a subject a header", () => {
  const { html, text, subject } = render("invoice", {
    customerName: `<script>"&'`,
    companyName: "A\r\nBcc: all@people.example",
    invoiceNumber: "x".repeat(300),
  });
  expect(html).toContain("Hello &lt;script&gt;&quot;&amp;&#39;,");
  expect(html).not.toContain("<script>");
  expect(text).toContain(`Hello <script>"&',`);
  expect(subject).toHaveLength(240);
  expect(render("invoice", { companyName: "A\r\nBcc: all" }).subject).toBe("Invoice  from A  Bcc: all");
});

test("a statement shows a hundred movements, and an amount of nothing only where words stand around it", () => {
  const rows = Array.from({ length: 150 }, (_, index) => ({ date: `day ${index}`, amount: 0, balance: 5 }));
  const { html, text } = render("customer-statement", { rows, opening: 0, currencyCode: "USD" });
  expect([html, text].map((body) => body.match(/day \d+/g)?.length)).toEqual([100, 100]);
  expect(text).toContain("Opening balance: 0 USD");
  expect(text).toContain("day 7 | 0 | 5");
});

test.each([
  { address: "http://books.example/", production: "", refusal: "Email action URLs must use HTTPS" },
  { address: "http://localhost:5001/", production: "", refusal: null },
  { address: "http://localhost:5001/", production: "production", refusal: "Email action URLs must use HTTPS" },
  {
    address: "https://me:secret@books.example/",
    production: "",
    refusal: "Email action URL may not contain credentials",
  },
  { address: "javascript:alert(1)", production: "", refusal: "Email action URLs must use HTTPS" },
  { address: "/reset-password", production: "", refusal: "Invalid email action URL" },
])("a button to $address, in production: '$production', is refused with $refusal", (given) => {
  const { NODE_ENV } = process.env;
  process.env.NODE_ENV = given.production;
  try {
    const write = () => render("passwordReset", { resetUrl: given.address });
    if (given.refusal) expect(write).toThrow(given.refusal);
    else expect(write().html).toContain(`href="${given.address}"`);
  } finally {
    process.env.NODE_ENV = NODE_ENV;
  }
});

function sentencesOf({ subject, text }: { subject: string; text: string }): string[] {
  // The address itself is the same in every language.
  return [subject, ...text.split("\n\n")].map((sentence) => sentence.replace(/: https.*/, ""));
}
