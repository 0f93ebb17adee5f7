// Which dates take postings: years, months and their locks, and the window around today.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { createBook } from "./book.service.js";
import { computeFiscalYearBounds } from "./fiscalCalendar.js";
import {
  assertPeriodUnlocked,
  assertPostingDateAllowed,
  listPeriodBookLocks,
  setPeriodLock,
} from "./period.service.js";
import { evaluatePostingDate } from "./postingDateWindow.js";

/**
 * The day may lie past the month's end, as 30 February does below.
 */
const custom = (month: number, day: number) => ({
  useCustomFiscalYear: true,
  fiscalYearStartMonth: month,
  fiscalYearStartDay: day,
});

// The label takes the year in which the fiscal year starts. A start on 30 February moves to the
// month's last day: the 29th in 2024 but the 28th in 2025, so FY2024 ends on 27 February 2025.
test.each([
  { calendar: custom(3, 21), date: "2024-03-20T12:00:00Z", label: "FY2023", start: "2023-03-21", end: "2024-03-20" },
  { calendar: custom(3, 21), date: "2024-03-21", label: "FY2024", start: "2024-03-21", end: "2025-03-20" },
  { calendar: custom(2, 30), date: "2024-02-28", label: "FY2023", start: "2023-02-28", end: "2024-02-28" },
  { calendar: custom(2, 30), date: "2024-02-29", label: "FY2024", start: "2024-02-29", end: "2025-02-27" },
  {
    calendar: { ...custom(3, 21), useCustomFiscalYear: false },
    date: "2024-07-01",
    label: "2024",
    start: "2024-01-01",
    end: "2024-12-31",
  },
])("$date lies in $label, from $start to $end", ({ calendar, date, label, start, end }) => {
  const bounds = computeFiscalYearBounds(new Date(date), calendar);
  // Both bounds belong to the year. Ending at the last millisecond keeps noon on 20 March inside
  // FY2023, with no gap before the next start.
  expect(bounds).toEqual({ label, start: new Date(start), end: new Date(`${end}T23:59:59.999Z`) });
});

/**
 * This is 00:30 on 11 March in Kabul, so the day differences below count from the 11th and not
 * from the 10th.
 */
const now = new Date("2024-03-10T20:00:00Z");

// Without a limit one day ahead is allowed. From 11 March back to 10 February is 30 days, as 2024
// has a 29 February. Limits are given as text, the form in which environment variables supply
// them, and null is refused, not taken as left out.
test.each([
  // In Kabul it is the eleventh already.
  { given: { date: "2024-03-12" }, outcome: 1 },
  { given: { date: "2024-03-13" }, outcome: "Posting date is 2 day(s) in the future." },
  { given: { date: "2024-03-12", maxFutureDays: "0" }, outcome: "Posting date is 1 day(s) in the future." },
  { given: { date: "2024-02-10", maxBackdateDays: "30" }, outcome: -30 },
  { given: { date: "2024-02-09", maxBackdateDays: "30" }, outcome: "Posting date is backdated 31 day(s)" },
  { given: { date: "2023-02-29" }, outcome: "Invalid date" },
  ...["1.5", "-1", "abc", null].map((maxFutureDays) => ({
    given: { date: "2024-03-11", maxFutureDays },
    outcome: "The future posting-date limit must be a non-negative whole number of days.",
  })),
])("with $given the window says $outcome", ({ given, outcome }) => {
  const verdict = () => evaluatePostingDate({ now, timezone: "Asia/Kabul", ...given });
  if (typeof outcome === "number") expect(verdict()).toEqual({ ok: true, deltaDays: outcome });
  else {
    // A refusal may be a verdict or a thrown error, and both end as a throw here. The expected
    // text need only be part of the message.
    expect(() => {
      const result = verdict();
      if (!result.ok) throw new Error(result.message);
    }).toThrow(outcome);
  }
});

test("the first postings into a month, all at once, make one year and one month", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    // All six may find no month at first. The company's lock in ensureFiscalYearForDate then lets
    // them through one by one, and the later ones find the rows of the first.
    const periods = await Promise.all(
      Array.from({ length: 6 }, () => assertPeriodUnlocked({ legalEntityId, date: "2024-05-31" })),
    );
    expect(new Set(periods.map(({ id, name }) => `${id} ${name}`)).size).toBe(1);
    expect(await database.fiscalYear.count()).toBe(1);
    // Three days ahead is beyond the default limit of one day, whatever the company's timezone.
    await expect(assertPostingDateAllowed({ date: new Date(Date.now() + 3 * 86_400_000) })).rejects.toMatchObject({
      code: "POSTING_DATE_NOT_ALLOWED",
    });
  }));

