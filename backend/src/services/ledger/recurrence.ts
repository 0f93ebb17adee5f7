// When something that repeats comes round again.
import { badRequest } from "../../errors.js";
import { addCalendarDays, addCalendarMonths } from "./accountingDate.service.js";

export const FREQUENCIES = ["daily", "weekly", "monthly", "quarterly", "yearly"] as const;
export type Frequency = (typeof FREQUENCIES)[number];

export function readFrequency(value: unknown): Frequency {
  const frequency = FREQUENCIES.find((name) => name === value);
  if (!frequency) throw badRequest(`frequency must be one of ${FREQUENCIES.join(", ")}`);
  return frequency;
}

/** Each occurrence counts from the one before: what began on the 31st stays on the 28th after a February. */
export function computeNextRunDate(day: string, frequency: Frequency, interval: number): string {
  switch (frequency) {
    case "daily":
      return addCalendarDays(day, interval);
    case "weekly":
      return addCalendarDays(day, 7 * interval);
    case "monthly":
      return addCalendarMonths(day, interval);
    case "quarterly":
      return addCalendarMonths(day, 3 * interval);
    case "yearly":
      return addCalendarMonths(day, 12 * interval);
  }
}
