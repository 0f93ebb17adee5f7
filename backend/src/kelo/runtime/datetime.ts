// Calendar days and instants as checked text. Nothing is moved to a neighbouring day: 29 February 2023 is refused.
import { ruleFailure } from "./failure.js";

const dayForm = /^(?!0000)\d{4}-\d{2}-\d{2}$/;
/**
 * Seconds and a zone are required, and a fraction may have one to three digits. Ranges are not
 * checked here: hour 99 has the right form and is refused further down.
 */
const instantForm = /^(\d{4}-\d{2}-\d{2})T(\d{2}):(\d{2}):(\d{2})(?:\.(\d{1,3}))?(?:Z|([+-])(\d{2}):(\d{2}))$/;

export const datetime = Object.freeze({
  /** Gives the day back unchanged. */
  date(text: string): string {
    midnight(text);
    return text;
  },

  /** The same moment in UTC, to the millisecond. */
  instant(text: string): string {
    const parts = typeof text === "string" ? instantForm.exec(text) : null;
    if (!parts) {
      throw refused(
        "Use an ISO instant with seconds and an explicit Z or numeric offset; up to millisecond precision.",
      );
    }
    const [, day = "", hour, minute, second, fraction = "", sign, offsetHour = 0, offsetMinute = 0] = parts;
    const start = midnight(day);
    const clock = [hour, minute, second, offsetHour, offsetMinute].map(Number);
    const [hours = 0, minutes = 0, seconds = 0, offsetHours = 0, offsetMinutes = 0] = clock;
    if (hours > 23 || minutes > 59 || seconds > 59 || offsetHours > 23 || offsetMinutes > 59) {
      throw refused("Invalid instant time or offset.");
    }
    const offset = (offsetHours * 60 + offsetMinutes) * (sign === "-" ? -1 : 1);
    // An offset east of UTC is taken away, so the sum may be negative and reach into the day
    // before: 2024-01-01T00:30:00+02:00 is 30 - 120 = -90 minutes and gives
    // 2023-12-31T22:30:00.000Z. The fraction is filled up on the right, as .5 means 500
    // milliseconds.
    const sinceMidnight = ((hours * 60 + minutes - offset) * 60 + seconds) * 1000 + Number(fraction.padEnd(3, "0"));
    const moment = new Date(start + sinceMidnight).toISOString();
    // Years beyond four digits are written with a sign.
    if (!/^(?!0000)\d{4}-/.test(moment)) throw refused("Instant is outside years 0001 through 9999.");
    return moment;
  },
});

function midnight(text: string): number {
  if (typeof text !== "string" || !dayForm.test(text)) {
    throw refused("Use a date-only string YYYY-MM-DD with year 0001 through 9999.");
  }
  const day = new Date(`${text}T00:00:00.000Z`);
  // A day that does not exist either fails to parse or comes out as another day, which the
  // comparison with the text catches. The NaN test must come first, because `toISOString` throws
  // on an invalid date.
  if (Number.isNaN(day.getTime()) || day.toISOString().slice(0, 10) !== text) throw refused("Invalid calendar date.");
  return day.getTime();
}

const refused = (message: string) => ruleFailure("KELO_DATETIME", message);
