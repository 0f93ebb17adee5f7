// Where fiscal years and months begin and end. Bounds are kept in UTC, whatever the company's zone: once stored, they never move.

export type FiscalCalendar = {
  /** False: fiscal years are calendar years. */
  useCustomFiscalYear: boolean | null;
  fiscalYearStartMonth: number | null;
  fiscalYearStartDay: number | null;
};

export type FiscalYearBounds = { start: Date; end: Date; label: string };

export function computeFiscalYearBounds(date: Date, calendar: FiscalCalendar): FiscalYearBounds {
  const year = date.getUTCFullYear();
  if (calendar.useCustomFiscalYear === false) {
    return { start: midnight(year, 1, 1), end: lastInstantBefore(midnight(year + 1, 1, 1)), label: String(year) };
  }
  const startYear = date < startOfYear(year, calendar) ? year - 1 : year;
  return {
    start: startOfYear(startYear, calendar),
    end: lastInstantBefore(startOfYear(startYear + 1, calendar)),
    label: `FY${startYear}`,
  };
}

export function periodNameForDate(date: Date): string {
  return date.toISOString().slice(0, 7);
}

export function computeMonthBounds(date: Date): { start: Date; end: Date } {
  const [year, month] = [date.getUTCFullYear(), date.getUTCMonth() + 1];
  return { start: midnight(year, month, 1), end: lastInstantBefore(midnight(year, month + 1, 1)) };
}

/** A start on 30 February is the month's last day, whichever that is in the year. */
function startOfYear(year: number, { fiscalYearStartMonth, fiscalYearStartDay }: FiscalCalendar): Date {
  const month = clamp(fiscalYearStartMonth || 3, 12);
  const daysInMonth = midnight(year, month + 1, 0).getUTCDate();
  return midnight(year, month, Math.min(clamp(fiscalYearStartDay || 21, 31), daysInMonth));
}

function midnight(year: number, month: number, day: number): Date {
  return new Date(Date.UTC(year, month - 1, day));
}

function lastInstantBefore(instant: Date): Date {
  return new Date(instant.getTime() - 1);
}

function clamp(value: number, highest: number): number {
  return Math.min(Math.max(Math.trunc(value), 1), highest);
}
