// Stores the numbers by which people and accounts are known encrypted, whichever service writes them, and gives them back in
// clear. The database then cannot search or sort by them: such a query is refused, or it would find nothing and say so.
import { isPlainRecord } from "../../../../lib/isRecord.js";
import type { DataModel } from "../../database/dataModel.js";
import { asList, mapNestedRows, mapRows, type QueryArguments } from "../../database/queryArguments.js";
import { unprocessable } from "../../errors.js";
import { isGiven } from "../../requestInput.js";
import { decryptField, encryptField, isBoundEnvelope } from "./fieldCrypto.service.js";

/** Columns of their own. */
export const PROTECTED: Readonly<Record<string, readonly string[]>> = {
  Customer: ["nationalId"],
  BankAccount: ["accountNumber"],
  Vendor: ["taxId"],
  LegalEntity: ["taxId"],
};

/** Keys inside JSON, at any depth. */
export const JSON_PII = ["nationalId", "accountNumber", "routingNumber", "iban", "swift", "taxId"] as const;

const maximumLength = 191;
const protectedKeys = new Set<string>(JSON_PII);
/**
 * An operation missing here passes its rows on unsealed, so any further one that writes rows must
 * be added.
 */
const changing = new Set(["create", "createMany", "update", "updateMany", "upsert"]);
/**
 * These answer with counts or aggregates, which hold no rows to open; delete is absent because it
 * returns the row.
 */
const withoutRows = new Set(["count", "aggregate", "groupBy", "createMany", "updateMany", "deleteMany"]);
const filterWords = new Set(["AND", "OR", "NOT", "is", "isNot", "some", "every", "none"]);

/**
 * An envelope opens only under the context it was sealed with, so a Customer's number copied to a
 * Vendor fails. The backfill uses the same function: another text here would make stored values
 * unreadable.
 */
export const contextOf = (model: string, field: string) => `pii:${model}:${field}`;

/** Encrypts, or decrypts, what stands under a protected key, whatever it is. Anything but plain JSON data stays as it is. */
export function protectJson(value: unknown, decrypt = false): unknown {
  if (Array.isArray(value)) return value.map((item) => protectJson(item, decrypt));
  if (!isPlainRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, content]) => {
      if (!protectedKeys.has(key)) return [key, protectJson(content, decrypt)];
      if (!isGiven(content)) return [key, content];
      // Only the key enters the context, not the model or the path, so a sealed value may move
      // within or between JSON columns under the same key.
      const context = `pii:json:${key}`;
      const isSealed = isBoundEnvelope(content);
      // An envelope is opened even when encrypting, so that a damaged one fails here instead of
      // being stored again.
      const opened = isSealed ? JSON.parse(decryptField(content, { context })) : content;
      if (decrypt) return [key, opened];
      // JSON text keeps the kind: 17 is sealed as "17" and comes back as a number, and an object
      // under iban is sealed whole.
      return [key, isSealed ? content : encryptField(JSON.stringify(content), { context })];
    }),
  );
}

