// The policies that a company sets for itself, section by section: accounting, sales, tax, e-mail and the others.
import { recordOf } from "../../../../lib/isRecord.js";
import { type AnyClient, database } from "../../database.js";
import { badRequest, createHttpError, internal, notFound } from "../../errors.js";
import { inTransaction } from "../../inTransaction.js";
import { decryptOrgSecret, encryptOrgSecret } from "../identity/orgSecretCiphertext.js";
import { dateKeyInTimezone } from "../ledger/accountingDate.service.js";
import { lockCompany } from "../ledger/companyLock.js";
import { resolveCompanyLegalEntityId } from "./company.service.js";
import { type PolicySection, schema } from "./companyPolicySchema.js";
import {
  ciphertextKey,
  normalizeStoredDocument,
  normalizeValue,
  type PolicyValue,
  publicSection,
  type StoredSection,
} from "./companyPolicyValues.js";

export type PolicyOptions = { legalEntityId?: unknown; client?: AnyClient };
type SectionPatch = Record<string, unknown>;

/** Room for every text field at its full length would be more than a database row should carry. */
export const MAX_SETTINGS_JSON_CHARS = 250_000;
const geminiModel = "gemini-2.5-flash";

/** Whoever runs the server sets the times of backups. These fields only show what a company once wished for. */
const operatorManaged = [
  ...["automatedBackup", "backupSchedule", "backupTime", "backupDestination"],
  ...["dailyRetentionDays", "weeklyRetentionWeeks", "monthlyRetentionMonths", "restoreTestDays"],
];

export async function getAll(options: PolicyOptions = {}) {
  const { sections, ...company } = await readPolicies(options);
  const all = Object.entries(schema.sections).map(([id, definition]) => [
    id,
    publicSection(id, definition, sections[id] ?? {}),
  ]);
  return { ...company, sections: Object.fromEntries(all) as Record<string, ReturnType<typeof publicSection>> };
}

export async function getSection(sectionId: string, options: PolicyOptions = {}) {
  const definition = definitionOf(sectionId);
  const { sections, ...company } = await readPolicies(options);
  return { ...company, section: publicSection(sectionId, definition, sections[sectionId] ?? {}) };
}

export async function updateSection(sectionId: string, patch: unknown, options: PolicyOptions = {}) {
  const definition = definitionOf(sectionId);
  const changes = recordOf(patch);
  if (sectionId === "data" && operatorManaged.some((key) => Object.hasOwn(changes, key))) {
    throw createHttpError(
      "Backup execution is operator-managed; these historical preferences cannot schedule or configure it",
      { status: 422, code: "BACKUP_OPERATOR_MANAGED" },
    );
  }
  const unknown = Object.keys(changes).find((key) => !definition.fields.some((field) => field.key === key));
  if (unknown !== undefined) throw badRequest(`Unknown ${definition.title} setting: ${unknown}`);

  const id = await resolveCompanyLegalEntityId(options);
  return inTransaction(options.client ?? database, async (client) => {
    // All sections lie in one document: of two saved at once, the second must be laid over the first.
    await lockCompany(client, id);
    const { version, sections, ...company } = await readPolicies({ legalEntityId: id, client });
    const { section, changedFields } = applyPatch(definition, sections[sectionId] ?? {}, changes);
    if (sectionId === "ai") checkAiConnection(section, sections.ai ?? {}, changes, changedFields);

    const policySettings = { version, sections: { ...sections, [sectionId]: section } };
    if (JSON.stringify(policySettings).length > MAX_SETTINGS_JSON_CHARS) {
      throw badRequest("Company settings payload is too large");
    }
    const { updatedAt } = await client.legalEntity.update({
      where: { id },
      data: { policySettings },
      select: { updatedAt: true },
    });
    return { version, ...company, updatedAt, changedFields, section: publicSection(sectionId, definition, section) };
  });
}

/** Back to the defaults, which also forgets the section's secrets. */
export async function resetSection(sectionId: string, options: PolicyOptions = {}) {
  const fields = definitionOf(sectionId).fields.filter(
    ({ key }) => sectionId !== "data" || !operatorManaged.includes(key),
  );
  const defaults = fields.map((field) => [field.key, field.type === "secret" ? null : field.default]);
  return updateSection(sectionId, Object.fromEntries(defaults), options);
}

/** For the service that uses the secret; null when none is stored. */
export async function getDecryptedSecret(sectionId: string, fieldKey: string, options: PolicyOptions = {}) {
  const field = definitionOf(sectionId).fields.find(({ key, type }) => key === fieldKey && type === "secret");
  if (!field) throw internal("Unknown secret setting");
  const { sections } = await readPolicies(options);
  return openSecret(sections[sectionId]?.[ciphertextKey(field)]);
}

