// Sorting without surprises: stable in both directions, and by the same order in every language.
import { ruleFailure } from "./failure.js";

type Key = string | number;

export const list = Object.freeze({
  /** A new list ordered by a field of the items, or by what the selector gives for each. Equal keys keep their order. */
  sortBy<Item>(
    values: readonly Item[],
    selector: string | ((item: Item, position: number) => unknown) = (item) => item,
    order: "asc" | "desc" = "asc",
  ): Item[] {
    if (!Array.isArray(values)) throw ruleFailure("KELO_LIST_INPUT", "List helpers require a list.");
    if (order !== "asc" && order !== "desc") {
      throw ruleFailure("KELO_LIST_ORDER", "Use asc or desc as the sort order.");
    }
    if (typeof selector !== "function" && (typeof selector !== "string" || selector === "")) {
      throw ruleFailure("KELO_LIST_CALLBACK", "Use a function or nonempty field name as the list selector.");
    }
    const keyOf = typeof selector === "function" ? selector : (item: Item) => Object(item ?? {})[selector];
    const keyed = values.map((item, position) => ({ item, key: checkedKey(keyOf(item, position)) }));
    const kind = typeof keyed[0]?.key;
    if (keyed.some(({ key }) => typeof key !== kind)) throw keyRefused();
    const direction = order === "asc" ? 1 : -1;
    return keyed.sort((a, b) => (a.key === b.key ? 0 : a.key < b.key ? -direction : direction)).map(({ item }) => item);
  },
});

function checkedKey(key: unknown): Key {
  if (typeof key === "string" || (typeof key === "number" && Number.isFinite(key))) return key;
  if (key instanceof Promise) throw ruleFailure("KELO_LIST_ASYNC", "list.sortBy needs a synchronous callback.");
  throw keyRefused();
}

const keyRefused = () => ruleFailure("KELO_LIST_KEY", "list.sortBy keys must all be strings or all finite numbers.");
