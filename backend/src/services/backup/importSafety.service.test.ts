// What an import may bring, and that nothing is applied before there is a way back.
import { expect, test } from "vitest";
import {
  looksLikeFormula,
  parseImportContent,
  previewDiff,
  runStagedImport,
  stageRows,
} from "./importSafety.service.js";

// The number pattern must match the whole text after leading blanks are cut, so a lone "-" and
// "-42 " with its trailing blank count as formulas. The last case is a real number, which is never
// one.
test.each([
  ["=1", true],
  [" +1", true],
  ["@x", true],
  ["-a", true],
  ["-", true],
  ["-42 ", true],
  ["-42,5", false],
  ["-42.5", false],
  ["a=1", false],
  [-42, false],
])("%j is a formula: %s", (cell, expected) => {
  expect(looksLikeFormula(cell)).toBe(expected);
});

test("all rows are looked at, and each refusal names its row", () => {
  const validateRow = (row: { amount: number }) => {
    if (row.amount < 0) throw new Error("Less than nothing");
  };
  // Row 2 is refused by validateRow and row 3 by the formula check, where memo is the second value
  // and so column 2. Row 4 still passes, which shows that a refusal does not end the loop.
  const rows = [{ amount: 1 }, { amount: -1 }, { amount: 2, memo: "=1" }, { amount: 3 }];
  expect(stageRows(rows, { validateRow })).toMatchObject({
    ok: false,
    validRows: [{ amount: 1 }, { amount: 3 }],
    errors: [
      { row: 2, message: "Less than nothing" },
      { row: 3, message: "Row 3, column 2 contains a spreadsheet formula." },
    ],
  });
  expect(() => stageRows(rows, { maxRows: 3 })).toThrow("Import has 4 rows; maximum is 3.");
});

test("nothing is applied without a restore point, and nothing at all in a dry run", async () => {
  const done: string[] = [];
  const staged = {
    ...{ kind: "test", rows: [{ id: 1 }] },
    createRestorePoint: async () => done.push("saved"),
    apply: () => done.push("applied"),
  };
  await runStagedImport({ ...staged, dryRun: true });
  // A refused row makes the run resolve with ok false rather than reject, so only the empty list
  // shows that nothing ran.
  await runStagedImport({ ...staged, rows: [{ id: "=1" }] });
  expect(done).toEqual([]);
  const broken = async () => Promise.reject(new Error("disk full"));
  await expect(runStagedImport({ ...staged, createRestorePoint: broken })).rejects.toThrow("disk full");
  expect(done).toEqual([]);
  // Each push returns the new length of the list, so restorePoint 1 and applied 2 prove the order
  // of the two steps.
  expect(await runStagedImport(staged)).toMatchObject({ ok: true, restorePoint: 1, applied: 2 });
});

test("a slow reader is refused, also one that let nobody else work", async () => {
  const slow = () => new Promise(() => undefined);
  // This blocks the event loop for 40 ms, so the 20 ms timer cannot fire in time and only the
  // later look at the clock refuses it.
  const busy = () => {
    for (const end = Date.now() + 40; Date.now() < end; );
  };
  for (const parse of [slow, busy]) {
    await expect(parseImportContent("x", parse, { maxParseMs: 20 })).rejects.toThrow("Import parsing exceeded 20ms.");
  }
  await expect(parseImportContent("ab", () => [], { maxBytes: 1 })).rejects.toThrow(
    "Import file is 2 bytes; maximum is 1.",
  );
});

test("a preview counts what changes, whatever the order of the fields", () => {
  const before = [
    { id: 1, a: 1, b: 2 },
    { id: 2, a: 1 },
    { id: 3, a: 1 },
  ];
  // Record 1 differs only in field order, 2 has a new value and matches although its id is now
  // text, 3 is gone and 4 is new.
  const after = [
    { b: 2, a: 1, id: 1 },
    { id: "2", a: 2 },
    { id: 4, a: 1 },
  ];
  expect(previewDiff(before, after)).toEqual({ creates: 1, updates: 1, deletes: 1, unchanged: 1 });
});