/** How the assistant reaches its model. It carries the key, so it is for the server alone. */
export async function getAiRuntimeConfig(options: PolicyOptions = {}) {
  const { sections, updatedAt } = await readPolicies(options);
  const { provider, model, apiUrl, apiKeyCiphertext, enabled, emergencyDisabled } = sections.ai ?? {};
  const connection = {
    custom: { model: String(model), apiUrl: String(apiUrl) },
    openai: { model: String(model) || "gpt-5-mini", apiUrl: openAiAddress() },
  }[String(provider)] ?? { model: geminiModel, apiUrl: "" };
  const takesKey = ["google", "custom", "openai"].includes(String(provider));
  return {
    provider: String(provider),
    ...connection,
    apiKey: (takesKey && openSecret(apiKeyCiphertext)) || "",
    enabled: enabled === true,
    emergencyDisabled: emergencyDisabled === true,
    updatedAt,
  };
}

/** The company's day of an instant, "YYYY-MM-DD"; today when none is given. */
export async function getCompanyDateKey({ at = new Date(), ...options }: PolicyOptions & { at?: Date } = {}) {
  const { section } = await getSection("regional", options);
  return dateKeyInTimezone(at, String(section.values.timezone));
}

async function readPolicies({ client = database, ...options }: PolicyOptions) {
  const id = await resolveCompanyLegalEntityId({ ...options, client });
  // The first, not the unique one: that answer may be some seconds old where several servers work.
  const company = await client.legalEntity.findFirst({
    where: { id },
    select: { name: true, updatedAt: true, policySettings: true },
  });
  if (!company) throw notFound("Legal entity not found");
  const { name: legalEntityName, updatedAt, policySettings } = company;
  const { version, sections } = normalizeStoredDocument(policySettings);
  return { version, legalEntityId: id, legalEntityName, updatedAt, sections };
}

function definitionOf(sectionId: string): PolicySection {
  const definition = Object.hasOwn(schema.sections, sectionId) ? schema.sections[sectionId] : undefined;
  if (definition) return definition;
  throw notFound(`Unknown company settings section: ${sectionId}`, { code: "SETTINGS_SECTION_NOT_FOUND" });
}

/** The first value that cannot stand refuses them all. */
function applyPatch({ fields }: PolicySection, stored: StoredSection, patch: SectionPatch) {
  const section = { ...stored };
  const changedFields: string[] = [];
  for (const field of fields.filter(({ key }) => Object.hasOwn(patch, key))) {
    const value = patch[field.key];
    if (field.type === "secret") {
      if (
        changeSecret(
          section,
          ciphertextKey(field),
          value === null ? null : normalizeValue(field, value, { strict: true }),
        )
      ) {
        changedFields.push(field.key);
      }
      continue;
    }
    const next = normalizeValue(field, value, { strict: true });
    if (next !== section[field.key]) changedFields.push(field.key);
    section[field.key] = next;
  }
  return { section, changedFields };
}

/** Null removes the secret. An empty text keeps it: the form never shows it, and sends the field back empty. */
function changeSecret(section: StoredSection, key: string, secret: PolicyValue | null): boolean {
  if (secret === "") return false;
  const isChange = secret !== null || key in section;
  if (secret === null) delete section[key];
  else section[key] = encryptOrgSecret(secret);
  return isChange;
}

function checkAiConnection(
  section: StoredSection,
  before: StoredSection,
  patch: SectionPatch,
  changedFields: string[],
) {
  // A key belongs to the provider that issued it, and must never be sent to another.
  const bringsKey = String(patch.apiKey ?? "").trim() !== "";
  const isKept = section.provider === before.provider || bringsKey;
  if (!isKept && changeSecret(section, "apiKeyCiphertext", null)) changedFields.push("apiKey");

  const address = String(section.apiUrl);
  if (!address) return;
  const { protocol, username, password } = new URL(address);
  if (protocol !== "https:" || username || password || address.includes("#")) {
    throw badRequest("Custom API URL must be an HTTPS URL without embedded credentials or a fragment");
  }
}

function openSecret(ciphertext: PolicyValue | undefined): string | null {
  return ciphertext ? decryptOrgSecret(ciphertext) : null;
}

function openAiAddress(): string {
  return process.env.KELO_OPENAI_CHAT_URL?.trim() || "https://api.openai.com/v1/chat/completions";
}
