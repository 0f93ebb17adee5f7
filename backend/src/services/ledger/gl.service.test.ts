// Journals on their way into the ledger: what is refused, what a refusal leaves behind, and several people at once.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { accountBalance, accountId, inNewCompany, type TestCompany } from "../../testing/company.js";
import { createJournal, createJournalsAtomically, postJournal } from "./gl.service.js";
import type { JournalInput, JournalLineInput } from "./journalInput.js";

const codeOf = (error: { code?: string; message: string }) => error.code ?? error.message;

/** Cash against sales, with whatever the test adds. */
async function sale(amount: unknown, other: Partial<JournalInput> = {}, tags: Partial<JournalLineInput> = {}) {
  const [cash, sales] = await Promise.all([accountId("1000"), accountId("4000")]);
  return {
    postNow: true,
    lines: [
      { accountId: cash, debit: amount, ...tags },
      { accountId: sales, credit: amount, ...tags },
    ],
    ...other,
  } satisfies JournalInput;
}

const issuedNumbers = async (legalEntityId: number) => {
  const company = await database.legalEntity.findFirstOrThrow({ where: { id: legalEntityId } });
  return (company.numbering as { journalEntry: { next: number } }).journalEntry.next - 1;
};

test.each<{ refused: string; with: (company: TestCompany) => Promise<JournalInput>; code: string }>([
  { refused: "one line", with: async () => ({ lines: (await sale(1)).lines.slice(1) }), code: "VALIDATION_FAILED" },
  { refused: "a third decimal", with: () => sale("0.005"), code: "CURRENCY_PRECISION_UNSUPPORTED" },
  {
    refused: "the reserved reference",
    with: () => sale(1, { referenceType: " YearEndClosing" }),
    code: "RESERVED_REFERENCE_TYPE",
  },
  { refused: "no such currency", with: () => sale(1, {}, { currencyId: 1.5 }), code: "JOURNAL_CURRENCY_INVALID" },
  {
    refused: "a foreign currency without its rate",
    with: ({ currencyIds }) => sale(1, {}, { currencyId: currencyIds.AFN }),
    code: "JOURNAL_FX_RATE_REQUIRED",
  },
  { refused: "a book of nobody", with: () => sale(1, { book: "TAX" }), code: "NOT_FOUND" },
  {
    refused: "a day that does not exist",
    with: () => sale(1, { postingDate: "2026-02-30" }),
    code: "VALIDATION_FAILED",
  },
  { refused: "a locked month", with: () => sale(1, { postingDate: "2025-12-31" }), code: "CONFLICT" },
  {
    refused: "next week",
    with: () => sale(1, { postingDate: new Date(Date.now() + 7 * 86_400_000) }),
    code: "POSTING_DATE_NOT_ALLOWED",
  },
  {
    refused: "a customer of another company",
    with: () => sale(1, {}, { customerId: 1 }),
    code: "RELATED_ENTITY_NOT_FOUND",
  },
  {
    refused: "an account of another company",
    with: async () => {
      const foreign = await inNewCompany({}, () => accountId("1000"));
      const journal = await sale(1);
      return { ...journal, lines: [{ accountId: foreign, debit: 1 }, ...journal.lines.slice(1)] };
    },
    code: "VALIDATION_FAILED",
  },
])("a journal with $refused is refused and takes no number", ({ with: journal, code }) =>
  inNewCompany({ lockedMonth: "2025-12" }, async (company) => {
    await expect(createJournal(await journal(company)).then(() => "posted", codeOf)).resolves.toBe(code);
    expect(await database.journalEntry.count()).toBe(0);
    expect(await issuedNumbers(company.legalEntityId)).toBe(0);
  }),
);

test("eight people posting at once get eight numbers and one right balance", () =>
  inNewCompany({}, async ({ currencyIds, organizationId, actorUserId }) => {
    const journals = await Promise.all(
      Array.from({ length: 8 }, async () => createJournal(await sale("0.10", { actorUserId }))),
    );
    expect(journals.map(({ entryNumber }) => entryNumber).sort()).toEqual(
      [1, 2, 3, 4, 5, 6, 7, 8].map((n) => `JE-${n}`),
    );
    expect(journals[0]).toMatchObject({
      status: "posted",
      createdById: actorUserId,
      lines: [{ account: { code: "1000" } }, {}],
    });
    expect(journals[0]?.lines[0]?.currencyId).toBe(currencyIds.USD);
    expect(await accountBalance(await accountId("1000"))).toBeCloseTo(0.8, 10);
    expect(
      await database.businessEvent.count({ where: { action: "journal.posted", legalEntity: { organizationId } } }),
    ).toBe(8);
  }));

test("a draft posts once, and only in an open month", () =>
  inNewCompany({ lockedMonth: "2025-12" }, async ({ actorUserId }) => {
    const draft = await createJournal(await sale(5, { postNow: false, autoReverseDate: "2026-02-01" }));
    expect(await accountBalance(await accountId("1000"))).toBe(0);
    const posted = await Promise.all([1, 2].map(() => postJournal({ id: draft.id, actorUserId })));
    expect(posted.map(({ status }) => status)).toEqual(["posted", "posted"]);
    expect(await accountBalance(await accountId("1000"))).toBe(5);
    expect(await database.businessEvent.count({ where: { sourceId: draft.id } })).toBe(1);

    const late = await createJournal(await sale(5, { postNow: false, postingDate: "2025-12-31" }));
    await expect(postJournal({ id: late.id })).rejects.toThrow("Period 2025-12 is locked");
  }));

test("of several journals written together, one refusal leaves none", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    const good = { ...(await sale(5)), legalEntityId };
    await expect(createJournalsAtomically([good, { ...good, book: "TAX" }])).rejects.toMatchObject({ status: 404 });
    expect(await database.journalEntry.count()).toBe(0);
    expect((await createJournalsAtomically([good, good])).map(({ entryNumber }) => entryNumber)).toEqual([
      "JE-1",
      "JE-2",
    ]);
  }));
