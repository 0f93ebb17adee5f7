// Reads and rebuilds the arguments of a query, which are checked before they reach the database and may hold anything.
import { isPlainRecord } from "../../../lib/isRecord.js";

export type QueryArguments = Record<string, unknown>;

export function asList(value: unknown): unknown[] {
  if (value === undefined || value === null) return [];
  return Array.isArray(value) ? value : [value];
}

/** The arguments with one more condition, after those that their filter has. */
export function withCondition(args: QueryArguments, condition: Record<string, unknown>): QueryArguments {
  const where = isPlainRecord(args.where) ? args.where : {};
  return { ...args, where: { ...where, AND: [...asList(where.AND), condition] } };
}

type Row = Record<string, unknown>;

export function mapRows(rows: unknown, change: (row: Row) => Row): unknown {
  if (Array.isArray(rows)) return rows.map((row) => (isPlainRecord(row) ? change(row) : row));
  return isPlainRecord(rows) ? change(rows) : rows;
}

/** Changes every row that a nested write creates or updates, in whichever of its forms a relation is written. */
export function mapNestedRows(write: Row, change: (row: Row) => Row): Row {
  const inside = (part: Row, names: readonly string[]) =>
    Object.fromEntries(
      Object.entries(part).map(([name, rows]) => [name, names.includes(name) ? mapRows(rows, change) : rows]),
    );
  const forms: Record<string, (part: Row) => Row> = {
    create: change,
    createMany: (part) => inside(part, ["data"]),
    update: (part) => ("data" in part ? inside(part, ["data"]) : change(part)),
    updateMany: (part) => ("data" in part ? inside(part, ["data"]) : change(part)),
    upsert: (part) => inside(part, ["create", "update"]),
    connectOrCreate: (part) => inside(part, ["create"]),
  };
  return Object.fromEntries(
    Object.entries(write).map(([name, part]) => {
      const form = Object.hasOwn(forms, name) ? forms[name] : undefined;
      return [name, form ? mapRows(part, form) : part];
    }),
  );
}
