// What the database holds of people's and accounts' numbers, and what can still be asked about them.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { decryptField, encryptField } from "./fieldCrypto.service.js";

const outcome = (query: Promise<unknown>) =>
  query.then(
    () => "allowed",
    (error) => error.code ?? error.message,
  );

test("identity numbers are stored sealed, wherever they are written, and read in clear", () =>
  inNewCompany({}, async ({ legalEntityId, currencyIds }) => {
    const base = { legalEntityId, name: "Ahmad", companyName: "", defaultCurrencyId: currencyIds.AFN };
    const number = "۱۴۰۰-1234";
    const created = await database.customer.create({ data: { ...base, nationalId: number } });
    const id = created.id;
    const stored = async () => {
      const [row] = await database.$queryRaw<
        { nationalId: string }[]
      >`SELECT nationalId FROM Customer WHERE id = ${id}`;
      return row?.nationalId ?? null;
    };
    const sealed = await stored();
    expect([created.nationalId, sealed?.startsWith("enc:v2:")]).toEqual([number, true]);
    expect(decryptField(sealed, { context: "pii:Customer:nationalId" })).toBe(number);

    const write = (nationalId: string | null) => database.customer.update({ where: { id }, data: { nationalId } });
    await write(sealed);
    expect(await stored()).toBe(sealed);
    const older = encryptField("7", {});
    expect([(await write(older)).nationalId, (await stored())?.startsWith("enc:v2:")]).toEqual(["7", true]);
    await database.$executeRaw`UPDATE Customer SET nationalId = 'from before' WHERE id = ${id}`;
    expect((await database.customer.findFirst({ where: { id } }))?.nationalId).toBe("from before");

    const vendor = { legalEntityId, name: "Copied" };
    expect(await outcome(database.vendor.create({ data: { ...vendor, taxId: sealed } }))).toMatch(/authenticate/);
    const through = await database.legalEntity.update({
      where: { id: legalEntityId },
      data: { customers: { update: { where: { id }, data: { nationalId: { set: "9" } } } } },
      include: { customers: { where: { nationalId: { not: null } } } },
    });
    expect([through.customers[0]?.nationalId, (await stored())?.startsWith("enc:v2:")]).toEqual(["9", true]);
  }));

test("numbers inside JSON keep their kind, at any depth", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    const settings = { iban: { country: "AF", parts: [1, 2] }, list: [{ deeper: { taxId: 17 } }], other: "open" };
    const where = { id: legalEntityId };
    const written = await database.legalEntity.update({ where, data: { uiTemplate: settings } });
    const [row] = await database.$queryRaw<{ uiTemplate: typeof settings }[]>`
      SELECT uiTemplate FROM LegalEntity WHERE id = ${legalEntityId}`;
    expect(written.uiTemplate).toEqual(settings);
    expect(row?.uiTemplate).toEqual({
      iban: expect.stringMatching(/^enc:v2:/),
      list: [{ deeper: { taxId: expect.stringMatching(/^enc:v2:/) } }],
      other: "open",
    });
  }));

test("a query that would have to compare sealed numbers is refused, however it reaches them", () =>
  inNewCompany({}, async ({ legalEntityId, currencyIds }) => {
    const { customer, legalEntity, vendor, currency } = database;
    const refused = "ENCRYPTED_FIELD_QUERY_UNSUPPORTED";
    const data = { legalEntityId, name: "", companyName: "", defaultCurrencyId: currencyIds.AFN };
    const cases: [string, Promise<unknown>, string][] = [
      ["equals", customer.findMany({ where: { nationalId: "1" } }), refused],
      ["in a negation", customer.count({ where: { NOT: [{ OR: [{ nationalId: { contains: "1" } }] }] } }), refused],
      ["whether there is one", customer.findMany({ where: { NOT: { nationalId: null } } }), "allowed"],
      ["through a relation", currency.findMany({ where: { customers: { some: { nationalId: "1" } } } }), refused],
      ["order", vendor.findMany({ orderBy: [{ name: "asc" }, { taxId: "asc" }] }), refused],
      ["order through a relation", customer.findMany({ orderBy: { legalEntity: { taxId: "asc" } } }), refused],
      [
        "order of what is included",
        legalEntity.findMany({ include: { vendors: { orderBy: { taxId: "asc" } } } }),
        refused,
      ],
      ["groups", vendor.groupBy({ by: ["taxId"] }), refused],
      ["the smallest", vendor.aggregate({ _min: { taxId: true } }), refused],
      ["one of each", vendor.findMany({ distinct: "taxId" }), refused],
      [
        "a count of a relation",
        legalEntity.findMany({ select: { _count: { select: { vendors: { where: { taxId: "1" } } } } } }),
        refused,
      ],
      [
        "deletion through a relation",
        legalEntity.update({ where: { id: legalEntityId }, data: { vendors: { deleteMany: { taxId: "1" } } } }),
        refused,
      ],
      [
        "191 letters beyond the basic plane",
        customer.create({ data: { ...data, nationalId: "𐎠".repeat(191) } }),
        "allowed",
      ],
      ["192 letters", customer.create({ data: { ...data, nationalId: "1".repeat(192) } }), "IDENTITY_VALUE_TOO_LONG"],
      ["half a letter", customer.create({ data: { ...data, nationalId: "\ud800" } }), "IDENTITY_VALUE_INVALID"],
    ];
    const outcomes = await Promise.all(cases.map(async ([name, query]) => [name, await outcome(query)]));
    expect(outcomes).toEqual(cases.map(([name, , expected]) => [name, expected]));
  }));

test.each([
  ["enc:v2:AAAA", "Malformed encrypted field"],
  [`${encryptField("1", { context: "x" })}=`, "Malformed encrypted field"],
  [`${encryptField("1", { context: "x" })}:`, "Malformed encrypted field"],
  [encryptField("1", { context: "y" }), "authenticate"],
])("a damaged or foreign envelope does not open", (envelope, reason) => {
  expect(() => decryptField(envelope, { context: "x" })).toThrow(reason);
});
