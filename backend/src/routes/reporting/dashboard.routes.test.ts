// The first page's figures, through the whole chain.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { requestsIn } from "../../testing/requests.js";

// Saves one rate in a new company, then asks for the rates twice: as someone with both privileges,
// who gets the figures, and as someone with one, who is refused.
test("the rates that a company has saved are shown to whoever sees its reports, and kept by no browser", () =>
  inNewCompany({}, async (company) => {
    const { organizationId, currencyIds } = company;
    const { ask } = await requestsIn(company, { privileges: ["dashboard.view", "reports.view"] });
    // The rate sets USD against itself, so it holds no reference to AFN and cannot stand in the
    // way when that currency is deleted next.
    await database.exchangeRate.create({
      data: {
        ...{ organizationId, baseCurrencyId: currencyIds.USD, quoteCurrencyId: currencyIds.USD },
        ...{ rateDate: new Date("2026-03-31"), rate: 1 },
      },
    });
    // With a single currency there is no market to ask.
    await database.currency.delete({ where: { id: currencyIds.AFN } });
    const { status, headers, body } = await ask("get", "/dashboard/currency-rates");
    expect([status, headers["cache-control"]]).toEqual([200, "private, no-store"]);
    expect(body).toMatchObject({
      ...{ baseCode: "USD", currencies: [{ code: "USD" }], market: null, marketError: null, historyTruncated: false },
      history: [{ date: "2026-03-31", rate: 1, baseCode: "USD", quoteCode: "USD", source: "manual" }],
    });

    // The route lists its two privileges under allPrivileges, so dashboard.view without
    // reports.view ends in 403 before the handler runs.
    const cashier = await requestsIn(company, { privileges: ["dashboard.view"] });
    expect((await cashier.ask("get", "/dashboard/currency-rates")).status).toBe(403);
  }));
