// Brings what a database holds of identity and account numbers under the present protection, or back to plain text: for
// databases from before it, and ahead of a change of the secret. Nobody else may write meanwhile; a conflict stops the run.
import { Prisma, type PrismaClient } from "../../../../generated/prisma/client.js";
import { type DataModel, dataModelOf } from "../../database/dataModel.js";
import { conflict, internal } from "../../errors.js";
import { matches, payloadHash } from "../../security/approvalPayload.js";
import { decryptField, encryptField, isBoundEnvelope } from "./fieldCrypto.service.js";
import { contextOf, PROTECTED, protectJson } from "./piiStorage.js";

export type BackfillMode = "check" | "encrypt" | "decrypt";
export type BackfillResult = { scanned: number; rowsNeedingChange: number; changed: number };

/** A column without a context holds JSON. */
type Column = { name: string; context?: string };
type Table = { name: string; key: readonly string[]; columns: readonly Column[] };
type Row = Record<string, unknown>;
type Run = { base: PrismaClient; mode: BackfillMode; batchSize: number; result: BackfillResult };

/** Beside the data model: services reach these by SQL alone. */
const rawTables: readonly Table[] = [
  { name: "recycle_bin", key: ["id"], columns: [{ name: "payload_json" }] },
  { name: "control_approval", key: ["id"], columns: [{ name: "payload_json" }] },
  { name: "reconciliation_bucket", key: ["accountKey"], columns: [{ name: "payload" }] },
  { name: "audit_event_log", key: ["id"], columns: [{ name: "details_json" }] },
];

export async function backfillPii(
  base: PrismaClient,
  { mode = "check", batchSize = 200 }: { mode?: BackfillMode; batchSize?: number } = {},
): Promise<BackfillResult> {
  const isKnown = ["check", "encrypt", "decrypt"].includes(mode);
  if (!isKnown || !Number.isInteger(batchSize) || batchSize < 1 || batchSize > 1000) {
    throw new TypeError("Invalid encryption backfill options");
  }
  // Whatever cannot be opened is found before the first row is changed.
  if (mode !== "check") await backfillPii(base, { batchSize });

  const run: Run = { base, mode, batchSize, result: { scanned: 0, rowsNeedingChange: 0, changed: 0 } };
  const existing = await base.$queryRaw<{ name: string }[]>`
    SELECT LOWER(TABLE_NAME) AS name FROM information_schema.TABLES WHERE TABLE_SCHEMA = DATABASE()`;
  const names = new Set(existing.map(({ name }) => name));
  for (const table of [...modelTables(dataModelOf(base)), ...rawTables]) {
    if (names.has(table.name.toLowerCase())) await backfillTable(run, table);
  }
  const versioned = await base.$queryRaw<unknown[]>`
    SELECT 1 FROM information_schema.COLUMNS
    WHERE TABLE_SCHEMA = DATABASE() AND TABLE_NAME = 'control_approval' AND COLUMN_NAME = 'payload_hash_version'`;
  if (versioned.length > 0) await backfillApprovalHashes(run);
  return run.result;
}

function modelTables(dataModel: DataModel): Table[] {
  return [...dataModel].flatMap(([model, { table, columns, jsonFields, primaryKey }]) => {
    const column = (field: string) => columns.get(field) ?? field;
    const secured = [
      ...jsonFields.map((field) => ({ name: column(field) })),
      ...(PROTECTED[model] ?? []).map((field) => ({ name: column(field), context: contextOf(model, field) })),
    ];
    return secured.length > 0 && primaryKey.length > 0
      ? [{ name: table, key: primaryKey.map(column), columns: secured }]
      : [];
  });
}

async function backfillTable(run: Run, table: Table): Promise<void> {
  for await (const row of rowsOf(run, table)) {
    run.result.scanned += 1;
    const changes = table.columns.flatMap((column, index) => {
      const value = row[`value${index}`];
      const changed = typeof value === "string" && value !== "" ? backfilled(value, column, run.mode) : value;
      return changed === value ? [] : [{ name: column.name, value: changed, digest: row[`digest${index}`] }];
    });
    if (changes.length === 0) continue;
    run.result.rowsNeedingChange += 1;
    if (run.mode === "check") continue;

    const assignments = changes.map(({ name, value }) => Prisma.sql`${quoted(name)} = ${value}`);
    const conditions = [
      ...table.key.map((name, index) => Prisma.sql`${quoted(name)} = ${row[`key${index}`]}`),
      ...changes.map(({ name, digest }) => Prisma.sql`${digestOf(name)} <=> ${digest}`),
    ];
    const updated = await run.base.$executeRaw`
      UPDATE ${quoted(table.name)} SET ${Prisma.join(assignments)} WHERE ${Prisma.join(conditions, " AND ")}`;
    if (updated !== 1) {
      throw conflict("A row changed during encryption backfill; rerun the backfill", { code: "PII_BACKFILL_CONFLICT" });
    }
    run.result.changed += 1;
  }
}

