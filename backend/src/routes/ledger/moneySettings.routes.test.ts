// Currencies, exchange rates and the accounts of automatic postings, as the settings pages ask for them.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { accountId, inNewCompany, type TestCompany } from "../../testing/company.js";
import { type Ask, requestsIn } from "../../testing/requests.js";

/**
 * The person may read reports and change settings but lacks "gl.manage", so these tests put their
 * journals straight into the database.
 */
const withSettings = (work: (ask: Ask, company: TestCompany) => Promise<void>) =>
  inNewCompany({}, async (company) => {
    const { ask } = await requestsIn(company, { privileges: ["reports.view", "settings.manage"] });
    await work(ask, company);
  });

/**
 * This writes the entry past the routes and their checks, which is why a test can choose the
 * status freely. All lines go to account 1000, since only their currency and status matter here.
 * The random number keeps several entries of one test apart.
 */
const post = (
  company: TestCompany,
  lines: { currencyId?: number; debit?: number; credit?: number }[],
  status = "posted",
) =>
  accountId("1000").then((account) =>
    database.journalEntry.create({
      data: {
        legalEntityId: company.legalEntityId,
        entryNumber: `T-${Math.random()}`,
        postingDate: new Date(),
        status,
        lines: { create: lines.map((line) => ({ accountId: account, ...line })) },
      },
    }),
  );

// The match looks only at the fields named in outcome. The code is trimmed and put in capitals,
// and it also serves as the name when none is given. The decimals follow the currency: 2 for EUR,
// 0 for JPY. KWD has three decimals, so asking for 2 is refused. USD fails because a new company
// already has it.
test.each([
  { body: { code: " eur " }, outcome: { code: "EUR", name: "EUR", symbol: null, precision: 2 } },
  { body: { code: "JPY", name: "Yen", symbol: "¥" }, outcome: { name: "Yen", symbol: "¥", precision: 0 } },
  { body: { code: "EU" }, outcome: { message: "Currency code should be 3–8 characters (e.g. AFN, USD)" } },
  { body: { code: "cny" }, outcome: { message: "This currency is not available in this software." } },
  { body: { code: "KWD", precision: 2 }, outcome: { code: "CURRENCY_PRECISION_UNSUPPORTED" } },
  { body: { code: "EUR", precision: 1.5 }, outcome: { code: "VALIDATION_FAILED" } },
  { body: { code: "EUR", name: ["Euro"] }, outcome: { message: "Currency name must be a text." } },
  { body: { code: "USD" }, outcome: { code: "UNIQUE_CONSTRAINT" } },
])("adding the currency $body gives $outcome", ({ body, outcome }) =>
  withSettings(async (ask) => {
    expect((await ask("post", "/settings/currencies", body)).body).toMatchObject(outcome);
  }),
);

test("what is posted in a currency fixes its decimals and keeps it", () =>
  withSettings(async (ask, company) => {
    const { AFN, USD } = company.currencyIds;
    const currency = `/settings/currencies/${AFN}`;
    const pair = { baseCurrencyId: USD, quoteCurrencyId: AFN };
    // The rate is saved before the decimals are changed below, which shows that a rate alone does
    // not fix them.
    expect((await ask("post", "/settings/exchange-rates", { ...pair, rate: 0.0125 })).status).toBe(200);
    expect((await ask("delete", `/settings/currencies/${USD}`)).body.message).toBe("Base currency cannot be deleted");

    const lines = [
      { currencyId: AFN, debit: 5 },
      { currencyId: AFN, credit: 5 },
    ];
    // A draft leaves the decimals open to change but already prevents the deletion.
    await post(company, lines, "draft");
    expect((await ask("put", currency, { precision: 0 })).body.precision).toBe(0);
    expect((await ask("delete", currency)).body.message).toMatch(/still used by transactions or documents/);
    // The refused deletion must leave the exchange rate where it was.
    expect(await database.exchangeRate.count({ where: { organizationId: company.organizationId } })).toBe(1);

    // The same two lines are now posted. The count of 2 in the refusal leaves out the two lines of
    // the draft.
    await post(company, lines);
    expect((await ask("put", currency, { precision: 2 })).body).toMatchObject({
      code: "CURRENCY_PRECISION_LOCKED",
      details: { postedJournalLineCount: 2 },
    });
    // The currency is now used by a draft and by a posted entry, and the posted one decides which
    // refusal is given.
    expect((await ask("delete", currency)).body.code).toBe("CURRENCY_USED_BY_POSTED_ROROVI");
  }));

