// A company's profile, as the settings pages save it: whole, in parts, and with values that cannot stand.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { getEvents } from "../../services/frame/audit.service.js";
import { ensureFiscalYearForDate } from "../../services/ledger/period.service.js";
import { inNewCompany, type TestCompany } from "../../testing/company.js";
import { requestsIn } from "../../testing/requests.js";

/**
 * Saves company profiles through the real route and checks the answer, the stored row, the
 * workspace view and the audit trail. Most tests go through withProfile, which makes a new company
 * and hands over a save function for it. The two tables cover values that are tidied on the way in
 * and values that are refused. The later tests cover which company is meant, the fixed fiscal
 * calendar, changes made at the same moment, and what the trail records.
 */
type Profile = Record<string, unknown> & { uiTemplate: Record<string, unknown> };
type Save = (change: object) => Promise<{ status: number; body: Profile }>;

/**
 * The person holds settings.manage to save and dashboard.view besides. The company's id comes
 * before the change in the request, so a case that brings its own legalEntityId replaces it.
 */
const withProfile = (work: (save: Save, company: TestCompany, actorId: number) => Promise<void>) =>
  inNewCompany({}, async (company) => {
    const { ask, person } = await requestsIn(company, { privileges: ["settings.manage", "dashboard.view"] });
    const { legalEntityId } = company;
    await work((change) => ask("put", "/settings/company", { legalEntityId, ...change }), company, person.id);
  });

// Each pair is a change and the part of the answer that matters. Texts are trimmed, an empty one
// becomes null, and numbers and texts are turned into each other where the field wants it. An
// unknown business type becomes "general"; "constructor" is tried because every plain object
// inherits that name. The zakāt date 2024-03-10T22:00-05:00 is 03:00 on 11 March in UTC, and is
// kept as the start of that day. Ids and a password hash sent along do not turn backup encryption
// on.
test.each([
  [
    { name: "  Kabul Solar ", taxId: " 77-1 ", city: "", phone: 93700 },
    { name: "Kabul Solar", taxId: "77-1", city: null, phone: "93700" },
  ],
  [
    { businessType: " Hospital " },
    { businessType: "hospital", businessConfig: { bedCapacity: null, wardCount: null } },
  ],
  [{ businessType: "Solar company" }, { businessType: "general", businessConfig: {} }],
  [{ businessType: "constructor" }, { businessType: "general", businessConfig: {} }],
  [
    { businessType: "hospital", businessConfig: { bedCapacity: "120", wardCount: -5, licenseNumber: " ", secret: 1 } },
    { businessConfig: { licenseNumber: null, emergencyContactPhone: null, bedCapacity: 120, wardCount: null } },
  ],
  [{ logoUrl: "HTTPS://cdn.example/logo.png" }, { logoUrl: "HTTPS://cdn.example/logo.png" }],
  [
    { fiscalYearStartMonth: "12", fiscalYearStartDay: 1 },
    { fiscalYearStartMonth: 12, fiscalYearStartDay: 1 },
  ],
  [
    { zakatEnabled: 1, zakatStartDate: "2024-03-10T22:00:00-05:00" },
    { zakatEnabled: true, zakatStartDate: "2024-03-11T00:00:00.000Z" },
  ],
  [
    { documentPolicies: { arInvoice: { allowEditAfterPost: true } } },
    { documentPolicies: { arInvoice: { allowEditAfterPost: true } } },
  ],
  [{ baseCurrencyId: 1, id: 5, organizationId: 1, backupPasswordHash: "x" }, { backupEncryptionEnabled: false }],
])("saving %j answers %j", (change, outcome) =>
  withProfile(async (save) => expect((await save(change)).body).toMatchObject(outcome)),
);

