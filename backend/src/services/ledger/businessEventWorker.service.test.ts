// Events reach the outside once they are certain: each from one process, and again and again until it worked.
import { afterEach, expect, test, vi } from "vitest";
import { database } from "../../database.js";
import { inNewCompany, type TestCompany } from "../../testing/company.js";
import { getEvents } from "../frame/audit.service.js";
import { appendBusinessEvent } from "./businessCommand.service.js";
import { processActiveDatabase, start, stop } from "./businessEventWorker.service.js";

// Stops the worker that the last test starts and restores the environment, so neither reaches into
// another test.
afterEach(() => {
  stop();
  vi.unstubAllEnvs();
});

const minute = 60_000;
const newEvent = ({ legalEntityId, actorUserId }: TestCompany) =>
  appendBusinessEvent(database, {
    ...{ legalEntityId, actorUserId, action: "sales.order.approved", sourceType: "salesOrder", sourceId: 12 },
  });
const read = (id: number) => database.businessEvent.findUniqueOrThrow({ where: { id } });

test("a delivered event stands in the audit trail and is never delivered again", () =>
  inNewCompany({}, async (company) => {
    const { id } = await newEvent(company);

    expect(await processActiveDatabase()).toEqual([{ id, delivered: true }]);
    expect(await processActiveDatabase()).toEqual([]);

    expect(await read(id)).toMatchObject({ attempts: 1, leaseToken: null, lastError: null });
    // The audit trail holds the document's id as text, "12" for 12, and points back to the event
    // through its details.
    const mirrored = await getEvents({ area: "businessWorkflow", actorId: company.actorUserId });
    expect(mirrored).toMatchObject([{ entityType: "salesOrder", entityId: "12", details: { businessEventId: id } }]);
  }));

// The wait is 2 to the power of the attempts made, in seconds, and at most an hour. The first
// failure gives 2, the eleventh 2048; the twelfth would give 4096 and is cut to 3600.
test.each([
  { earlierAttempts: 0, waitSeconds: 2 },
  { earlierAttempts: 10, waitSeconds: 2048 },
  { earlierAttempts: 11, waitSeconds: 3600 },
  { earlierAttempts: 1000, waitSeconds: 3600 },
])("after $earlierAttempts failures and one more, the next try waits $waitSeconds s", (given) =>
  inNewCompany({}, async (company) => {
    const { id } = await newEvent(company);
    // Sets the count directly instead of failing that many times.
    await database.businessEvent.update({ where: { id }, data: { attempts: given.earlierAttempts } });

    // The message is longer than what is kept: 1000 of its 2000 characters are expected in
    // lastError.
    const deliver = async () => {
      throw new Error("x".repeat(2000));
    };
    expect(await processActiveDatabase({ deliver })).toEqual([{ id, delivered: false }]);

    const { nextAttemptAt, lastError, deliveredAt } = await read(id);
    // A precision of -1 allows a difference of less than 5 seconds, which covers the time that the
    // test itself takes.
    expect((nextAttemptAt.getTime() - Date.now()) / 1000).toBeCloseTo(given.waitSeconds, -1);
    expect([lastError?.length, deliveredAt]).toEqual([1000, null]);
    // The event is still undelivered but not due yet, so a run that could deliver it finds
    // nothing.
    expect(await processActiveDatabase()).toEqual([]);
  }),
);

test("of two processes at once, one delivers each event", () =>
  inNewCompany({}, async (company) => {
    const ids = [(await newEvent(company)).id, (await newEvent(company)).id, (await newEvent(company)).id];
    const delivered: number[] = [];
    const deliver = async ({ id }: { id: number }) => void delivered.push(id);

    // Three runs compete for three events. An event delivered twice would make the list longer
    // than the ids, and one left out would make it shorter.
    await Promise.all([1, 2, 3].map(() => processActiveDatabase({ deliver })));

    expect(delivered.sort()).toEqual(ids);
  }));

test("an event whose process died is taken over, and the late one no longer decides", () =>
  inNewCompany({}, async (company) => {
    const { id } = await newEvent(company);
    // One second past five minutes from now. The event is still held at the present time, but may
    // be taken over at this one.
    const later = new Date(Date.now() + 5 * minute + 1000);
    // The other two runs happen inside the first one's delivery, while it still holds the event.
    // The first then fails, after the takeover has already succeeded.
    const dying = processActiveDatabase({
      deliver: async () => {
        expect(await processActiveDatabase()).toEqual([]);
        expect(await processActiveDatabase({ now: later })).toEqual([{ id, delivered: true }]);
        throw new Error("Too late");
      },
    });

    expect(await dying).toEqual([{ id, delivered: false }]);
    // Both takes count as attempts, but the late failure leaves no error and does not undo the
    // delivery.
    expect(await read(id)).toMatchObject({ attempts: 2, lastError: null, deliveredAt: expect.any(Date) });
  }));

// Only "1" is shown to switch the worker off; "true" leaves it running.
test.each([
  { disabled: "1", works: false },
  { disabled: "true", works: true },
])("with BUSINESS_EVENT_WORKER_DISABLED=$disabled the worker runs: $works", ({ disabled, works }) =>
  inNewCompany({}, async (company) => {
    const { id } = await newEvent(company);
    vi.stubEnv("BUSINESS_EVENT_WORKER_DISABLED", disabled);

    // Started twice on purpose: the event must still show a single attempt.
    start();
    start();

    // A running worker gets up to 20 seconds to make its attempt. For a disabled one, the wait
    // must run out after 300 milliseconds, and that rejection is the expected result.
    const worked = vi.waitFor(async () => expect((await read(id)).attempts).toBe(1), { timeout: works ? 20_000 : 300 });
    await (works ? worked : expect(worked).rejects.toThrow());
  }),
);
