// Print layouts that several devices change, and what each person may change.
import { expect, test } from "vitest";
import { createClarityCanvas } from "../../../../lib/printTemplatePolicy/clarityCanvas.js";
import { bookRequestContext } from "../../bookRequestContext.js";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { inFreshDatabase } from "../../testing/freshDatabase.js";
import { requestsIn } from "../../testing/requests.js";
import { changeLayout, getLibraries } from "./printLayouts.service.js";

/**
 * Builds the same save for id "main" every time, so repeated calls aim at one template. The
 * expectedRevision is the revision the sender believes is stored; 0 stands for a document type
 * that has no stored layouts yet.
 */
const save = (expectedRevision: number, documentType = "invoice") => ({
  ...{ action: "save", expectedRevision, id: "main", name: "Main", makeDefault: true },
  layout: createClarityCanvas(documentType),
});

test("everyone has layouts of their own beside the company's, which only its administrators change", () =>
  inNewCompany({}, async (company) => {
    const path = "/settings/print-layouts";
    // The clerk lacks settings.manage and the owner has it. That one difference decides the
    // outcomes below: both may open the page, but the company's layout yields only to the owner.
    const { ask: clerk, person } = await requestsIn(company, { privileges: ["dashboard.view"] });
    const { ask: owner } = await requestsIn(company, { privileges: ["dashboard.view", "settings.manage"] });
    expect((await clerk("get", path)).body).toEqual({
      ...{ available: true, legalEntityId: company.legalEntityId, company: {}, personal: {} },
      letterhead: { name: "Test Company", address: "Afghanistan", phone: "", email: "", taxId: "", logoUrl: "" },
    });

    const list = "table_open_items_0a1b2c3d";
    // The document type appears in the path and also inside the layout itself, so both are built
    // from the same name here.
    const own = await clerk("put", `${path}/${list}`, { scope: "personal", operation: save(0, list) });
    expect(own.body).toMatchObject({ documentType: list, scope: "personal", entry: { revision: 1 } });
    expect(own.body.entry.templates[0].versions[0].actor).toBe(`user:${person.id}`);
    const company403 = await clerk("put", `${path}/invoice`, { scope: "company", operation: save(0) });
    expect([company403.status, company403.body]).toEqual([
      403,
      { error: "Company print layouts require settings.manage.", code: "AUTH_MISSING_PRIVILEGE" },
    ]);
    // With one company layout and one personal layout stored, the clerk must see both, each under
    // its own heading, while the owner must see nothing of the clerk's.
    await owner("put", `${path}/invoice`, { scope: "company", operation: save(0) });
    const seen = (await clerk("get", path)).body;
    expect([Object.keys(seen.company), Object.keys(seen.personal)]).toEqual([["invoice"], [list]]);
    expect((await owner("get", path)).body.personal).toEqual({});

    // The first two bodies carry no operation, because type and scope are refused before it is
    // looked at. "constructor" is a name that plain JavaScript objects inherit, so a careless
    // lookup by name would take it for a known type. An operation that is mere text names no
    // revision and is therefore answered as a conflict.
    for (const [documentType, body, message] of [
      ["constructor", { scope: "personal" }, "Unknown printable document type."],
      ["invoice", { scope: "everyone" }, "Choose a personal or company layout scope."],
      ["invoice", { scope: "personal", operation: "save" }, /changed on another device/],
      ["invoice", { scope: "personal", operation: { ...save(0), layout: [] } }, /Unsupported layout schema/],
    ] as const) {
      const refused = await owner("put", `${path}/${documentType}`, body);
      expect(refused.body.message, documentType).toMatch(message);
    }
  }));

test("of two devices that change one layout at once, one is told", () =>
  inNewCompany({}, async ({ actorUserId: userId }) => {
    // Both outcomes become plain values, a revision or a pair of status and code, so Promise.all
    // waits for all three changes instead of stopping at the first refusal.
    const change = (revision: number) =>
      changeLayout({ userId, documentType: "invoice", scope: "company", operation: save(revision) }).then(
        ({ entry }) => entry.revision,
        ({ status, code }) => [status, code],
      );
    // Revision 0 makes the three compete to create the row, and revision 1 to update it; the
    // service guards these two in different ways. The second round relies on the first having
    // stored revision 1.
    for (const revision of [0, 1]) {
      const outcomes = await Promise.all([change(revision), change(revision), change(revision)]);
      expect(outcomes.filter((outcome) => outcome === revision + 1)).toHaveLength(1);
      expect(outcomes.filter((outcome) => outcome !== revision + 1)).toEqual(Array(2).fill([409, "CONFLICT"]));
    }
  }));

test("a database older than the program has no place for layouts, and says so", () =>
  inFreshDatabase(async () => {
    // Only the layout table goes. The company table stays, so the letterhead is still looked up
    // and is null merely because no company is found.
    await database.$executeRaw`DROP TABLE PrintLayoutState`;
    // The service takes the company from the request context, which has to be set by hand where no
    // request is made.
    await bookRequestContext.run({ legalEntityId: 1 }, async () => {
      expect(await getLibraries(1)).toMatchObject({ available: false, letterhead: null, company: {}, personal: {} });
      const change = changeLayout({ userId: 1, documentType: "invoice", scope: "personal", operation: save(0) });
      await expect(change).rejects.toMatchObject({ status: 503, expose: true });
    });
  }));
