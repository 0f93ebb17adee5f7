// What administrators and auditors get out of the books: events, anchors and the posted journals of a period, and who gets it.
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { database } from "../../database.js";
import { logEvent } from "../../services/frame/audit.service.js";
import { computeAnchorHash } from "../../services/frame/auditAnchor.service.js";
import { flushAuditEvents } from "../../services/frame/auditStorage.service.js";
import { emptyAuditTrail } from "../../testing/auditChain.js";
import { accountId, inNewCompany, type TestCompany } from "../../testing/company.js";
import { withSecurityPolicy } from "../../testing/people.js";
import { requestsIn } from "../../testing/requests.js";

/**
 * Sends requests to the audit routes and checks the answers. Each test works in a new company,
 * fills the trail or the journal directly and then asks as an auditor through requestsIn. The
 * hooks give every test a folder of its own for the anchor file and remove it afterwards.
 */
let folder: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "kelo-anchors-"));
  // The anchor file is written where this variable points, so a test reads back only the lines it
  // caused itself.
  vi.stubEnv("KELO_AUDIT_ANCHOR_DIR", folder);
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

const auditor = { privileges: ["audit.read"] };
/**
 * The policy switches off the step-up for exports, because the requests in these tests do not
 * perform one.
 */
const inCompany = (work: (company: TestCompany) => Promise<void>) =>
  inNewCompany({}, (company) => withSecurityPolicy({ exportRequiresStepUp: false }, () => work(company)));

test("an anchor proves the head of the chain, and each day has one", () =>
  inCompany(async (company) => {
    // The trail has to be empty first, or the anchor below would find a head and the expected
    // refusal would not come.
    await emptyAuditTrail();
    const { ask } = await requestsIn(company, auditor);
    expect((await ask("post", "/admin/audit-anchor")).body.message).toBe("Cannot anchor an empty audit chain.");
    await logEvent({ action: "first" });

    const first = (await ask("post", "/admin/audit-anchor", { externalRef: "Notary 17" })).body;
    // Anchoring leaves an event of its own that the answer does not wait for. Flushing gets it
    // stored, so the second anchor meets a longer chain with another head.
    await flushAuditEvents();
    const second = (await ask("post", "/admin/audit-anchor", { externalRef: "" })).body;

    const { anchorDate, auditHeadHash, externalRef, anchorHash } = second;
    expect(externalRef).toBeNull();
    // The hash can be computed again from the three values in the answer, with a missing reference
    // counted as null.
    expect(anchorHash).toBe(computeAnchorHash({ anchorDate, auditHeadHash, externalRef }));
    expect(auditHeadHash).not.toBe(first.auditHeadHash);
    // The file keeps a line for each anchor, while the table below keeps one row for the day, in
    // which the second anchor has replaced the first and its reference. Without trimEnd the last
    // line break would leave an empty piece that JSON.parse rejects.
    const lines = readFileSync(join(folder, "anchors.jsonl"), "utf8").trimEnd().split("\n");
    expect(lines.map((line) => JSON.parse(line).anchorHash)).toEqual([first.anchorHash, anchorHash]);
    const rows = await database.$queryRaw`SELECT anchor_hash, external_ref FROM audit_anchor_log`;
    expect(rows).toEqual([{ anchor_hash: anchorHash, external_ref: null }]);
  }));

test("an auditor gets every posted line of the company's days, and the same hash each time", () =>
  inCompany(async (company) => {
    // Writes a balanced entry of 10 straight to the database, so that the test is free to choose
    // its time and status.
    const post = async (entryNumber: string, postingDate: string, status = "posted") => {
      const [cash, sales] = [await accountId("1000"), await accountId("4000")];
      await database.journalEntry.create({
        data: {
          ...{ legalEntityId: company.legalEntityId, entryNumber, postingDate: new Date(postingDate), status },
          lines: {
            create: [
              { accountId: cash, debit: 10 },
              { accountId: sales, credit: 10 },
            ],
          },
        },
      });
    };
    // In Kabul it is four and a half hours later.
    await post("JE-1", "2026-03-30T19:29:59Z");
    // In Kabul 19:30:00Z is midnight, so JE-1 falls on the last second of 30 March and JE-2 on the
    // first of the 31st. JE-3 is the last second of that day, and JE-4 already belongs to 1 April.
    await post("JE-2", "2026-03-30T19:30:00Z");
    await post("JE-3", "2026-03-31T19:29:59Z");
    await post("JE-4", "2026-03-31T19:30:00Z");
    // Lies within the day, so only its status can keep it out.
    await post("JE-5", "2026-03-31T10:00:00Z", "draft");
    const { ask } = await requestsIn(company, auditor);
    const path = "/compliance/audit-export/journal-population?fromDate=2026-03-31&toDate=2026-03-31";

    const { manifest, rows } = (await ask("get", path)).body;

    // Two entries of two lines each make four rows, and the side that was not set comes out as 0.
    expect(rows.map((row: Record<string, unknown>) => [row.entryNumber, row.debit, row.credit])).toEqual([
      ["JE-2", 10, 0],
      ["JE-2", 0, 10],
      ["JE-3", 10, 0],
      ["JE-3", 0, 10],
    ]);
    expect(manifest).toMatchObject({ rowCount: 4, sha256: computeAnchorHash(rows), timezone: "Asia/Kabul" });
    // Asking again must not change the hash, but one more posted entry within the period must.
    expect((await ask("get", path)).body.manifest.sha256).toBe(manifest.sha256);
    await post("JE-6", "2026-03-31T10:00:00Z");
    expect((await ask("get", path)).body.manifest.sha256).not.toBe(manifest.sha256);
  }));

