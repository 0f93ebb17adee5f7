// Policies as the settings pages save them, day after day: partial, wrong, and sometimes hostile.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { requestsIn } from "../../testing/requests.js";
import { schema } from "./companyPolicySchema.js";
import * as policies from "./companyPolicySettings.service.js";
import { normalizeStoredDocument, normalizeValue } from "./companyPolicyValues.js";

const withPolicies = (
  work: (
    save: (section: string, values: unknown) => Promise<{ status: number; body: Record<string, never> }>,
    options: { legalEntityId: number },
  ) => Promise<void>,
) =>
  inNewCompany({}, async (company) => {
    const { ask } = await requestsIn(company, { privileges: ["settings.manage"] });
    const { legalEntityId } = company;
    await work((section, values) => ask("patch", `/settings/company-policies/${section}`, { legalEntityId, values }), {
      legalEntityId,
    });
  });

test("every default may stand in its own field, so that every section can be reset", () => {
  const sections = Object.entries(schema.sections);
  const fields = sections.flatMap(([, section]) => section.fields);
  expect([sections.length, fields.length]).toEqual([16, 176]);
  for (const field of fields)
    expect(normalizeValue(field, field.default, { strict: true }), field.key).toBe(field.default);
});

test.each([
  ["accounting", { journalApprovalAmount: 1e15 }, 1e12],
  ["accounting", { futurePostingDays: "12" }, 12],
  ["banking", { autoMatchConfidence: 500 }, 95],
  ["notifications", { digest: "monthly" }, "daily"],
  ["notifications", { enabled: "false" }, true],
  ["regional", { timezone: "Mars/Olympus" }, "Asia/Kabul"],
  ["regional", { timezone: "+04:30" }, "Asia/Kabul"],
  ["sales", { defaultInvoiceNote: ["a"] }, ""],
  ["sales", { defaultInvoiceNote: "x".repeat(1001) }, "x".repeat(1000)],
  ["email", { senderAddress: "nobody" }, ""],
])("in %s a stored %j is repaired", (section, stored, value) => {
  const [key = ""] = Object.keys(stored);
  const document = normalizeStoredDocument({ sections: { [section]: { ...stored, unknown: 1 }, other: {} } });
  expect(document.sections[section]?.[key]).toBe(value);
  expect(Object.keys(document.sections)).toEqual(Object.keys(schema.sections));
  expect(document.sections[section]).not.toHaveProperty("unknown");
});

test.each([
  ["regional", { timezone: " " }, 400, "Company timezone is required"],
  ["regional", { timezone: "+04:30" }, 400, "Company timezone must be a valid IANA timezone"],
  ["regional", { colour: 1, timezone: "UTC" }, 400, "Unknown Regional & localization setting: colour"],
  ["ai", { apiKeyCiphertext: "v1.a.b.c" }, 400, "Unknown AI governance setting: apiKeyCiphertext"],
  ["accounting", { requireApprovalToReopen: "true" }, 400, "Require approval to reopen a period must be true or false"],
  ["accounting", { futurePostingDays: 367 }, 400, "Maximum future posting days must be at most 366"],
  ["accounting", { futurePostingDays: [5] }, 400, "Maximum future posting days must be a number"],
  ["accounting", { basis: "barter" }, 400, "Accounting basis has an invalid selection"],
  ["sales", { defaultTerms: { html: "<b>" } }, 400, "Default sales terms must be a text"],
  ["email", { host: "x".repeat(256) }, 400, "SMTP host must be at most 255 characters"],
  ["email", { replyTo: "a@b" }, 400, "Reply-to email must be a valid email address"],
  ["integrations", { webhookUrl: "file:///etc/passwd" }, 400, "Primary webhook URL must be a valid HTTP or HTTPS URL"],
  ["ai", { apiUrl: "http://models.example/v1" }, 400, /^Custom API URL must be an HTTPS URL/],
  ["ai", { apiUrl: "https://key:secret@models.example/v1" }, 400, /^Custom API URL must be an HTTPS URL/],
  ["data", { rpoMinutes: 60, backupTime: "03:00" }, 422, /^Backup execution is operator-managed/],
  ["toString", {}, 404, "Unknown company settings section: toString"],
])("%s does not take %j", (section, values, status, message) =>
  withPolicies(async (save, { legalEntityId }) => {
    const refused = await save(section, values);
    expect([refused.status, refused.body.message]).toEqual([
      status,
      typeof message === "string" ? message : expect.stringMatching(message),
    ]);
    const stored = await database.legalEntity.findFirst({ where: { id: legalEntityId } });
    expect(stored?.policySettings).toBeNull();
  }),
);

test("sections that are saved at the same moment all keep their change", () =>
  withPolicies(async (save, options) => {
    const saved = await Promise.all([
      save("regional", { timezone: "Asia/Tokyo", weekStartsOn: "saturday" }),
      save("sales", { defaultPaymentTermDays: "45", quoteExpiryDays: null }),
      save("purchases", { approvalAmount: 5000.5 }),
    ]);
    expect(saved.map(({ body }) => body.changedFields)).toEqual([
      ["timezone"],
      ["defaultPaymentTermDays"],
      ["approvalAmount"],
    ]);
    const { sections } = await policies.getAll(options);
    expect(sections.sales?.values).toMatchObject({ defaultPaymentTermDays: 45, quoteExpiryDays: 30 });
    expect(sections.purchases?.values.approvalAmount).toBe(5000.5);
    expect(await policies.getCompanyDateKey({ ...options, at: new Date("2026-01-31T18:00:00Z") })).toBe("2026-02-01");
  }));

test("a secret is kept sealed, shown to nobody, and forgotten with its provider", () =>
  withPolicies(async (save, options) => {
    const key = { apiKey: " sk-first " };
    expect((await save("ai", { provider: "openai", ...key })).body).toMatchObject({
      changedFields: ["provider", "apiKey"],
      section: { values: { apiKey: "" }, secrets: { apiKey: true } },
    });
    expect(await policies.getAiRuntimeConfig(options)).toMatchObject({ apiKey: "sk-first", model: "gpt-5-mini" });
    const stored = await database.legalEntity.findFirst({ where: { id: options.legalEntityId } });
    expect(JSON.stringify(stored)).not.toContain("sk-first");

    // The form sends the field back empty.
    expect((await save("ai", { apiKey: "", monthlyBudget: 5 })).body.changedFields).toEqual(["monthlyBudget"]);
    expect((await save("ai", key)).body.changedFields).toEqual(["apiKey"]);
    expect((await save("ai", { provider: "custom", apiKey: " " })).body.changedFields).toEqual(["provider", "apiKey"]);
    expect(await policies.getAiRuntimeConfig(options)).toMatchObject({ provider: "custom", apiKey: "", model: "" });

    await save("whatsapp", { accessToken: "token", enabled: true });
    expect(await policies.getDecryptedSecret("whatsapp", "accessToken", options)).toBe("token");
    await policies.resetSection("whatsapp", options);
    expect(await policies.getDecryptedSecret("whatsapp", "accessToken", options)).toBeNull();
    for (const section of Object.keys(schema.sections)) await policies.resetSection(section, options);
  }));