test("the base currency can change until anything is recorded", () =>
  withSettings(async (ask, company) => {
    const { AFN, USD } = company.currencyIds;
    // The code may come in small letters, and the currency gets its full name "Euro".
    expect((await ask("put", "/settings/base-currency", { code: "eur" })).body).toMatchObject({
      baseCurrency: { code: "EUR", name: "Euro" },
      baseCurrencyEditable: true,
      roroviTransactionCount: 0,
    });
    expect(
      (await ask("put", "/settings/money/default-sales", { currencyId: AFN })).body.defaultSalesCurrency.code,
    ).toBe("AFN");
    expect((await ask("put", "/settings/money/default-sales", { currencyId: 1 })).status).toBe(404);
    expect((await ask("delete", `/settings/currencies/${AFN}`)).body.message).toMatch(/^Default sales currency/);

    // One saved rate is enough to count as a record: the count goes from 0 to 1 and the base
    // currency is fixed, though no journal exists.
    await ask("post", "/settings/exchange-rates", { baseCurrencyId: USD, quoteCurrencyId: AFN, rate: 1 });
    expect((await ask("get", "/settings/money")).body).toMatchObject({
      baseCurrencyEditable: false,
      roroviTransactionCount: 1,
    });
    expect((await ask("put", "/settings/base-currency", { code: "USD" })).body.code).toBe("BASE_CURRENCY_LOCKED");
  }));

test("a pair has one rate for a day, and the day is the one that was entered", () =>
  withSettings(async (ask, { currencyIds: { USD, AFN } }) => {
    // The defaults describe one valid rate, AFN to USD on 5 March, so each call below changes only
    // what it is about. Only the body is returned, because the checks need the id or the message.
    const save = async (rate: unknown, rateDate: unknown = "2024-03-05", quoteCurrencyId = USD) =>
      (await ask("post", "/settings/exchange-rates", { baseCurrencyId: AFN, quoteCurrencyId, rate, rateDate })).body;
    // Both requests are sent at once, so they may meet while no row exists yet. Neither may leave
    // a second one behind.
    const [first] = await Promise.all([save("70.5"), save("70.5")]);
    // Kabul is four and a half hours ahead of UTC, so 20:00 on 4 March is 00:30 on the 5th there.
    // The save therefore hits the existing row, keeps its id and changes the rate from 70.5 to 71.
    const second = await save(71, "2024-03-04T20:00:00Z");
    // That instant lies on 5 March in Kabul.
    expect(second).toMatchObject({ id: first.id, rate: "71", rateDate: "2024-03-05T00:00:00.000Z", source: "manual" });
    // A limit of 0 does not empty the list. Its one row shows that all three saves ended in the
    // same place.
    expect((await ask("get", "/settings/exchange-rates?limit=0")).body).toHaveLength(1);

    // 1e-13 and 1e15 are finite and above zero, but they lie outside the accepted range and get
    // the same message.
    for (const rate of [0, -1, "abc", 1e-13, 1e15, null]) {
      expect((await save(rate)).message, String(rate)).toBe("rate must be finite and > 0");
    }
    // A day has to be a text: 20240305 as a number is refused, and so is a year such as 0024.
    for (const day of ["2024-02-30", "0024-03-05", 20240305, { year: 2024 }]) {
      expect((await save(1, day)).message, String(day)).toBe("Invalid exchange rate date");
    }
    expect((await save(1, "2024-03-05", AFN)).message).toBe("Base and quote currency must differ");
    expect((await save(1, "2024-03-05", 1)).message).toBe("Invalid currency id for this organization");
  }));

test("an administrator chooses the accounts of automatic postings, and only usable ones", () =>
  withSettings(async (ask, { legalEntityId }) => {
    const bank = await accountId("1010");
    // A heading takes no postings. It belongs to this company, so its refusal below is not a
    // matter of a foreign id.
    const heading = await database.account.create({
      data: { legalEntityId, code: "1", name: "Assets", type: "asset", isPosting: false },
    });
    const put = async (body: object) => (await ask("put", "/settings/gl-defaults", body)).body;
    // The id may come as text, and null clears an account. Defaults that are not sent stay as they
    // were, as cogs shows, and the answer lists all 36.
    const changed = await put({ cash: String(bank), sales: null });
    expect(Object.keys(changed.defaults)).toHaveLength(36);
    expect(changed.defaults).toMatchObject({ cash: { code: "1010" }, sales: null, cogs: { code: "5000" } });
    expect((await put({ sales: "abc" })).message).toBe("Invalid account id for sales");
    expect((await put({ sales: heading.id })).message).toBe(`Account ${heading.id} is not valid for sales`);
    expect((await ask("get", "/setup-accounts")).body.data.legalEntity).not.toHaveProperty("policySettings");
  }));
