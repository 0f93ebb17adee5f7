// What the database client's layers ask about the data model: which field leads to which model, and which columns hold JSON.
import { dataModelTextOf } from "./prismaInternals.js";

export type ModelShape = {
  table: string;
  /** The names of the columns in the database, by the names of their fields. */
  columns: ReadonlyMap<string, string>;
  /** The model that each relation field leads to. */
  relations: ReadonlyMap<string, string>;
  /** The relations that a column of this very model holds. */
  ownRelations: ReadonlySet<string>;
  jsonFields: readonly string[];
  /** Fields, not columns. */
  primaryKey: readonly string[];
};

export type DataModel = ReadonlyMap<string, ModelShape>;

const described = new Map<string, DataModel>();

export function dataModelOf(client: object): DataModel {
  const text = dataModelTextOf(client);
  const known = described.get(text) ?? readDataModel(text);
  described.set(text, known);
  return known;
}

/** The name under which a client offers a model. */
export function delegateName(model: string): string {
  return model.charAt(0).toLowerCase() + model.slice(1);
}

function readDataModel(text: string): DataModel {
  const models = [...text.matchAll(/^model (\w+) \{\n([\s\S]*?)^\}/gm)];
  const names = new Set(models.map(([, name]) => name));
  return new Map(models.map(([, name = "", body = ""]) => [name, shape(name, body, names)]));
}

function shape(name: string, body: string, models: ReadonlySet<string | undefined>): ModelShape {
  const fields = [...body.matchAll(/^ {2}(\w+) +(\w+)(.*)$/gm)].map(([, name = "", type = "", rest = ""]) => {
    return { name, type, rest, isRelation: models.has(type) };
  });
  const columns = fields.filter(({ isRelation }) => !isRelation);
  const relations = fields.filter(({ isRelation }) => isRelation);
  return {
    table: /@@map\("(\w+)"\)/.exec(body)?.[1] ?? name,
    columns: new Map(columns.map(({ name, rest }) => [name, /@map\("(\w+)"\)/.exec(rest)?.[1] ?? name])),
    relations: new Map(relations.map(({ name, type }) => [name, type])),
    ownRelations: new Set(relations.filter(({ rest }) => rest.includes("fields: [")).map(({ name }) => name)),
    jsonFields: columns.filter(({ type }) => type === "Json").map(({ name }) => name),
    primaryKey:
      /@@id\(\[([\w, ]+)\]/.exec(body)?.[1]?.split(", ") ??
      columns.filter(({ rest }) => /@id\b/.test(rest)).map(({ name }) => name),
  };
}
