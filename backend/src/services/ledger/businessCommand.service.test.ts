// Actions on documents: whatever a client repeats, and however many ask at once, the work is done once and told of once.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { conflict, forbidden } from "../../errors.js";
import { inNewCompany, type TestCompany } from "../../testing/company.js";
import { appendBusinessEvent, type BusinessCommandContext, runBusinessCommand } from "./businessCommand.service.js";

const approval = ({ legalEntityId, actorUserId }: TestCompany): BusinessCommandContext => ({
  ...{ legalEntityId, actorUserId, action: "sales.order.approved", sourceType: "salesOrder", sourceId: 12 },
});
/**
 * Exactly the longest key that is accepted. One more character is refused, while blanks around it
 * are trimmed before its length is checked.
 */
const key = "a".repeat(200);

// Each row changes some fields of a second command sent after the first. "first" means that the
// stored answer came back, "second" that the work ran. The document and action alone identify a
// command, so a new key or another input for order 12 still gives "first". A known key is
// stricter: with total 2 instead of 1, or order 13 instead of 12, its request hash differs and it
// ends in a conflict.
test.each<{ next: Partial<BusinessCommandContext>; outcome: string }>([
  { next: {}, outcome: "first" },
  { next: { input: { total: 2 } }, outcome: "first" },
  { next: { idempotencyKey: "new", input: { total: 2 } }, outcome: "first" },
  { next: { idempotencyKey: ` ${key} `, input: { total: 1 } }, outcome: "first" },
  { next: { idempotencyKey: key, input: { total: 2 } }, outcome: "CONFLICT" },
  { next: { idempotencyKey: key, input: { total: 1 }, sourceId: 13 }, outcome: "CONFLICT" },
  { next: { sourceId: 13 }, outcome: "second" },
  { next: { idempotencyKey: " " }, outcome: "VALIDATION_FAILED" },
  { next: { idempotencyKey: `${key}a` }, outcome: "VALIDATION_FAILED" },
  { next: { sourceId: 1.5 }, outcome: "VALIDATION_FAILED" },
  { next: { action: "sales order" }, outcome: "VALIDATION_FAILED" },
  { next: { actorUserId: 999_999_999 }, outcome: "NOT_FOUND" },
  { next: { legalEntityId: 999_999_999 }, outcome: "NOT_FOUND" },
  {
    next: {
      // Permission is checked before the stored answer is looked up, so even a repeat is refused
      // once the right is gone.
      authorize: async () => {
        throw forbidden("No longer yours");
      },
    },
    outcome: "FORBIDDEN",
  },
])("after an approval, $next gives $outcome", ({ next, outcome }) =>
  inNewCompany({}, async (company) => {
    const first = { ...approval(company), idempotencyKey: key, input: { total: 1 } };
    await runBusinessCommand(first, async () => "first");

    // The spread starts from a fresh approval without key or input, so a row that gives no key
    // sends none.
    const answer = runBusinessCommand({ ...approval(company), ...next }, async () => "second");

    expect(await answer.catch((error) => error.code)).toBe(outcome);
    // A refusal or a repeated answer adds no event. Only work that really ran brings the count to
    // 2.
    expect(await database.businessEvent.count()).toBe(outcome === "second" ? 2 : 1);
  }),
);

test("ten requests at once do the work once, and all get its answer as JSON", () =>
  inNewCompany({}, async (company) => {
    // Counted outside the database, so a rollback could not hide a second run.
    let runs = 0;
    const approve = () =>
      runBusinessCommand({ ...approval(company), idempotencyKey: "once" }, async () => {
        runs += 1;
        return { approvedAt: new Date(0), run: runs };
      });

    const answers = await Promise.all(Array.from({ length: 10 }, approve));

    // The caller whose work ran gets the date as text too, because its result passes through JSON
    // before it is returned, just like the stored one.
    expect(answers).toEqual(Array(10).fill({ approvedAt: "1970-01-01T00:00:00.000Z", run: 1 }));
    // The literal key pins the digest. If its form changed, commands already stored would no
    // longer be found and their work would run again.
    expect(await database.businessCommand.findMany()).toMatchObject([
      // printf %s '["source","sales.order.approved","salesOrder",12]' | sha256sum
      { commandKey: "83e14771eebc62c5c50636b98944f34ba4d7907dcff358d4c2e16686404ef0fc", result: { run: 1 } },
    ]);
    // One event for ten requests, since it is appended only when no earlier command was found. It
    // is merely written here, not yet delivered.
    expect(await database.businessEvent.findMany()).toMatchObject([
      { action: "sales.order.approved", result: { run: 1 }, attempts: 0, deliveredAt: null },
    ]);
  }));

test("work that fails leaves nothing behind, and may be tried again", () =>
  inNewCompany({}, async (company) => {
    // The event is written first and the failure comes after it, so the count of 0 below shows
    // that the rollback takes the event along.
    const failing = runBusinessCommand(approval(company), async (transaction) => {
      await appendBusinessEvent(transaction, { ...approval(company), action: "stock.reserved" });
      throw conflict("Out of stock");
    });
    await expect(failing).rejects.toThrow("Out of stock");
    expect(await database.businessEvent.count()).toBe(0);

    // Work that returns undefined answers null, as JSON has no undefined.
    expect(await runBusinessCommand(approval(company), async () => undefined)).toBeNull();
  }));

test("an event of another company's book is refused", () =>
  inNewCompany({}, (other) =>
    inNewCompany({}, async () => {
      // The inner company is the current one while the event names the outer one. The mismatch is
      // refused before anything is written.
      await expect(appendBusinessEvent(database, approval(other))).rejects.toMatchObject({ status: 404 });
    }),
  ));
