// What an administrator sees and changes of the accounts behind automatic postings.
import { database } from "../../database.js";
import { badRequest } from "../../errors.js";
import { isGiven, recordIdOrNull } from "../../requestInput.js";
import { ensureFullSetup, getDefaultLegalEntityId } from "../frame/setup.service.js";
import { resolveLegalEntityId } from "./book.service.js";
import { chosenAccountIds } from "./glDefaults.service.js";
import { GL_ROLES, type GlRole } from "./glRoles.js";

export async function getGlDefaults({ legalEntityId }: { legalEntityId?: number | null } = {}) {
  await ensureFullSetup();
  const companyId = legalEntityId ?? (await getDefaultLegalEntityId());
  const [company, accounts] = await Promise.all([
    database.legalEntity.findFirst({ where: { id: companyId }, select: { glDefaults: true } }),
    database.account.findMany({ where: { legalEntityId: companyId, isActive: true }, orderBy: { code: "asc" } }),
  ]);
  const chosen = chosenAccountIds(company?.glDefaults);
  const summaries = new Map(accounts.map(({ id, code, name, type }) => [id, { id, code, name, type }]));
  const defaults = Object.fromEntries(GL_ROLES.map((role) => [role, summaries.get(chosen[role] ?? 0) ?? null]));
  return { legalEntityId: companyId, defaults, accounts };
}

/** Roles that the request leaves out keep their account; null or empty text takes it away. */
export async function updateGlDefaults(requested: Record<string, unknown>) {
  await ensureFullSetup();
  const companyId = await resolveLegalEntityId(requested.legalEntityId);
  const named = GL_ROLES.filter((role) => isGiven(requested[role])).map((role) => {
    const id = recordIdOrNull(requested[role]);
    if (!id) throw badRequest(`Invalid account id for ${role}`);
    return { role, id };
  });
  const usable = await database.account.findMany({
    where: { legalEntityId: companyId, id: { in: named.map(({ id }) => id) }, isPosting: true, isActive: true },
    select: { id: true },
  });
  for (const { role, id } of named) {
    if (!usable.some((account) => account.id === id)) throw badRequest(`Account ${id} is not valid for ${role}`);
  }

  await database.$transaction(async (transaction) => {
    // Two administrators may change different roles at the same moment.
    const [company] = await transaction.$queryRaw<{ glDefaults: unknown }[]>`
      SELECT glDefaults FROM LegalEntity WHERE id = ${companyId} FOR UPDATE`;
    const stored = chosenAccountIds(company?.glDefaults);
    const chosen = (role: GlRole) => named.find((entry) => entry.role === role)?.id ?? null;
    const glDefaults = Object.fromEntries(
      GL_ROLES.map((role) => [role, requested[role] === undefined ? (stored[role] ?? null) : chosen(role)]),
    );
    await transaction.legalEntity.update({ where: { id: companyId }, data: { glDefaults } });
  });
  return getGlDefaults({ legalEntityId: companyId });
}
