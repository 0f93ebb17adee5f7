// Who gets which notice, once, and what each person finds in the inbox.
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany, type TestCompany } from "../../testing/company.js";
import { type NewPersonOptions, newPerson } from "../../testing/people.js";
import { requestsIn } from "../../testing/requests.js";
import { dueReminders, enqueue, fromEvent } from "./businessNotification.service.js";
import { hasCurrentBookAccess } from "./businessNotificationAccess.service.js";

/**
 * Exercises the notice inbox against the database: who gets a notice, that a repeated occasion
 * adds none, what the inbox routes answer, and how reminders and business events become notices.
 * Each case works in a company given to it by inNewCompany, with people made for it, so it can
 * expect exact counts. Some steps call the service directly and others go through requests as a
 * certain person.
 */
const wishes = (notifications: object) => ({ preferences: { notifications } });
const stockKeeper = { role: "office", privileges: ["inventory.manage"] };

// Saying nothing has opposite results: lowStock goes only to those who asked, invoiceOverdue to
// those who have not declined. A wish does not replace the privilege, as the third row shows.
test.each<[string, NewPersonOptions, "lowStock" | "invoiceOverdue", boolean]>([
  ["who may see stock and asked for it", { ...stockKeeper, user: wishes({ lowStock: true }) }, "lowStock", true],
  ["who may see stock and never asked", stockKeeper, "lowStock", false],
  ["who may not see stock", { role: "office", privileges: [], user: wishes({ lowStock: true }) }, "lowStock", false],
  ["who may see invoices and said nothing", { privileges: ["reports.view"] }, "invoiceOverdue", true],
  ["who declined", { privileges: ["reports.view"], user: wishes({ overdueInvoices: false }) }, "invoiceOverdue", false],
  ["who has left", { privileges: ["reports.view"], user: { isActive: false } }, "invoiceOverdue", false],
])("somebody %s: %o gets %s: %s", (_who, options, kind, isTold) =>
  inNewCompany({}, async (company) => {
    // The options come last, so a role in the table wins over "custom".
    const { person } = await requestsIn(company, { role: "custom", ...options });
    const notice = { legalEntityId: company.legalEntityId, userId: person.id, kind, dedupeKey: randomUUID() };
    expect((await enqueue(database, notice)) !== null).toBe(isTold);
  }),
);

test("a book with a password tells only whoever has it open on a device in use", () =>
  inNewCompany({}, async (company) => {
    const { bookId, legalEntityId } = company;
    const { person } = await requestsIn(company, {});
    const { id: userId, sessionId } = person;
    const hasAccess = () => hasCurrentBookAccess(database, { legalEntityId, userId });
    expect(await hasAccess()).toBe(true);
    // No password is ever entered in this test; the unlock session is written directly below.
    await database.accountingBook.update({ where: { id: bookId }, data: { passwordHash: "locked" } });
    expect(await hasAccess()).toBe(false);
    const now = new Date();
    const times = { unlockedAt: now, lastActivityAt: now, expiresAt: new Date(now.getTime() + 60_000) };
    // Tied to the person's own login session and valid for another minute, so the refusal at the
    // end cannot come from expiry.
    await database.bookUnlockSession.create({ data: { bookId, userId, sessionId, ...times } });
    expect(await hasAccess()).toBe(true);
    // Locking the app on that device is enough to close the book, though the unlock session is
    // still there.
    await database.userSession.updateMany({ where: { sessionId }, data: { appLockedAt: new Date() } });
    expect(await hasAccess()).toBe(false);
  }));

