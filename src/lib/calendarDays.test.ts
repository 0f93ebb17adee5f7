// What people type for a day, in the calendar they live by.
import { expect, test } from "vitest";
import { addMonths, daysOfMonth, parseDay } from "./calendarDays.js";

const near = "2026-12-26";
const english = "en-US";
const dari = "fa-AF-u-nu-latn";

test.each([
  ["5", english, "2026-12-05"],
  ["5/10", english, "2026-10-05"],
  ["5.10.27", english, "2027-10-05"],
  ["2026-10-05", english, "2026-10-05"],
  ["3 jan", english, "2026-01-03"],
  ["31/2", english, null],
  ["tomorrow", english, null],
  // The fifth day of Jadi 1405 is the 26th of December.
  ["5", dari, near],
  ["1405/10/5", dari, near],
  ["5 جدی", dari, near],
  ["26 dec 2026", dari, near],
  ["2026-12-26", dari, near],
])("%j in %s is %j", (typed, locale, day) => expect(parseDay(typed, locale, near)).toBe(day));

test("months have the lengths of their calendar", () => {
  expect(addMonths("2026-01-31", 1, english)).toBe("2026-02-28");
  expect([daysOfMonth(near, english).length, daysOfMonth(near, dari).length]).toEqual([31, 30]);
});