test("the trail names its actors, and shows the faces of one's own organisation", () =>
  inCompany(async (company) => {
    await emptyAuditTrail();
    const { ask, person } = await requestsIn(company, auditor);
    await logEvent({ action: "own", actorId: person.id });
    // This id belongs to nobody in the company, so the name stored with the event is shown and the
    // profile stays null.
    await logEvent({ action: "foreign", actorId: 999_999, actorName: "Somebody" });

    // The newest event comes first, so the one logged last leads.
    const [foreign, own] = (await ask("get", "/admin/audit-events")).body;
    expect(own).toMatchObject({ actorName: "Test Person", actorProfile: { id: person.id, name: "Test Person" } });
    expect(foreign).toMatchObject({ actorName: "Somebody", actorProfile: null });
  }));

test("the trail as CSV holds no formula", () =>
  inCompany(async (company) => {
    await emptyAuditTrail();
    // A spreadsheet would take =1+1 and -5 for formulas, and the name holds both a comma and
    // quotes, which would break the columns if left as they are.
    await logEvent({ action: "=1+1", area: "ar", entityId: -5, actorName: 'Ahmadi, "Laila"' });
    const { ask } = await requestsIn(company, auditor);

    const { text, headers } = await ask("get", "/admin/audit-export?area=ar");

    expect(headers["content-disposition"]).toMatch(/^attachment; filename="audit-log-\d{4}-\d\d-\d\d\.csv"$/);
    const [header, line] = text.split("\n");
    expect(header).toBe("at,area,action,success,entityType,entityId,actorId,actorName,ip,hash");
    // An apostrophe turns =1+1 and -5 into text, and the quotes within the name are doubled. The
    // gaps between commas are the entity type, the actor id and the ip, which this event does not
    // have.
    expect(line).toMatch(/Z,ar,'=1\+1,true,,'-5,,"Ahmadi, ""Laila""",,[0-9a-f]{64}$/);
  }));

// An unreadable limit is tolerated, but a malformed actor id, a repeated area or a day such as 30
// February is refused. 256 characters are one more than a reference may have, and the journal
// export wants both dates, in the right order.
test.each<["get" | "post", string, number, object?]>([
  ["get", "/admin/audit-events?limit=1&actorId=", 200],
  ["get", "/admin/audit-events?limit=x", 200],
  ["get", "/admin/audit-events?actorId=x", 400],
  ["get", "/admin/audit-events?area=ar&area=ap", 400],
  ["get", "/admin/audit-events?fromDate=2026-02-30", 400],
  ["get", "/admin/audit-export?toDate=soon", 400],
  ["post", "/admin/audit-anchor", 400, { externalRef: { $ne: 1 } }],
  ["post", "/admin/audit-anchor", 400, { externalRef: "x".repeat(256) }],
  ["get", "/compliance/audit-export/journal-population?fromDate=2026-01-01", 400],
  ["get", "/compliance/audit-export/journal-population?fromDate=2026-01-02&toDate=2026-01-01", 400],
])("%s %s answers %i, and nothing to those who may not read the trail", (method, path, status, body) =>
  inCompany(async (company) => {
    const { ask } = await requestsIn(company, auditor);
    const { ask: askAsCashier } = await requestsIn(company, { role: "cashier" });
    expect((await ask(method, path, body)).status).toBe(status);
    // The cashier gets 403 even where the auditor gets 400, so the right to read is checked before
    // the input is.
    expect((await askAsCashier(method, path, body)).status).toBe(403);
  }),
);