test("told twice of one occasion, a person has one notice, which stays read", () =>
  inNewCompany({}, async (company) => {
    const { ask, person } = await requestsIn(company, {});
    const other = await requestsIn(company, {});
    const tell = (dedupeKey: string, kind = "approval" as const) =>
      enqueue(database, { legalEntityId: company.legalEntityId, userId: person.id, kind, dedupeKey });
    // The two calls for "a" run at once, so they also try the race: the unique key lets one row in
    // and both calls return it. With "b" that makes two notices.
    const [first] = await Promise.all([tell("a"), tell("a"), tell("b")]);
    // One character more than the 191 a key may have.
    await expect(tell("x".repeat(192))).rejects.toMatchObject({ status: 400 });

    const path = `/notifications/${first?.id}`;
    // The update is bound to the reader's own id, so somebody else's notice counts as not found.
    expect((await other.ask("patch", path, { read: true })).status).toBe(404);
    expect((await ask("patch", path, { read: "true" })).body.message).toBe("read must be true or false");
    expect((await ask("patch", path, { read: true })).body).toEqual({ ok: true });
    // A repeat inserts nothing and returns the stored row, with its readAt untouched.
    expect((await tell("a"))?.readAt).not.toBeNull();

    // Only "b" is still unread. Here total follows the filter, while unread counts the whole inbox
    // in either case.
    expect((await ask("get", "/notifications?unread=true&pageSize=1")).body).toMatchObject({
      ...{ total: 1, unread: 1, page: 1, pageSize: 1 },
      rows: [{ kind: "approval", title: "An approval needs your attention", readAt: null }],
    });
    expect((await ask("get", "/notifications")).body).toMatchObject({ total: 2, unread: 1 });
    expect((await other.ask("get", "/notifications")).body).toMatchObject({ total: 0, unread: 0, rows: [] });
    // Just past each limit: at most 100 rows a page, and pages from 1 to 10000.
    for (const query of ["pageSize=101", "page=0", "page=10001", "page=x"]) {
      expect((await ask("get", `/notifications?${query}`)).status).toBe(400);
    }
  }));

test("a reminder comes once, when it is due, for an activity that is still as it was", () =>
  inNewCompany({}, async (company) => {
    const { id: userId } = await newPerson({ organizationId: company.organizationId });
    const due = await newActivity(company, userId);
    // This and the next three each miss one condition: the version has moved on, the activity is
    // completed, it is assigned to somebody else, or the reminder is not due for another minute.
    await newActivity(company, userId, { version: 2 });
    await newActivity(company, userId, { status: "completed" });
    await newActivity(company, company.actorUserId);
    await newActivity(company, userId, {}, new Date(Date.now() + 60_000));
    // The calls run one after the other. The second finds the notice stored under the reminder's
    // key and so has nothing due.
    expect([await dueReminders(), await dueReminders()]).toEqual([1, 0]);
    const notices = await database.businessNotification.findMany({ where: { userId } });
    // Matching an array also compares its length, so this proves there is no second notice.
    expect(notices).toMatchObject([{ kind: "reminder", sourceType: "activity", sourceId: due }]);

    /** With a reminder for this person, set when the activity had version 1. */
    async function newActivity(
      { legalEntityId }: TestCompany,
      assignedUserId: number,
      changes = {},
      dueAt = new Date(Date.now() - 1000),
    ) {
      const reminders = { create: { legalEntityId, userId, activityVersion: 1, dueAt } };
      // The changes come last to override the defaults, while the reminder keeps activityVersion
      // 1.
      const data = { legalEntityId, title: "Call", assignedUserId, reminders, ...changes };
      return (await database.activity.create({ data })).id;
    }
  }));

test("whoever looks after a record hears what others do with it, and nothing of their own work", () =>
  inNewCompany({}, async ({ legalEntityId, organizationId, actorUserId }) => {
    const { id: assignedUserId } = await newPerson({ organizationId });
    // Events call it "task", but its owner is looked up among the activities.
    const task = await database.activity.create({ data: { legalEntityId, title: "Count the stock", assignedUserId } });
    const happened = (by: number, sourceType = "task") =>
      database.businessEvent.create({
        data: { legalEntityId, actorUserId: by, action: "updated", sourceType, sourceId: task.id },
      });
    expect(await fromEvent(await happened(actorUserId))).toMatchObject({ userId: assignedUserId, kind: "assigned" });
    expect(await fromEvent(await happened(assignedUserId))).toBeNull();
    // The id is still that of the task, but no owner is known for the type "invoice", so nobody is
    // told.
    expect(await fromEvent(await happened(actorUserId, "invoice"))).toBeNull();
  }));
