// Tells the client where a new workspace stands: whether it has an owner, and whether the owner has finished the first steps.
import { readFile } from "node:fs/promises";
import { database } from "../../database.js";
import { errorMessage, notFound } from "../../errors.js";
import { isProduction } from "../../runtimeKind.js";
import { replaceFile } from "../../security/atomicJsonStore.js";
import { ensureAccountSeeds, resolveNeedsCompanyOwner } from "./accountSeeds.service.js";

export type SetupStatus = { databaseOk: boolean; needsOwner: boolean; needsFirstRunSetup: boolean; error?: string };

const schemaReadyLine = "KELO_SCHEMA_READY=1";

/** A database in trouble is part of the answer, not a failure. */
export async function getSetupStatus(): Promise<SetupStatus> {
  try {
    await database.$queryRaw`SELECT 1`;
    await ensureAccountSeeds();
    const needsOwner = await resolveNeedsCompanyOwner();
    await noteSchemaReady().catch(() => null);
    const company = needsOwner ? null : await findFirstCompany();
    return { databaseOk: true, needsOwner, needsFirstRunSetup: !needsOwner && !company?.onboardingCompletedAt };
  } catch (error) {
    const text = isProduction() ? "database_unavailable" : errorMessage(error) || "unknown";
    return { databaseOk: false, needsOwner: false, needsFirstRunSetup: false, error: text };
  }
}

export async function completeFirstRunSetup(): Promise<{ ok: true; onboardingCompletedAt: string }> {
  const company = await findFirstCompany();
  if (!company) throw notFound("Legal entity not found");
  const onboardingCompletedAt = company.onboardingCompletedAt ?? new Date();
  if (!company.onboardingCompletedAt) {
    await database.legalEntity.update({ where: { id: company.id }, data: { onboardingCompletedAt } });
  }
  return { ok: true, onboardingCompletedAt: onboardingCompletedAt.toISOString() };
}

function findFirstCompany() {
  return database.legalEntity.findFirst({
    orderBy: { id: "asc" },
    select: { id: true, onboardingCompletedAt: true },
  });
}

/**
 * The desktop program looks for this line before it offers the database. The file also holds the database's password and the
 * key of every stored secret: it is replaced whole, never rewritten in place, where a crash would leave half of it.
 */
async function noteSchemaReady(): Promise<void> {
  const path = process.env.DESKTOP_ENV_PATH;
  const text = path ? await readFile(path, "utf8") : schemaReadyLine;
  if (!path || text.includes(schemaReadyLine)) return;
  const kept = text.trimEnd();
  await replaceFile(path, `${kept}${kept ? "\n" : ""}${schemaReadyLine}\n`);
}