/** Page by page in the order of the key, so that a table of any size needs little memory. */
async function* rowsOf({ base, batchSize }: Run, { name, key, columns }: Table): AsyncGenerator<Row> {
  const keys = Prisma.join(key.map(quoted));
  const selected = Prisma.join([
    ...key.map((column, index) => Prisma.sql`${quoted(column)} AS ${quoted(`key${index}`)}`),
    ...columns.flatMap((column, index) => [
      Prisma.sql`CAST(${quoted(column.name)} AS CHAR) AS ${quoted(`value${index}`)}`,
      Prisma.sql`${digestOf(column.name)} AS ${quoted(`digest${index}`)}`,
    ]),
  ]);
  for (let last: Row | undefined, page: Row[] = []; ; last = page.at(-1)) {
    const after = last && Prisma.join(key.map((_column, index) => last?.[`key${index}`]));
    page = await base.$queryRaw<Row[]>`
      SELECT ${selected} FROM ${quoted(name)} ${after ? Prisma.sql`WHERE (${keys}) > (${after})` : Prisma.empty}
      ORDER BY ${keys} LIMIT ${batchSize}`;
    yield* page;
    if (page.length < batchSize) return;
  }
}

/** The value as it should be stored; opening what is encrypted proves it along the way. */
function backfilled(value: string, { context }: Column, mode: BackfillMode): string {
  if (!context) {
    const json = JSON.parse(value);
    const changed = JSON.stringify(protectJson(json, mode === "decrypt"));
    return changed === JSON.stringify(json) ? value : changed;
  }
  const plain = decryptField(value, { context });
  if (mode === "decrypt") return plain;
  return isBoundEnvelope(value) ? value : encryptField(plain, { context });
}

type Approval = {
  id: string;
  organization_id: number;
  payload_json: string;
  payload_hash: string;
  payload_hash_version: number;
};

/** Approvals are bound to their payload by a hash, whose stronger form needs the secret as the encryption does. */
async function backfillApprovalHashes({ base, mode, batchSize, result }: Run): Promise<void> {
  const version = mode === "decrypt" ? 1 : 2;
  for (let last = "", page: Approval[] = []; ; last = page.at(-1)?.id ?? "") {
    page = await base.$queryRaw<Approval[]>`
      SELECT id, organization_id, payload_json, payload_hash, payload_hash_version FROM control_approval
      WHERE id > ${last} ORDER BY id LIMIT ${batchSize}`;
    for (const approval of page) {
      const { id, organization_id: organizationId, payload_hash: hash, payload_hash_version: current } = approval;
      const payload = protectJson(JSON.parse(approval.payload_json), true);
      if (!matches(payloadHash(payload, { version: current, id, organizationId }), hash)) {
        throw internal("Approval payload authentication failed during backfill", {
          code: "APPROVAL_BACKFILL_AUTH_FAILED",
        });
      }
      if (current === version) continue;
      result.rowsNeedingChange += 1;
      if (mode === "check") continue;
      const updated = await base.$executeRaw`
        UPDATE control_approval
        SET payload_hash = ${payloadHash(payload, { version, id, organizationId })}, payload_hash_version = ${version}
        WHERE id = ${id} AND payload_hash = ${hash} AND payload_hash_version = ${current}
          AND payload_json = BINARY ${approval.payload_json}`;
      if (updated !== 1) {
        throw conflict("An approval changed during encryption backfill; rerun the backfill", {
          code: "PII_BACKFILL_CONFLICT",
        });
      }
      result.changed += 1;
    }
    if (page.length < batchSize) return;
  }
}

const digestOf = (column: string) => Prisma.sql`SHA2(CAST(${quoted(column)} AS CHAR), 256)`;

function quoted(identifier: string): Prisma.Sql {
  if (!/^[A-Za-z_]\w*$/.test(identifier)) throw new Error("Invalid managed storage identifier");
  return Prisma.raw(`\`${identifier}\``);
}