export function buildPiiStorage(dataModel: DataModel) {
  const isProtected = (model: string, field: string) =>
    Object.hasOwn(PROTECTED, model) && PROTECTED[model]?.includes(field) === true;
  const isJson = (model: string, field: string) => dataModel.get(model)?.jsonFields.includes(field) === true;
  const targetOf = (model: string, field: string) => dataModel.get(model)?.relations.get(field);

  function checkArguments(model: string, args: QueryArguments): void {
    for (const filter of [args.where, args.having]) checkFilter(model, filter);
    for (const order of asList(args.orderBy)) checkOrder(model, order);
    for (const name of [args.by, args.distinct].flatMap(asList)) refuseIf(isProtected(model, String(name)));
    for (const extreme of [args._min, args._max]) {
      if (isPlainRecord(extreme)) refuseIf(Object.keys(extreme).some((name) => isProtected(model, name)));
    }
    for (const selection of [args.select, args.include]) checkSelection(model, selection);
  }

  function checkSelection(model: string, selection: unknown) {
    if (!isPlainRecord(selection)) return;
    for (const [name, nested] of Object.entries(selection)) {
      const target = targetOf(model, name);
      if (target && isPlainRecord(nested)) checkArguments(target, nested);
      // _count names relations of the same model, so the model stays while their filters are
      // checked.
      if (name === "_count" && isPlainRecord(nested)) checkSelection(model, nested.select);
    }
  }

  function checkFilter(model: string, filter: unknown): void {
    for (const part of asList(filter)) {
      if (!isPlainRecord(part)) continue;
      for (const [name, condition] of Object.entries(part)) {
        refuseIf(isProtected(model, name) && !asksOnlyWhetherThereIsOne(condition));
        // A filter word stays on the model, a relation moves to its target: customers, some,
        // nationalId goes from Currency to Customer, stays there, and is refused.
        const target = filterWords.has(name) ? model : targetOf(model, name);
        if (target) checkFilter(target, condition);
      }
    }
  }

  function checkOrder(model: string, order: unknown): void {
    if (!isPlainRecord(order)) return;
    for (const [name, direction] of Object.entries(order)) {
      refuseIf(isProtected(model, name));
      const target = targetOf(model, name);
      if (target) checkOrder(target, direction);
    }
  }

  function protectRow(model: string, row: Record<string, unknown>): Record<string, unknown> {
    return mapFields(row, (name, value) => {
      if (isProtected(model, name)) return protectValue(value, contextOf(model, name));
      if (isJson(model, name)) return protectJson(value);
      const target = targetOf(model, name);
      if (!target || !isPlainRecord(value)) return value;
      for (const [form, entries] of Object.entries(value)) {
        // Entries of these forms are filters themselves; in the other forms checkArguments looks
        // for a where and the like.
        if (["connect", "disconnect", "set", "delete", "deleteMany"].includes(form)) checkFilter(target, entries);
        else for (const entry of asList(entries)) if (isPlainRecord(entry)) checkArguments(target, entry);
      }
      // Nested rows come back to this method with the model they belong to, so a number is sealed
      // under its own context at any depth.
      return mapNestedRows(value, (nested) => protectRow(target, nested));
    });
  }

  function reveal(model: string, rows: unknown): unknown {
    return mapRows(rows, (row) =>
      mapFields(row, (name, value) => {
        // Without this, String(null) would turn an empty column into the text "null".
        if (value === null || value === undefined) return value;
        // Text from before the protection comes through decryptField unchanged, so old rows stay
        // readable until the backfill.
        if (isProtected(model, name)) return decryptField(String(value), { context: contextOf(model, name) });
        if (isJson(model, name)) return protectJson(value, true);
        const target = targetOf(model, name);
        return target ? reveal(target, value) : value;
      }),
    );
  }

  return {
    async run(
      model: string,
      operation: string,
      args: QueryArguments,
      next: (args: QueryArguments) => Promise<unknown>,
    ) {
      // The check comes first, so a refused query never reaches the database.
      checkArguments(model, args);
      const protect = (rows: unknown) => mapRows(rows, (row) => protectRow(model, row));
      // Only these arguments hold rows; where must stay as it is. An upsert brings both create and
      // update.
      const data = changing.has(operation)
        ? mapFields(args, (name, value) => (["data", "create", "update"].includes(name) ? protect(value) : value))
        : args;
      const result = await next(data);
      return withoutRows.has(operation) ? result : reveal(model, result);
    },
  };
}

/** The row itself where nothing changes in it: journals have thousands of lines, and none of them anything to hide. */
function mapFields(row: Record<string, unknown>, change: (name: string, value: unknown) => unknown) {
  let changed: Record<string, unknown> | undefined;
  for (const name of Object.keys(row)) {
    const value = change(name, row[name]);
    // Compared by identity: protectJson builds new arrays and objects, so a row with such JSON is
    // copied even where nothing in it was sealed.
    if (value === row[name]) continue;
    changed ??= { ...row };
    changed[name] = value;
  }
  return changed ?? row;
}

function protectValue(written: unknown, context: string): unknown {
  if (isPlainRecord(written) && "set" in written) return { ...written, set: protectValue(written.set, context) };
  if (written === null || written === undefined) return written;
  if (typeof written !== "string") throw new TypeError("Protected identity fields must be strings");
  // The value may be an envelope already, so the limits are tested on what it holds. One sealed
  // for another column fails here.
  const plain = decryptField(written, { context });
  if (/\p{Surrogate}/u.test(plain)) {
    throw unprocessable("Identity values must contain valid Unicode", { code: "IDENTITY_VALUE_INVALID" });
  }
  // 191 letters beyond the basic plane have a length of 382 but spread into 191 code points, and
  // pass.
  if ([...plain].length > maximumLength) {
    throw unprocessable(`Identity values must contain at most ${maximumLength} characters`, {
      code: "IDENTITY_VALUE_TOO_LONG",
    });
  }
  // Takes written, not plain: an envelope already bound to this column is stored as it came,
  // without being sealed anew.
  return encryptField(written, { context });
}

function asksOnlyWhetherThereIsOne(condition: unknown): boolean {
  if (condition === null || condition === undefined) return true;
  if (!isPlainRecord(condition)) return false;
  // { not: null } passes. An empty object leaves word undefined and is refused, as is a second
  // condition beside the null.
  const [[word, value] = [], ...others] = Object.entries(condition);
  return others.length === 0 && (word === "not" || word === "equals") && value === null;
}

function refuseIf(reachesProtected: boolean) {
  if (!reachesProtected) return;
  throw unprocessable(
    "Searching, sorting or grouping by this sensitive identifier is unavailable. Use a name or reference instead.",
    { code: "ENCRYPTED_FIELD_QUERY_UNSUPPORTED" },
  );
}
