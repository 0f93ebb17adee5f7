// The records of a table on a phone, and a sheet with all that is known of one of them.
import { useState } from "react";
import { useTranslate } from "../../i18n/useTranslate.js";
import { BottomSheet } from "../BottomSheet.js";
import { Button } from "../Button.js";
import { SkeletonRows } from "../StateMessage.js";
import { AdaptiveRecordList } from "./AdaptiveRecordList.js";
import { assignRecordRoles } from "./adaptiveTable.js";
import type { TableContentProps } from "./TableGrid.js";
import { CellContent } from "./TableRow.js";
import { cellText } from "./tableColumn.js";

export function TableRecords<Row>(props: TableContentProps<Row>) {
  const { given, table, selection, currentRow } = props;
  const translate = useTranslate();
  // Holds the row object as it was listed. Unsaved changes are laid over it by currentRow at each
  // drawing, so the values in the sheet include them.
  const [opened, setOpened] = useState<Row | null>(null);
  // Both early returns come after the hooks, which must run in the same order in every render.
  // Loading goes before a message, as in the grid.
  if (props.isLoading) return <SkeletonRows rows={8} className="px-1.5" />;
  if (props.children) return <div className="px-1.5">{props.children}</div>;
  // The column that names a record. Its text is the title of the sheet, with a general title when
  // no column has that role.
  const { primary } = assignRecordRoles(given.columns);
  // Empty while no record is open or when the table has no row actions. Entries with a type of
  // their own are left out below; only plain ones become buttons.
  const actions = opened === null ? [] : (given.rowActions?.(currentRow(opened)) ?? []);
  return (
    <>
      <AdaptiveRecordList
        columns={given.columns}
        rows={table.shown}
        rowKey={table.keyOf}
        scroller={props.scroller}
        rowIndexBase={table.firstNumber - 1}
        renderValue={(row, column) => <CellContent column={column} row={currentRow(row)} />}
        onActivate={(row, bounds) => {
          // A tap takes the first way there is: onOpen, onActivate, or else the sheet. With either
          // handler the sheet can still be reached through onDetails, which is passed only if the
          // table has row actions.
          if (given.onOpen) given.onOpen(currentRow(row));
          else if (given.onActivate) given.onActivate(currentRow(row), bounds);
          else setOpened(row);
        }}
        onDetails={given.rowActions && setOpened}
        // Boxes before every record only once there is something to choose for.
        selectable={table.layout.hasSelection && selection.selected.size > 0}
        selectedSet={selection.selected}
        onToggle={(row) => selection.toggle(table.keyOf(row))}
        rowClassName={given.rowClassName}
      />
      <BottomSheet
        open={opened !== null}
        title={opened !== null && primary ? cellText(primary, opened) : translate("Record details")}
        onClose={() => setOpened(null)}
      >
        {opened !== null && (
          <>
            <dl className="grid grid-cols-[auto_1fr] gap-x-5 gap-y-2">
              {given.columns.map((column) => (
                <div key={column.key} className="contents">
                  <dt className="text-ink-3">{column.header ?? column.key}</dt>
                  <dd className="min-w-0">
                    <CellContent column={column} row={currentRow(opened)} />
                  </dd>
                </div>
              ))}
            </dl>
            <div className="mt-4 flex flex-wrap gap-2">
              {table.layout.hasSelection && (
                <Button
                  onClick={() => {
                    // This button is how a selection begins here, since the boxes in the list
                    // appear only once something is selected. The key must come from the same
                    // keyOf the list uses, or the record would not show as chosen.
                    selection.toggle(table.keyOf(opened));
                    setOpened(null);
                  }}
                >
                  {translate("Select")}
                </Button>
              )}
              {actions.map(
                (item, index) =>
                  item.type === undefined && (
                    <Button
                      key={item.key ?? index}
                      icon={item.icon}
                      variant={item.tone === "danger" ? "danger" : "outline"}
                      disabled={item.disabled}
                      onClick={() => {
                        // The sheet is told to close before the action runs, so a dialog the
                        // action opens does not have to share the screen with it. The action was
                        // taken from this render, so clearing the opened row does not take it
                        // away.
                        setOpened(null);
                        item.onClick?.();
                      }}
                    >
                      {item.label}
                    </Button>
                  ),
              )}
            </div>
          </>
        )}
      </BottomSheet>
    </>
  );
}
