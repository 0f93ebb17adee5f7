// Fixes the head of the audit chain for a day, in the database and in a file outside it, so that an auditor who keeps one
// line can later prove that nothing before it was changed.
import { appendFile, mkdir } from "node:fs/promises";
import { dirname, join } from "node:path";
import { stableStringify } from "../../../../lib/canonicalJson.js";
import { installationRoot } from "../../../../lib/installationRoot.js";
import { database } from "../../database.js";
import { badRequest } from "../../errors.js";
import { sha256Hex } from "../../security/digest.js";
import { getEvents } from "./audit.service.js";
import { getHeadHash } from "./auditStorage.service.js";
import { ensureSideTable } from "./sideTables.js";

export type AuditAnchor = {
  ok: true;
  anchorDate: string;
  auditHeadHash: string;
  anchorHash: string;
  externalRef: string | null;
  logPath: string;
};

/** The table keeps the last anchor of each date, the file every one. */
export async function anchorAuditHead(
  given: { date?: Date; externalRef?: string | null; logPath?: string } = {},
): Promise<AuditAnchor> {
  const { date = new Date(), logPath = anchorFilePath() } = given;
  const externalRef = given.externalRef || null;
  await ensureSideTable("audit_anchor_log");
  const auditHeadHash = (await getHeadHash()) ?? (await getEvents({ limit: 1 }))[0]?.hash;
  if (!auditHeadHash) throw badRequest("Cannot anchor an empty audit chain.");

  const core = { anchorDate: anchorDate(date), auditHeadHash, externalRef };
  const anchorHash = computeAnchorHash(core);
  await database.$executeRaw`
    INSERT INTO audit_anchor_log (anchor_date, audit_head_hash, anchor_hash, external_ref)
    VALUES (${core.anchorDate}, ${auditHeadHash}, ${anchorHash}, ${externalRef}) AS anchor
    ON DUPLICATE KEY UPDATE audit_head_hash = anchor.audit_head_hash, anchor_hash = anchor.anchor_hash,
      external_ref = anchor.external_ref`;
  await mkdir(dirname(logPath), { recursive: true, mode: 0o700 });
  const line = JSON.stringify({ ...core, anchorHash, anchoredAt: new Date().toISOString() });
  await appendFile(logPath, `${line}\n`, { mode: 0o600 });
  return { ok: true, ...core, anchorHash, logPath };
}

/** An auditor computes it anew from the values and compares. */
export function computeAnchorHash(value: unknown): string {
  return sha256Hex(stableStringify(value));
}

export function anchorDate(value = new Date()): string {
  return value.toISOString().slice(0, 10);
}

function anchorFilePath(): string {
  const folder =
    process.env.KELO_AUDIT_ANCHOR_DIR?.trim() || join(installationRoot, "backend", "data", "audit-anchors");
  return join(folder, "anchors.jsonl");
}
