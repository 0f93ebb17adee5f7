// Document numbers: in order, without repeats, and never behind the numbers that people typed.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { allocateNextNumber, mergeNumberingDefaults, validateNumberingUpdate } from "./numbering.service.js";

/**
 * Overwrites the whole numbering column without validateNumberingUpdate. A document may name a
 * single key, since allocateNextNumber fills in the others through mergeNumberingDefaults.
 */
const store = (legalEntityId: number, numbering: object) =>
  database.legalEntity.update({ where: { id: legalEntityId }, data: { numbering } });

/**
 * Each call has its own transaction, so calls at the same moment queue for the company's row until
 * the one before them commits.
 */
const issue = (legalEntityId: number) =>
  database.$transaction((transaction) => allocateNextNumber(transaction, legalEntityId, "journalEntry"));

/**
 * Inserts the given numbers as they are and leaves the company's counter alone, which is how a
 * counter comes to lag behind its documents.
 */
const addJournals = (legalEntityId: number, entryNumbers: string[]) =>
  database.$transaction(
    entryNumbers.map((entryNumber) =>
      database.journalEntry.create({ data: { legalEntityId, entryNumber, postingDate: new Date() } }),
    ),
  );

test("writers at the same moment get numbers without gaps, and a refused posting gives its number back", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    // The throw rolls back the counter's update together with the transaction, wherever this one
    // falls in the queue.
    const refused = database.$transaction(async (transaction) => {
      await allocateNextNumber(transaction, legalEntityId, "journalEntry");
      throw new Error("refused");
    });
    const [, ...issued] = await Promise.allSettled([
      refused,
      ...Array.from({ length: 12 }, () => issue(legalEntityId)),
    ]);
    // A failed issue puts its reason in the list, so the comparison below shows what went wrong.
    const numbers = issued.map((outcome) => (outcome.status === "fulfilled" ? outcome.value : outcome.reason));
    // Sorting both sides as text makes the order of finishing irrelevant. Had the refused posting
    // kept its number, one of the twelve would be missing and JE-13 would appear.
    expect(numbers.sort()).toEqual(Array.from({ length: 12 }, (_, index) => `JE-${index + 1}`).sort());
  }));

test("a counter behind imported numbers jumps past them, but not past those that are no counters", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    await store(legalEntityId, { journalEntry: { prefix: "J_", next: 5 } });
    // J_5 is taken, so the highest counter is sought: J_0012 counts as 12, and the next is 13.
    // JX99 would match if the underscore acted as a LIKE wildcard; the run of twenty nines is
    // beyond the safe integers.
    await addJournals(legalEntityId, ["J_5", "J_9", "J_0012", "J_A7", "J_7B", "JX99", "J_99999999999999999999"]);
    expect([await issue(legalEntityId), await issue(legalEntityId)]).toEqual(["J_13", "J_14"]);
  }));

const current = mergeNumberingDefaults({ journalEntry: { prefix: "JE-", next: 10 } });

// A lower counter passes with a new prefix, as GL-1 does. The requested value is checked before
// the direction, so 2 ** 53, which counter() turns into 1, is reported as invalid and not as
// backwards.
test.each([
  { edit: { journalEntry: { next: 50 } }, outcome: "JE-50" },
  { edit: { journalEntry: { next: "12" } }, outcome: "JE-12" },
  { edit: { journalEntry: { prefix: "GL-", next: 1 } }, outcome: "GL-1" },
  { edit: { journalEntry: { prefix: "قيد/" } }, outcome: "قيد/10" },
  { edit: [], outcome: "NUMBERING_INVALID" },
  { edit: { journalEntry: 7 }, outcome: "NUMBERING_INVALID" },
  { edit: { journalEntry: { prefix: "-JE" } }, outcome: "NUMBERING_PREFIX_INVALID" },
  { edit: { journalEntry: { prefix: "J E" } }, outcome: "NUMBERING_PREFIX_INVALID" },
  { edit: { journalEntry: { prefix: "J".repeat(25) } }, outcome: "NUMBERING_PREFIX_INVALID" },
  { edit: { journalEntry: { next: 12.5 } }, outcome: "NUMBERING_NEXT_INVALID" },
  { edit: { journalEntry: { next: 2 ** 53 } }, outcome: "NUMBERING_NEXT_INVALID" },
  { edit: { journalEntry: { next: 9 } }, outcome: "NUMBERING_BACKWARDS" },
  { edit: { apBill: { prefix: "PAY-" } }, outcome: "NUMBERING_DUPLICATE_PREVIEW" },
  { edit: { journalEntry: { next: 20 } }, outcome: "NUMBERING_ALREADY_USED" },
])("the edit $edit gives $outcome", ({ edit, outcome }) =>
  inNewCompany({}, async ({ legalEntityId }) => {
    await addJournals(legalEntityId, ["JE-20"]);
    const result = await database
      .$transaction((transaction) => validateNumberingUpdate(transaction, legalEntityId, edit, current))
      .then(
        ({ journalEntry, ...others }) => {
          // A failure here still fails the test: the error handler beside it does not catch what
          // this one throws.
          expect(others.apBill).toEqual(current.apBill);
          return journalEntry.prefix + journalEntry.next;
        },
        (error) => error.code ?? error,
      );
    expect(result).toBe(outcome);
  }),
);
