// The days a report covers: a usual period with one click, or any two days.
import { DateInput } from "../design-system/DateInput.js";
import { Field } from "../design-system/Field.js";
import { DateIcon } from "../design-system/icons.js";
import { ShellDropdownMenu } from "../design-system/ShellDropdownMenu.js";
import { useTranslate } from "../i18n/useTranslate.js";
import { formatDay } from "../lib/dateTimeFormat.js";
import { localDate } from "../lib/localDate.js";

/** Days as "YYYY-MM-DD", both included. An empty `from` reaches back to the first entry. */
export type Period = { from: string; to: string };

/**
 * `value` belongs to the caller. Each click or changed day hands over a whole new period, without
 * the label of the one clicked.
 */
type PeriodSelectorProps = {
  value: Period;
  onChange: (period: Period) => void;
  /** Further periods, such as the company's fiscal years. */
  named?: readonly (Period & { label: string })[];
};

/**
 * Either day can be changed alone, and each field bounds the other. `from` may be emptied, which
 * opens the period backwards; an emptied `to` is ignored, so the end day stays.
 */
export function PeriodSelector({ value, onChange, named = [] }: PeriodSelectorProps) {
  const translate = useTranslate();
  // The order decides the name shown: the first period with the same two days wins. A fiscal year
  // that equals the calendar year is thus shown as "This year". Labels also serve as keys, so
  // those in `named` must differ from each other and from the ones here.
  const periods = [
    { label: translate("This month"), ...monthsFromNow(0) },
    { label: translate("Last month"), ...monthsFromNow(-1) },
    { label: translate("This year"), ...yearFromNow(0) },
    { label: translate("Last year"), ...yearFromNow(-1) },
    ...named,
    { label: translate("Up to today"), from: "", to: localDate() },
  ];
  const isSame = ({ from, to }: Period) => from === value.from && to === value.to;
  // Days that fit no period are written out instead.
  const shown = periods.find(isSame)?.label ?? periodText(value);
  return (
    <ShellDropdownMenu
      label={`${translate("Period")}: ${shown}`}
      align="end"
      panelRole="dialog"
      panel={
        <div className="flex w-72 flex-col gap-3 p-3">
          <div className="grid grid-cols-2 gap-1">
            {periods.map((period) => (
              <button
                key={period.label}
                type="button"
                aria-pressed={isSame(period)}
                onClick={() => onChange({ from: period.from, to: period.to })}
                className="h-7.5 truncate rounded-control px-2 text-start hover:bg-hover aria-pressed:bg-press aria-pressed:font-semibold"
              >
                {period.label}
              </button>
            ))}
          </div>
          <div className="grid grid-cols-2 gap-2 border-t border-line pt-3">
            <Field label={translate("From")}>
              <DateInput
                density="compact"
                value={value.from}
                max={value.to}
                onChange={(from) => onChange({ ...value, from })}
              />
            </Field>
            <Field label={translate("To")}>
              <DateInput
                density="compact"
                value={value.to}
                min={value.from}
                onChange={(to) => to && onChange({ ...value, to })}
              />
            </Field>
          </div>
        </div>
      }
    >
      <DateIcon />
      {shown}
    </ShellDropdownMenu>
  );
}

/** "1 Dec – 31 Dec". */
export function periodText({ from, to }: Period): string {
  // An empty `from` is dropped together with its dash, so such a period reads as its last day
  // alone.
  return [from, to]
    .filter(Boolean)
    .map((day) => formatDay(day))
    .join(" – ");
}

/**
 * A whole calendar month, counted from the current one: 0 is this month, -1 the last.
 */
function monthsFromNow(months: number): Period {
  const [year = 0, month = 0] = localDate().split("-").map(Number);
  // `month` counts from 1 but `dayOf` counts from 0, hence the `- 1` for the first day. Without it
  // the number means the following month, whose day 0 is the last day of the wanted one. On
  // 2026-01-15 with -1, `from` is month -1, day 1, or 2025-12-01, and `to` is month 0, day 0, or
  // 2025-12-31. Leap years need no case of their own.
  return { from: dayOf(year, month - 1 + months, 1), to: dayOf(year, month + months, 0) };
}

/**
 * A calendar year, from 1 January to 31 December; months count from 0 here, so 11 is December.
 */
export function yearFromNow(years: number): Period {
  const year = Number(localDate().slice(0, 4)) + years;
  return { from: dayOf(year, 0, 1), to: dayOf(year, 11, 31) };
}

/** Days and months beyond their range lead on into the next. */
function dayOf(year: number, month: number, day: number): string {
  // Built and read in UTC, both ways. With a local date, `toISOString` could land on the day
  // before or after, depending on the time zone.
  return new Date(Date.UTC(year, month, day)).toISOString().slice(0, 10);
}