// Several values lie just past a limit: 192 characters where 191 fit, month 0, a day that is not
// whole, a 31 February. The last case names a company that cannot be found by "x", and gets 403
// without a message instead of 400.
test.each([
  [{ name: " " }, 400, "Company name is required"],
  [{ name: { first: "Kabul" } }, 400, "Company name must be a text."],
  [{ tradeName: "x".repeat(192) }, 400, "tradeName must be at most 191 characters"],
  [{ logoUrl: "javascript:alert(1)" }, 400, "logoUrl must be a valid image URL or data URL"],
  [{ logoUrl: ["/logo.png"] }, 400, "logoUrl must be a valid image URL or data URL"],
  [{ fiscalYearStartMonth: 0 }, 400, "fiscalYearStartMonth must be 1–12"],
  [{ fiscalYearStartDay: 1.5 }, 400, "fiscalYearStartDay must be 1–31"],
  [{ zakatStartDate: "2024-02-31" }, 400, "Invalid zakāt start date"],
  [{ zakatStartDate: "2999-01-01" }, 400, "The zakāt start date cannot be in the future"],
  [{ zakatCalendar: null }, 400, "zakatCalendar must be lunar or solar"],
  [{ defaultSalesCurrencyId: 1e12 }, 400, "defaultSalesCurrencyId must be a currency in your organization"],
  [{ numbering: { arInvoice: { next: -1 } } }, 400, "arInvoice next number must be a positive integer"],
  [{ legalEntityId: "x" }, 403, undefined],
])("%j is refused and changes nothing", (change, status, message) =>
  withProfile(async (save, { legalEntityId }) => {
    const before = await database.legalEntity.findFirst({ where: { id: legalEntityId } });
    // A valid city goes along with every bad value. Were the good part saved before the bad one is
    // refused, the row would differ from the one read before.
    const refused = await save({ city: "Herat", ...change });
    expect([refused.status, refused.body.message]).toEqual([status, message]);
    expect(await database.legalEntity.findFirst({ where: { id: legalEntityId } })).toEqual(before);
  }),
);

test("whoever works in a company's book sees and changes that company", () =>
  inNewCompany({}, async (company) => {
    const { ask } = await requestsIn(company, { privileges: ["settings.manage"] });
    // No request here names a company, so it has to be found from the book that the person works
    // in.
    const own = { id: company.legalEntityId };
    expect((await ask("get", "/settings/company")).body).toMatchObject(own);
    expect((await ask("put", "/settings/company", { city: "Herat" })).body).toMatchObject({ ...own, city: "Herat" });
    const { body } = await ask("get", "/settings/company-policies/regional");
    expect(body.legalEntityId).toBe(company.legalEntityId);
  }));

test("the fiscal calendar is fixed by the first fiscal year", () =>
  withProfile(async (save, { legalEntityId }) => {
    // While there is no fiscal year, the calendar may still be set.
    expect((await save({ fiscalYearStartMonth: 1, fiscalYearStartDay: 1 })).status).toBe(200);
    await ensureFiscalYearForDate({ date: new Date(), legalEntityId });
    // Sending the month that already stands is no change, even as the text "1", so the city in the
    // same request is saved. Month 2 would be a change and is refused.
    expect((await save({ fiscalYearStartMonth: "1", city: "Herat" })).body.city).toBe("Herat");
    expect((await save({ fiscalYearStartMonth: 2 })).body.code).toBe("FISCAL_CALENDAR_IMMUTABLE");
  }));

test("two people who change different parts of the look at once both keep their change", () =>
  withProfile(async (save, company) => {
    // Each request carries only its own part of the look. If one wrote back the whole template as
    // it had read it, the parts saved in between would be lost.
    await Promise.all([
      save({ uiTemplate: { density: "ultra" } }),
      save({ uiTemplate: { theme: { mode: "dark" } } }),
      save({ uiTemplate: { _boldText: { on: true } }, businessType: "clinic" }),
    ]);
    const { ask } = await requestsIn(company, { privileges: ["dashboard.view"] });
    const seen = await ask("get", `/settings/workspace-ui?legalEntityId=${company.legalEntityId}`);
    expect(seen.body).toMatchObject({
      uiTemplate: { density: "ultra", theme: { mode: "dark" }, _boldText: { on: true } },
      businessType: "clinic",
      baseCurrencyCode: "USD",
      defaultCurrencyCode: "USD",
    });
    // The reader holds dashboard.view alone: enough for the workspace's look, not for the
    // company's profile.
    expect((await ask("get", "/settings/company")).status).toBe(403);
  }));

test("the audit trail names what changed in the look, and why a change was refused", () =>
  withProfile(async (save, _company, actorId) => {
    // Density is sent along, but the trail is expected to name only the theme.
    await save({ uiTemplate: { theme: { mode: "dark" }, density: "compact" } });
    // Here the theme stands outside uiTemplate, so the save succeeds and its event has no details.
    await save({ theme: { mode: "light" } });
    await save({ zakatCalendar: "fiscal" });
    const changes = async () => (await getEvents({ actorId })).map(({ success, details }) => ({ success, details }));
    // Events may be written after the answers, so the test waits until all three are there. Their
    // order is left open below.
    await expect.poll(changes).toHaveLength(3);
    expect(await changes()).toEqual(
      expect.arrayContaining([
        { success: true, details: { uiTemplateChangedFields: ["theme"] } },
        { success: true, details: null },
        { success: false, details: { error: "zakatCalendar must be lunar or solar" } },
      ]),
    );
  }));
