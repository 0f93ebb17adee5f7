// The table views and dashboards that a person keeps for each book. Every view carries the time of its last change, so that
// an old device never takes back what was arranged on a newer one.
import { dayMilliseconds } from "../../../../lib/durations.js";
import { isRecord } from "../../../../lib/isRecord.js";

/** What the view holds belongs to the page that wrote it. `updatedAt` is in milliseconds since 1970. */
export type WorkspaceView = Record<string, unknown> & { updatedAt: number };
export type WorkspaceViews = Record<string, Record<string, WorkspaceView>>;

const viewKeys = [
  /^accounting\.table\.(view|named-views|segments)\.[\w.-]+$/,
  /^kelo\.dashboard\.(registry\.v1|active_id\.v1)$/,
  /^kelo\.dashboard\.(grid_layout|grid_layout_version|widget_layout|layout_locked)\.[\w-]+$/,
  /^kelo\.my_workspace\.widgets$/,
];

export function normalizeWorkspaceViews(stored: unknown): WorkspaceViews {
  return Object.fromEntries(
    entriesOf(stored)
      .filter(([, views]) => isRecord(views))
      .map(([bookKey, views]) => [bookKey, normalizeViews(views)]),
  );
}

/** Views that the change does not name stay, and of two changes made at the same moment the later to arrive counts. */
export function mergeWorkspaceViews(base: WorkspaceViews, change: unknown): WorkspaceViews {
  const merged = { ...base };
  for (const [bookKey, views] of Object.entries(normalizeWorkspaceViews(change))) {
    const kept = merged[bookKey] ?? {};
    const newer = Object.entries(views).filter(([key, view]) => view.updatedAt >= (kept[key]?.updatedAt ?? 0));
    merged[bookKey] = { ...kept, ...Object.fromEntries(newer) };
  }
  return merged;
}

function normalizeViews(views: unknown): Record<string, WorkspaceView> {
  const kept = entriesOf(views).filter(([key]) => viewKeys.some((form) => form.test(key)));
  return Object.fromEntries(
    kept.flatMap(([key, view]) => (isRecord(view) ? [[key, { ...view, updatedAt: timeOf(view.updatedAt) }]] : [])),
  );
}

/** A device whose clock runs ahead must not win for ever: a time in the future counts as none. */
function timeOf(value: unknown): number {
  const time = typeof value === "string" ? Date.parse(value) : value;
  const latest = Date.now() + dayMilliseconds;
  return typeof time === "number" && Number.isInteger(time) && time >= 0 && time <= latest ? time : 0;
}

function entriesOf(value: unknown): [string, unknown][] {
  return isRecord(value) ? Object.entries(value) : [];
}
