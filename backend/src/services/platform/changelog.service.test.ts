// The history of releases, as people write it.
import { expect, test } from "vitest";
import { getChangelog, readReleases } from "./changelog.service.js";

test("releases and their changes are found among everything else that the history says", () => {
  // Three lines must leave no trace: the change before any release has no entry to join, the lone
  // "-" has no text, and "### 1.9.9" is a heading of the wrong depth.
  const history = [
    "# Changes",
    "- before any release",
    "## v2.0 (4 May 2026) with thanks",
    "Some words.",
    "- First ",
    "  * Second",
    "-",
    "### 1.9.9",
    "## 1.10.3",
    "- Third",
  ].join("\r\n");
  expect(readReleases(history)).toEqual([
    { version: "2.0", date: "4 May 2026", changes: ["First", "Second"] },
    { version: "1.10.3", date: null, changes: ["Third"] },
  ]);
});

test("whoever has seen the latest release gets no news, whatever the form of its number", async () => {
  const { entries, currentVersion } = await getChangelog();
  expect(entries[0]).toMatchObject({ version: currentVersion, changes: expect.arrayContaining([expect.any(String)]) });
  // Only three parts are compared and missing ones count as 0, so an added ".0" changes nothing,
  // and "100" is read as 100.0.0.
  for (const since of [String(currentVersion), `${currentVersion}.0`, "100", "10.0.0"]) {
    expect(await getChangelog({ since }), since).toEqual({ entries: [], currentVersion });
  }
  expect((await getChangelog({ since: "0.0.9" })).entries).toEqual(entries);
});
