// How a person has arranged a table, kept with their preferences for each book, and the arrangements they gave a name.
import { useCallback, useRef, useState } from "react";
import { isRecord } from "../../../lib/isRecord.js";
import { selectedBookId } from "../../lib/accountStorage.js";
import { queuePreferenceChanges } from "../../lib/preferenceSync.js";
import { readStoredProfile } from "../../lib/session.js";
import type { ColumnWidths, TableDensity } from "./adaptiveTable.js";
import type { FilterCondition } from "./tableFilters.js";
import type { SortCriterion, SortDirection } from "./tableRows.js";

export type TableViewSettings = {
  density?: TableDensity;
  hiddenColumns?: string[];
  columnWidths?: ColumnWidths;
  columnOrder?: string[];
  pinnedColumns?: Record<string, "left" | "right">;
  filters?: FilterCondition[];
  groupBy?: string;
  sortKey?: string;
  sortDir?: SortDirection;
  sortCriteria?: SortCriterion[];
};
export type NamedTableView = { name: string; settings: TableViewSettings };

/** The arrangement of the table with this id; without one it lasts as long as the table is on screen. */
export function useTableView(tableId: string | undefined) {
  const [settings, setSettings] = useState<TableViewSettings>(() => readEntry(viewKey(tableId)).settings ?? {});
  const [named, setNamed] = useState<NamedTableView[]>(() => readEntry(namedKey(tableId)).views ?? []);
  const latest = useRef(settings);
  const change = useCallback(
    (patch: TableViewSettings) => {
      latest.current = { ...latest.current, ...patch };
      setSettings(latest.current);
      keepEntry(viewKey(tableId), { settings: latest.current });
    },
    [tableId],
  );
  const changeNamed = (views: NamedTableView[]) => {
    setNamed(views);
    keepEntry(namedKey(tableId), { views });
  };
  return { settings, change, named, changeNamed };
}

type ViewEntry = { settings?: TableViewSettings; views?: NamedTableView[] };

function viewKey(tableId: string | undefined): string | null {
  return tableId ? `accounting.table.view.${tableId}` : null;
}

function namedKey(tableId: string | undefined): string | null {
  return tableId ? `accounting.table.named-views.${tableId}` : null;
}

/** Only this module writes these entries, so their content is what was kept. */
function readEntry(key: string | null): ViewEntry {
  const views = readStoredProfile()?.preferences?.workspaceViews;
  const ofBook = isRecord(views) ? views[bookKey()] : null;
  const entry = isRecord(ofBook) && key ? ofBook[key] : null;
  return isRecord(entry) ? (entry as ViewEntry) : {};
}

function keepEntry(key: string | null, entry: ViewEntry): void {
  if (!key) return;
  queuePreferenceChanges({ workspaceViews: { [bookKey()]: { [key]: { ...entry, updatedAt: Date.now() } } } });
}

function bookKey(): string {
  return String(selectedBookId() ?? "none");
}
