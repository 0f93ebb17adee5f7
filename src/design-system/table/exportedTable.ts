// What a file for spreadsheets gets of a table: the values themselves, and the text of cells that hold no value.
import { translate } from "../../i18n/useTranslate.js";
import { cellText, currencyOf, readField, type TableColumn } from "./tableColumn.js";

export type ExportedTable = {
  columns: { key: string; header?: string; type?: TableColumn<unknown>["type"] }[];
  rows: Record<string, unknown>[];
};

export function exportedTable<Row>(
  columns: readonly TableColumn<Row>[],
  rows: readonly Row[],
  baseCurrency: string,
): ExportedTable {
  // Amounts in several currencies mean nothing without them, so that a column after them says which.
  const currencyKey = ({ key }: TableColumn<Row>) => `${key} currency`;
  const currencies = (column: TableColumn<Row> | undefined) =>
    column?.type === "money" ? rows.map((row) => currencyOf(column, row) ?? baseCurrency) : [];
  const named = columns.filter((column, index) => {
    const own = currencies(column);
    // Debit and credit share one.
    return new Set(own).size > 1 && own.join() !== currencies(columns[index + 1]).join();
  });
  return {
    columns: columns.flatMap((column) => {
      const { key, header, type } = column;
      const own = { key, header, type };
      return named.includes(column) ? [own, { key: currencyKey(column), header: translate("Currency") }] : [own];
    }),
    rows: rows.map((row) =>
      Object.fromEntries([
        ...columns.map((column) => [column.key, readField(row, column.key) ?? cellText(column, row)]),
        ...named.map((column) => [currencyKey(column), currencyOf(column, row) ?? baseCurrency]),
      ]),
    ),
  };
}
