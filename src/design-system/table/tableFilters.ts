// Conditions on the rows of a table, as they stand in an address or a saved view.
import { foldSearchText } from "../../lib/foldSearchText.js";
import { readAmount } from "../../lib/moneyFormat.js";
import { isRightAligned, readField, type TableColumn, valueText } from "./tableColumn.js";

export const filterOperators = ["contains", "is", "isNot", "atLeast", "atMost", "empty", "filled"] as const;
export type FilterOperator = (typeof filterOperators)[number];
export type FilterCondition = { key: string; operator: FilterOperator; value?: string };

/** Whatever an old link or view holds: what is no condition is left out. */
export function readFilterConditions(value: unknown): FilterCondition[] {
  if (!Array.isArray(value)) return [];
  return value.flatMap((given) => {
    const key = readField(given, "key");
    const operator = filterOperators.find((known) => known === readField(given, "operator"));
    if (typeof key !== "string" || !operator) return [];
    return [{ key, operator, value: String(readField(given, "value") ?? "") }];
  });
}

export function matchesCondition<Row>(column: TableColumn<Row>, row: Row, condition: FilterCondition): boolean {
  const value = readField(row, column.key);
  const text = valueText(column, row);
  const wanted = condition.value ?? "";
  if (condition.operator === "empty") return text === "";
  if (condition.operator === "filled") return text !== "";
  if (wanted === "") return true;
  if (condition.operator === "atLeast" || condition.operator === "atMost") {
    const order = compareWith(value, wanted, isRightAligned(column));
    return order !== null && (condition.operator === "atLeast" ? order >= 0 : order <= 0);
  }
  const folded = foldSearchText(text);
  if (condition.operator === "contains") return folded.includes(foldSearchText(wanted));
  const isSame = String(value ?? "") === wanted || folded === foldSearchText(wanted);
  return isSame === (condition.operator === "is");
}

/** Days compare as their texts do. Null when there is nothing to compare. */
function compareWith(value: unknown, wanted: string, isNumeric: boolean): number | null {
  if (value === null || value === undefined || value === "") return null;
  if (!isNumeric) return String(value).slice(0, wanted.length).localeCompare(wanted);
  const [amount, limit] = [readAmount(value), readAmount(wanted)];
  return amount === null || limit === null ? null : amount - limit;
}
