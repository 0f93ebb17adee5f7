// Company days in zones whose days are not like the server's.
import { expect, test } from "vitest";
import {
  accountingDateKey,
  addCalendarMonths,
  resolveAccountingDateRange,
  startOfAccountingDate,
  timezoneFromPolicy,
} from "./accountingDate.service.js";

// Kabul is 4:30 ahead of UTC, so its 1 April begins at 19:30 UTC on 31 March. The two New York
// days begin 23 hours apart, which adding a fixed 24 hours would get wrong.
test.each([
  { timezone: "Asia/Kabul", key: "2024-04-01", start: "2024-03-31T19:30:00.000Z" },
  // The clocks go forward on the tenth, so that day has 23 hours.
  { timezone: "America/New_York", key: "2024-03-10", start: "2024-03-10T05:00:00.000Z" },
  { timezone: "America/New_York", key: "2024-03-11", start: "2024-03-11T04:00:00.000Z" },
  { timezone: "Pacific/Apia", key: "2011-12-31", start: "2011-12-30T10:00:00.000Z" },
])("in $timezone the day $key begins at $start", ({ timezone, key, start }) => {
  expect(startOfAccountingDate(key, timezone).toISOString()).toBe(start);
});

// The first value looks like a day and fails as one that the calendar lacks; the second does not,
// so it is read as an instant and gets the other message.
test.each([
  { value: "2023-02-29", refusal: "toDate must be a valid YYYY-MM-DD accounting date" },
  { value: "invoice 12", refusal: "toDate must be a valid date" },
  { value: "2024-03-04", timezone: "Mars/Olympus", refusal: "A valid IANA company timezone is required" },
  { value: "2024-03-04", fromDate: "2024-03-05", refusal: "fromDate must be on or before toDate" },
])("a range to $value is refused: $refusal", ({ value, refusal, ...rest }) => {
  expect(() => resolveAccountingDateRange({ toDate: value, ...rest })).toThrow(refusal);
});

test("a range covers the company's whole days, also beside a day that the zone skipped", () => {
  // The spaces around the second date are trimmed before the keys are compared, so this is a range
  // of one day.
  const kabul = resolveAccountingDateRange({ fromDate: "2024-03-31", toDate: " 2024-03-31 ", timezone: "Asia/Kabul" });
  expect(kabul.startInclusive?.toISOString()).toBe("2024-03-30T19:30:00.000Z");
  expect(kabul.endInclusive.toISOString()).toBe("2024-03-31T19:29:59.999Z");
  expect(accountingDateKey("2024-03-04T20:00:00Z", "Asia/Kabul")).toBe("2024-03-05");

  expect(() => startOfAccountingDate("2011-12-30", "Pacific/Apia")).toThrow("2011-12-30 does not exist");
  // The end of the 29th is looked up as the start of the 30th, which Apia skipped. That search
  // must accept a missing day and land on the 31st, while asking for the 30th itself throws.
  const apia = resolveAccountingDateRange({ toDate: "2011-12-29", timezone: "Pacific/Apia" });
  expect(apia.endExclusive.toISOString()).toBe("2011-12-30T10:00:00.000Z");
});

test("months keep their day where they can, and an unknown stored zone is the default one", () => {
  expect(addCalendarMonths("2024-01-31", 1)).toBe("2024-02-29");
  // Twelve months back is February 2023, whose last day is the 28th, so the 29th is cut down to
  // it.
  expect(addCalendarMonths("2024-02-29", -12)).toBe("2023-02-28");
  expect(timezoneFromPolicy({ sections: { regional: { timezone: "Nowhere/Town" } } })).toBe("Asia/Kabul");
});
