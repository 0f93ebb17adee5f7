// What a person may do with contacts, and which values are taken.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { askerIn, newColleague } from "../../testing/contacts.js";
import * as crmCore from "./crmCore.service.js";

/**
 * Checks rights, paging, assignment and custom fields. The two tables call plain functions, while
 * the later tests work on the database within a new company. The order of this list matters: the
 * first table joins the allowed actions in it, so the expected strings must follow it.
 */
const actions = ["read", "create", "edit", "assign", "convert", "configure", "export"] as const;

test.each([
  [["contacts.register"], "read create edit"],
  [["customers.manage"], "read create edit assign convert"],
  [["customers.manage", "settings.manage"], "read create edit assign convert configure"],
  [["crm.read", "crm.export"], "read export"],
  [["crm.read.all"], ""],
])("with %j a person may: %s", (privileges, allowed) => {
  expect(actions.filter((action) => crmCore.can({ privileges }, action)).join(" ")).toBe(allowed);
});

// A size of "0" counts as not given and becomes 25, whereas "-5" is a number and is raised to 1.
// "1e99" is read only up to the "e", hence page 1.
test.each([
  [{}, { page: 1, pageSize: 25 }],
  [
    { page: "0", pageSize: "500" },
    { page: 1, pageSize: 100 },
  ],
  [
    { page: "7 or so", pageSize: "0" },
    { page: 7, pageSize: 25 },
  ],
  [
    { page: "1e99", pageSize: "-5" },
    { page: 1, pageSize: 1 },
  ],
  [
    { page: "99999999999999999999", pageSize: ["3"] },
    { page: 1_000_000, pageSize: 3 },
  ],
])("the page %j is %j", (query, expected) => {
  expect(crmCore.page(query)).toEqual(expected);
});

test("a record may be kept or left to oneself, and handed on only with the right to", () =>
  inNewCompany({}, async (company) => {
    const [colleague, gone] = [await newColleague(company), await newColleague(company)];
    await database.user.update({ where: { id: gone }, data: { isActive: false } });
    // Holds no crm.assign, so whatever passes below passes without that right.
    const asker = await askerIn(company, ["crm.edit"]);
    const own = company.actorUserId;
    const assigned = (id: unknown, current?: number) => crmCore.assignee(database, asker, id, { current });
    expect([await assigned(own), await assigned(colleague, colleague), await assigned("", own)]).toEqual([
      own,
      colleague,
      null,
    ]);
    // The first hands a free record to a colleague, the second takes a record away from one.
    for (const refused of [assigned(colleague), assigned(null, colleague)]) {
      await expect(refused).rejects.toThrow("This action requires crm.assign");
    }
    // Keeping the present holder needs no right, so this gets as far as the lookup, which wants an
    // active user.
    await expect(assigned(gone, gone)).rejects.toThrow("Assigned user not found");
    await expect(crmCore.context({ actorUserId: gone })).rejects.toMatchObject({ status: 403 });
  }));

test("a company's own fields take the values that they were made for", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    // `more` comes last so that it can replace the defaults; the label in capitals is what the
    // messages below quote.
    const define = (key: string, valueType: string, more = {}) => ({
      ...{ legalEntityId, entityType: "party", key, label: key.toUpperCase(), valueType, options: [], ...more },
    });
    await database.crmCustomFieldDefinition.createMany({
      data: [
        ...[define("size", "select", { options: ["S", "L"], required: true }), define("since", "date")],
        ...[define("vip", "boolean"), define("score", "number"), define("old", "text", { isActive: false })],
      ],
    });
    const read = (values: unknown) => crmCore.customFields(database, { legalEntityId }, "party", values);
    const given = { size: "L", since: "2026-02-28", vip: false, score: "-2.5" };
    expect(await read(given)).toEqual({ size: "L", since: "2026-02-28T00:00:00.000Z", vip: false, score: -2.5 });
    // Empty text and null leave a field out, but `vip: false` above is kept as a value.
    expect(await read({ size: "S", since: "", score: null })).toEqual({ size: "S" });
    // Undefined becomes an empty object and fails on the required field, while null is refused as
    // no object at all.
    const refused: [unknown, string][] = [
      [undefined, "SIZE is required"],
      [null, "Custom fields must be an object"],
      [{ size: "M" }, "Invalid SIZE"],
      [{ size: "S", old: "x" }, "Unknown custom field: old"],
      [{ size: "S", vip: "yes" }, "VIP must be true or false"],
      [{ size: "S", since: "2026-02-30" }, "Invalid date"],
    ];
    for (const [values, text] of refused) await expect(read(values)).rejects.toThrow(text);
  }));
