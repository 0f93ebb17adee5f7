// Which rate a document is taxed at, and that no new rate rewrites what was in force.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { addTaxRate, getEffectiveRate, listTaxCodes } from "./tax.service.js";

/**
 * One row is a rate with its first day and, if it ends, the day it ends on. A missing third part
 * means the rate is open.
 */
type Rates = readonly (readonly [rate: number, startDate: string, endDate?: string])[];
const none = "400 startDate is required";

// Each case gives its name, the rates already stored, the input for addTaxRate, and what must come
// of it: the whole history with the oldest rate first, or the refusal as its status and message.
test.each<[string, Rates, object, string | Rates]>([
  [
    "the open rate ends where the new one begins",
    [[0.15, "2000-01-01"]],
    { rate: "0.2", startDate: "2026-01-01" },
    [
      [0.15, "2000-01-01", "2026-01-01"],
      [0.2, "2026-01-01"],
    ],
  ],
  [
    "a rate before a planned one ends there",
    [[0.2, "2026-01-01"]],
    { rate: 0, startDate: "2025-01-01" },
    [
      [0, "2025-01-01", "2026-01-01"],
      [0.2, "2026-01-01"],
    ],
  ],
  [
    "it may not reach into it",
    [[0.2, "2026-01-01"]],
    { rate: 1, startDate: "2025-01-01", endDate: "2026-01-02" },
    "409 Tax rate dates overlap a scheduled rate",
  ],
  [
    "nor cut what is complete",
    [
      [0.1, "2000-01-01", "2026-01-01"],
      [0.2, "2026-01-01"],
    ],
    { rate: 1, startDate: "2025-06-01" },
    "409 Tax rate dates overlap existing bounded history",
  ],
  [
    "nor begin on the same day",
    [[0.1, "2000-01-01"]],
    { rate: 1, startDate: "2000-01-01T00:00:00Z" },
    "409 A tax rate already starts on this date",
  ],
  ["an empty rate is none", [], { rate: "", startDate: "2000-01-01" }, "400 Tax rate must be finite and non-negative"],
  ["nor is one without a day", [], { rate: 1 }, none],
  [
    "nor one that ends before it begins",
    [],
    { rate: 1, startDate: "2026-01-01", endDate: "2026-01-01" },
    "400 Tax rate dates must be valid and endDate must be later than startDate",
  ],
])("%s", (_name, given, added, expected) =>
  inNewCompany({}, async ({ legalEntityId }) => {
    // An open rate is stored with null as its end, which is what addTaxRate looks for when it
    // closes the earlier one.
    const rates = given.map(([rate, startDate, endDate]) => ({
      rate,
      startDate: new Date(startDate),
      endDate: endDate ? new Date(endDate) : null,
    }));
    const { id: taxCodeId } = await database.taxCode.create({
      data: { legalEntityId, code: "VAT", name: "VAT", rates: { create: rates } },
    });
    // Success and refusal both become a plain value, so one comparison serves every case. A
    // refusal that was expected but does not come shows up as a history in place of the text.
    const outcome = await addTaxRate({ taxCodeId, ...added }).then(
      async () => {
        const [code] = await listTaxCodes();
        const day = (date: Date | null) => date?.toISOString().slice(0, 10);
        // The history comes with the latest start first and is turned round to read like the cases
        // above. An open rate gives a row of two parts, not a third that is undefined.
        return code?.rateHistory
          .reverse()
          .map(({ rate, startDate, endDate }) => [rate, day(startDate), ...(endDate ? [day(endDate)] : [])]);
      },
      ({ status, message }) => `${status} ${message}`,
    );
    expect(outcome).toEqual(expected);
  }),
);

test("a document is taxed at the rate of its own day, and two people cannot plan the same one", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    const { id: taxCodeId } = await database.taxCode.create({ data: { legalEntityId, code: "VAT", name: "VAT" } });
    await addTaxRate({ taxCodeId, rate: 0.15, startDate: "2020-01-01" });
    // Both calls are under way before either is awaited. The lock that addTaxRate takes on the tax
    // code makes one wait, and it then finds the other's start date and is refused. Which of them
    // wins is left open, hence the sorting below.
    const attempts = await Promise.allSettled(
      [1, 2].map(() => addTaxRate({ taxCodeId, rate: 0.2, startDate: "2026-01-01" })),
    );
    expect(attempts.map(({ status }) => status).sort()).toEqual(["fulfilled", "rejected"]);
    const rateOn = async (asOf: unknown) => (await getEffectiveRate({ taxCodeId, asOf })).rate;
    // The old rate holds to the last millisecond of 2025 and the new one from midnight. A day
    // before the first rate and a date that cannot be read both give 0, not an error.
    expect([
      await rateOn("2025-12-31T23:59:59.999Z"),
      await rateOn("2026-01-01"),
      await rateOn("2019-12-31"),
      await rateOn("soon"),
    ]).toEqual([0.15, 0.2, 0, 0]);
    // The id exists, but it belongs to the outer company. Asked for within another company, it
    // must look as if it did not exist.
    await inNewCompany({}, () => expect(getEffectiveRate({ taxCodeId })).rejects.toMatchObject({ status: 404 }));
  }));
