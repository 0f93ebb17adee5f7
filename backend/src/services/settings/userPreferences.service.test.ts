// Preferences from several devices, some of them old, and some sending nonsense.
import { expect, test } from "vitest";
import { clientAt } from "../../testing/clients.js";
import { newPerson } from "../../testing/people.js";
import { patchUserPreferencesForUser } from "./userPreferences.service.js";
import { mergeUserPreferencesPatch, normalizeUserPreferences } from "./userPreferencesDocument.js";

// Each row is a patch and the part of the result that it decides. A page size of 1000 lies outside
// 5 to 200 and falls back to 25, while a margin of 30 is brought to 18. A null precision becomes
// 0, because JavaScript reads null as that number and 0 is allowed.
test.each([
  [{ erp: { pageSize: 1000 } }, { erp: { pageSize: 25, currencyPrecision: 2 } }],
  [{ erp: { pageSize: "50", currencyPrecision: null } }, { erp: { pageSize: 50, currencyPrecision: 0 } }],
  [{ printLayout: { pageMarginMm: 12 } }, { printLayout: { pageMarginMm: 14 } }],
  [{ printLayout: { pageMarginMm: 30 } }, { printLayout: { pageMarginMm: 18 } }],
  [{ printLayout: { showLogo: "false" } }, { printLayout: { showLogo: true } }],
  [{ printLayout: { logoUrl: "https://spy.example/logo.png" } }, { printLayout: { logoUrl: "" } }],
  [{ security: { sessionMode: "never" } }, { security: { sessionMode: "everyLaunch" } }],
  // Half of the last character could not be stored.
  [{ erp: { defaultInvoiceNote: `${"x".repeat(499)}💶` } }, { erp: { defaultInvoiceNote: "x".repeat(499) } }],
  [{ search: null }, { search: { preferExactMatches: false } }],
  [
    { search: 7, erp: "all" },
    { search: { preferExactMatches: true }, erp: { pageSize: 25 } },
  ],
  [{ connectedAccounts: { google: { subjectFingerprint: "a".repeat(64) } } }, { connectedAccounts: {} }],
  [{ shell: { sidebarExpanded: false } }, { shell: { sidebarExpanded: false } }],
  [
    { assistantGuidance: { completedTours: ["first", "First", "first", 3] } },
    { assistantGuidance: { completedTours: ["first"] } },
  ],
])("%j becomes %j", (patch, expected) => {
  // The stored value is the opposite of the default, which tells two cases apart: null returns the
  // section to false, while a meaningless 7 leaves the stored true alone.
  const merged = mergeUserPreferencesPatch({ search: { preferExactMatches: true } }, patch);
  expect(merged).toMatchObject(expected);
  // The result is stored and normalized again at the next reading, so a second pass must change
  // nothing.
  expect(normalizeUserPreferences(merged)).toEqual(merged);
});

test("a view arranged later stays, whichever device speaks last", () => {
  const key = "accounting.table.view.journals";
  const view = (updatedAt: number, columns: string) => ({ workspaceViews: { "1": { [key]: { updatedAt, columns } } } });
  // The three patches are applied in turn, starting from nothing stored. The one from 100 arrives
  // after 200 and is ignored; the last has the same time as the stored view and replaces it, so a
  // tie goes to the later arrival.
  const arranged = [view(200, "new"), view(100, "old"), view(200, "newest")].reduce<unknown>(
    mergeUserPreferencesPatch,
    null,
  );
  expect(normalizeUserPreferences(arranged).workspaceViews).toEqual({
    "1": { [key]: { updatedAt: 200, columns: "newest" } },
  });
  // A key of another kind is dropped from its workspace, which stays as an empty object, and a
  // workspace that is null is left out entirely.
  const strange = mergeUserPreferencesPatch(null, {
    workspaceViews: { "1": { "other.key": { updatedAt: 1 } }, "2": null },
  });
  expect(strange.workspaceViews).toEqual({ "1": {} });
});

test("two devices that save at once both keep their change", async () => {
  const { id, authorization } = await newPerson();
  // Each patch rewrites the whole document. Without the lock on the person's row, all three could
  // start from the same old document and the last to write would erase the other two.
  await Promise.all([
    patchUserPreferencesForUser(id, { erp: { pageSize: 50 } }),
    patchUserPreferencesForUser(id, { erp: { timezone: "Asia/Kabul" } }),
    patchUserPreferencesForUser(id, { notifications: { lowStock: true } }),
  ]);
  const client = clientAt(authorization);
  // Read back through a request of the person, which shows what was really stored and not just
  // what the calls returned.
  expect((await client.get("/auth/me")).body.preferences).toMatchObject({
    erp: { pageSize: 50, timezone: "Asia/Kabul" },
    notifications: { lowStock: true },
  });
  expect((await client.patch("/settings/me/preferences", [])).body).toEqual({ error: "JSON object body required" });
});

test("views cannot pile up until every request has to carry them", async () => {
  const { id } = await newPerson();
  // Every number gives a new key, so the views add up instead of replacing each other. At 590,000
  // characters, each patch stays below the limit of 600,000 for a single one.
  const addView = (number: number) =>
    patchUserPreferencesForUser(id, {
      workspaceViews: { "1": { [`accounting.table.view.${number}`]: { updatedAt: 1, columns: "x".repeat(590_000) } } },
    });
  // Saved one after another, three views make about 1,770,000 characters, below the 2,000,000
  // allowed for a document. The fourth would bring it to about 2,360,000. Both limits give the
  // same message, so the three successes show that it is the document's limit that refuses.
  for (const number of [1, 2, 3]) await addView(number);
  await expect(addView(4)).rejects.toThrow("preferences payload too large");
});
