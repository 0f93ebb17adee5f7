// How a record stood when an event was written to the audit trail.
import { isRecord } from "../../lib/isRecord.js";
import { classNames } from "../design-system/classNames.js";
import { useTranslate } from "../i18n/useTranslate.js";

/** The record's fields; where it was changed, also what stood there before. */
export function RecordSnapshot({ details }: { details: Record<string, unknown> }) {
  const translate = useTranslate();
  // The first of the three that is a record wins, in the order after, snapshot, version. With none
  // of them the side stays empty, and a version that is no record can still be named below.
  const after = [details.after, details.snapshot, details.version].find(isRecord) ?? {};
  const before = isRecord(details.before) ? details.before : {};
  // The set drops the names both sides share and keeps the order of first sight: fields a and b
  // before, b and c after, give rows a, b, c.
  const names = [...new Set([...Object.keys(before), ...Object.keys(after)])];
  // One empty side leaves a single column of values, and each cell then reads from whichever side
  // has the field.
  const hasBoth = Object.keys(before).length > 0 && Object.keys(after).length > 0;
  if (names.length === 0) return <p>{translate("Version {number}", { number: String(details.version) })}</p>;
  return (
    <table className="w-full text-start">
      <thead className={hasBoth ? "text-label text-ink-3" : "sr-only"}>
        <tr className="*:py-1 *:text-start *:font-medium">
          <th>{translate("Field")}</th>
          {hasBoth && <th>{translate("Before")}</th>}
          <th>{translate("After")}</th>
        </tr>
      </thead>
      <tbody>
        {names.map((name) => {
          // Compares the texts as shown, so null and an empty string count as equal, and so do 1
          // and "1". Objects compare by their JSON, where another order of keys is a change.
          const isChanged = hasBoth && fieldText(before[name]) !== fieldText(after[name]);
          return (
            <tr key={name} className="*:border-t *:border-line *:py-1 *:pe-3 *:align-top">
              <th scope="row" className="text-start font-normal text-ink-3">
                {name}
              </th>
              {hasBoth && <td className="wrap-anywhere">{fieldText(before[name])}</td>}
              <td className={classNames("wrap-anywhere", isChanged && "font-semibold")}>
                {fieldText((hasBoth || name in after ? after : before)[name])}
              </td>
            </tr>
          );
        })}
      </tbody>
    </table>
  );
}

/**
 * Only null, undefined and the empty string become a dash; 0 and false keep their text.
 */
function fieldText(value: unknown): string {
  if (value === null || value === undefined || value === "") return "—";
  return typeof value === "object" ? JSON.stringify(value) : String(value);
}
