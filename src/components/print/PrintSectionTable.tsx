// The rows of one section on one page, under the names of their columns.
import type { PrintSection } from "./printDocument.js";

type PrintSectionTableProps = {
  section: PrintSection;
  /** Which of its rows stand on this page. */
  rows: readonly number[];
  /** The section's place in the document, in the copy that is only measured. */
  measuring?: number;
  /** Translates into the document's language. */
  label: (text: string) => string;
};

export function PrintSectionTable({ section, rows, measuring, label }: PrintSectionTableProps) {
  const { title, columns, minRowHeight } = section;
  const weights = columns.reduce((sum, { width }) => sum + width, 0);
  const namesColumns = !(title && columns.length === 1 && columns[0]?.label === title);
  const firstFigure = columns.findIndex(({ align }) => align === "end");
  return (
    <section className="print-canvas-section" data-measure-section={measuring}>
      <table>
        <colgroup>
          {columns.map(({ width }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: printed columns keep their places
            <col key={index} style={width > 0 ? { width: `${(width / weights) * 100}%` } : undefined} />
          ))}
        </colgroup>
        <thead>
          {title && (
            <tr className="print-canvas-section-title">
              <th colSpan={Math.max(1, columns.length)}>{label(title)}</th>
            </tr>
          )}
          {namesColumns && (
            <tr>
              {columns.map((column, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: printed columns keep their places
                <th key={index} data-align={column.align} data-rule={index === firstFigure || undefined}>
                  {label(column.label)}
                </th>
              ))}
            </tr>
          )}
        </thead>
        <tbody>
          {rows.map((place) => {
            const row = section.rows[place];
            if (!row) return null;
            const isWhole = row.values.length === 1 && columns.length > 1;
            return (
              <tr
                key={place}
                data-print-row={row.id}
                data-measure-row={measuring === undefined ? undefined : place}
                style={minRowHeight > 0 ? { height: `${minRowHeight}mm` } : undefined}
              >
                {isWhole ? (
                  <td colSpan={columns.length} dir="auto">
                    {row.values[0]}
                  </td>
                ) : (
                  columns.map(({ align }, index) => (
                    // biome-ignore lint/suspicious/noArrayIndexKey: printed columns keep their places
                    <td key={index} data-align={align} data-rule={index === firstFigure || undefined}>
                      <bdi dir={align === "end" ? "ltr" : "auto"}>{row.values[index]}</bdi>
                    </td>
                  ))
                )}
              </tr>
            );
          })}
        </tbody>
      </table>
    </section>
  );
}
