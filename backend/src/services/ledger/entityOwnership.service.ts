// Proves that the records which a document names belong to the company that posts it: a foreign key would take any company's.
import type { Prisma } from "../../../../generated/prisma/client.js";
import type { TransactionClient } from "../../database.js";
import { notFound } from "../../errors.js";
import { isGiven, recordIdOrNull } from "../../requestInput.js";

/** A model by its name on the database client, such as `bankAccount`. */
type ModelName = Uncapitalize<Prisma.ModelName>;

export type Relation = {
  model: ModelName;
  /** How a person calls it: "Source warehouse". */
  label?: string;
  /** Gaps are passed over. */
  ids: readonly unknown[];
  where?: Record<string, unknown>;
};

type OwnedLine = {
  projectId?: unknown;
  departmentId?: unknown;
  locationId?: unknown;
  vendorId?: unknown;
  customerId?: unknown;
};

/** Reads one record of the company within the caller's transaction, and refuses when there is none. */
export async function requireOwnedRecord<
  Model extends ModelName,
  Select extends Record<string, unknown> = { id: true; legalEntityId: true },
>({
  tx,
  model,
  id,
  legalEntityId,
  label = "Related record",
  where = {},
  select,
}: {
  tx: TransactionClient;
  model: Model;
  id: unknown;
  legalEntityId: number;
  label?: string;
  where?: Record<string, unknown>;
  select?: Select;
}): Promise<Prisma.Result<TransactionClient[Model], { select: Select }, "findFirstOrThrow">> {
  const companyId = recordId(legalEntityId, "Legal entity");
  const wanted = recordId(id, label);
  const record = await queriesOf(tx, model).findFirst({
    // The caller's own condition can only narrow this.
    where: { AND: [where, { id: wanted, legalEntityId: companyId }] },
    select: select ?? { id: true, legalEntityId: true },
  });
  if (!record) throw missing(label, { relation: model, id: wanted });
  return record;
}

/** One query for each relation, however many ids. The first relation with a missing record answers. */
export async function requireOwnedRelations(
  tx: TransactionClient,
  legalEntityId: number,
  relations: readonly Relation[],
): Promise<void> {
  const companyId = recordId(legalEntityId, "Legal entity");
  for (const { model, label = "Related record", ids, where = {} } of relations) {
    const given = ids.map((id) => relatedId(id, label)).filter((id) => id !== null);
    const wanted = [...new Set(given)].sort((a, b) => a - b);
    if (wanted.length === 0) continue;
    const rows: { id: number }[] = await queriesOf(tx, model).findMany({
      where: { AND: [where, { id: { in: wanted }, legalEntityId: companyId }] },
      select: { id: true },
    });
    const found = new Set(rows.map(({ id }) => id));
    const absent = wanted.filter((id) => !found.has(id));
    if (absent.length > 0) throw missing(label, { relation: model, ids: absent });
  }
}

/** Everything that journal lines are tagged with. */
export function requireOwnedJournalLineRelations(
  tx: TransactionClient,
  legalEntityId: number,
  lines: readonly OwnedLine[],
): Promise<void> {
  return requireOwnedRelations(tx, legalEntityId, [
    { model: "project", label: "Project", ids: lines.map(({ projectId }) => projectId) },
    { model: "department", label: "Department", ids: lines.map(({ departmentId }) => departmentId) },
    { model: "location", label: "Location", ids: lines.map(({ locationId }) => locationId) },
    { model: "vendor", label: "Vendor", ids: lines.map(({ vendorId }) => vendorId) },
    { model: "customer", label: "Customer", ids: lines.map(({ customerId }) => customerId) },
  ]);
}

/** An id as a document gives it: null where there is none, refused where it can be nobody's. */
export function relatedId(value: unknown, label: string): number | null {
  return isGiven(value) ? recordId(value, label) : null;
}

/** Untyped: no two models agree on the types of their queries. */
const queriesOf = (tx: object, model: ModelName) => Reflect.get(tx, model);

/** What cannot be an id names a record that is not there. */
function recordId(value: unknown, label: string): number {
  const id = recordIdOrNull(value);
  if (id === null) throw missing(label);
  return id;
}

/** Does not tell whether the record exists in another company. */
const missing = (label: string, details?: object) =>
  notFound(`${label} not found for this legal entity`, { code: "RELATED_ENTITY_NOT_FOUND", details });
