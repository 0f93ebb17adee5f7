// What each release brought, as the history that comes with the program tells it.
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { installationRoot } from "../../../../lib/installationRoot.js";

export type ReleaseNotes = { version: string; date: string | null; changes: string[] };

const mostReleases = 20;

/** Those newer than a version, the latest first. Without the history there is simply no news. */
export async function getChangelog({ since }: { since?: string } = {}) {
  const history = await readFile(join(installationRoot, "CHANGELOG.md"), "utf8").catch(() => "");
  const releases = readReleases(history);
  const entries = since ? releases.filter(({ version }) => isNewer(version, since)) : releases;
  return { entries: entries.slice(0, mostReleases), currentVersion: releases[0]?.version ?? null };
}

/** A release is a heading such as "## 1.2.0 (3 May 2026)", its changes the list below. Any other text is for readers of the file. */
export function readReleases(history: string): ReleaseNotes[] {
  const releases: ReleaseNotes[] = [];
  for (const line of history.split(/\r?\n/)) {
    const [, version, date] = /^##\s+v?(\d+\.\d+(?:\.\d+)?)(?:\s*\(([^)]*)\))?/.exec(line) ?? [];
    if (version) releases.push({ version, date: date?.trim() || null, changes: [] });
    const change = /^\s*[-*]\s+(\S.*)$/.exec(line)?.[1];
    if (change) releases.at(-1)?.changes.push(change.trim());
  }
  return releases;
}

/** A missing part counts as 0: 1.2 is no newer than 1.2.0. */
function isNewer(version: string, than: string): boolean {
  const [parts, earlier] = [version, than].map((text) => text.split(".").map((part) => Number(part) || 0));
  const differing = [0, 1, 2].find((index) => (parts?.[index] ?? 0) !== (earlier?.[index] ?? 0));
  return differing !== undefined && (parts?.[differing] ?? 0) > (earlier?.[differing] ?? 0);
}