test("closed years and locked months hold for the primary book, and each parallel book has its own locks", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    const post = (date: string, book?: string) =>
      assertPeriodUnlocked({ date, book }).then(
        () => "open",
        (error) => error.message,
      );
    await createBook({ code: " ifrs ", name: "IFRS", basis: "ifrs" });
    // These two postings make both months and both fiscal years; setPeriodLock creates no month
    // and needs them to exist.
    await post("2024-03-10");
    await post("2024-04-10");
    await setPeriodLock({ periodName: "2024-04", isLocked: true });
    // This lock goes into a PeriodBookLock row, so the month's own flag, which serves the primary
    // book, stays open.
    await setPeriodLock({ periodName: "2024-03", isLocked: true, book: "IFRS" });
    await database.fiscalYear.updateMany({ where: { name: "FY2023" }, data: { isClosed: true } });

    expect(await post("2024-03-20")).toBe("Fiscal year FY2023 is closed");
    // The month belongs to both years; the closed one ends within it.
    expect(await post("2024-03-21")).toBe("open");
    expect(await post("2024-04-10")).toBe("Period 2024-04 is locked");
    expect(await post("2024-04-10", "IFRS")).toBe("open");
    // The date lies in the closed FY2023, but a closed year does not stop a parallel book; only
    // that book's own lock does.
    expect(await post("2024-03-10", "ifrs")).toBe("Period 2024-03 is locked for book IFRS");
    // An unknown book is refused and does not fall back to the primary one.
    expect(await post("2024-04-10", "TAX")).toBe("Accounting book not found");
    expect(await listPeriodBookLocks({ periodName: "2024-03" })).toMatchObject([
      { code: "PRIMARY", isLocked: false, lockedAt: null },
      { code: "IFRS", isLocked: true },
    ]);
    // January 2025 lies within FY2024, but no posting has made that month yet.
    await expect(setPeriodLock({ periodName: "2025-01", isLocked: true })).rejects.toMatchObject({ status: 404 });

    // With calendar years, June 2025 needs a year from 1 January, which would overlap FY2024 until
    // 20 March 2025.
    await database.legalEntity.update({ where: { id: legalEntityId }, data: { useCustomFiscalYear: false } });
    await expect(assertPeriodUnlocked({ date: "2025-06-01" })).rejects.toMatchObject({ code: "FISCAL_YEAR_OVERLAP" });
  }));

test("a month cannot be locked under a posting, nor a posting slip into a month locked meanwhile", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    // The month must be committed first: the lock requested from outside the transaction below
    // could not find it otherwise.
    await assertPeriodUnlocked({ date: "2024-05-01" });
    const events: string[] = [];
    await database.$transaction(async (transaction) => {
      await assertPeriodUnlocked({ legalEntityId, date: "2024-05-01", client: transaction });
      // Runs outside the transaction and waits for the shared lock on the month's row. Awaiting it
      // here would block, since that lock is released only when this transaction ends.
      const locking = setPeriodLock({ periodName: "2024-05", isLocked: true }).then(() => events.push("locked"));
      // Long enough for the lock to get ahead if nothing held it back; the events would then begin
      // with "locked".
      await new Promise((resolve) => setTimeout(resolve, 200));
      events.push("posted");
      locking.catch(() => events.push("failed"));
    });
    // The lock goes through only after the commit, so its event may arrive after the transaction
    // has returned.
    await expect.poll(() => events).toEqual(["posted", "locked"]);

    await setPeriodLock({ periodName: "2024-05", isLocked: false });
    const late = database.$transaction(async (transaction) => {
      // From here on, plain reads of this transaction show the month as open.
      await transaction.accountingPeriod.findMany();
      // Commits on its own, without waiting, because the plain read above holds no row lock.
      await setPeriodLock({ periodName: "2024-05", isLocked: true });
      // The locking read sees the month as last committed, although this transaction's own view
      // still shows it open.
      await assertPeriodUnlocked({ legalEntityId, date: "2024-05-01", client: transaction });
    });
    await expect(late).rejects.toThrow("Period 2024-05 is locked");
  }));
