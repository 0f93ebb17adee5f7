// Arranges a table for the person who looks at it: columns, row height, groups, conditions, and views with a name.
import { type ReactNode, useState } from "react";
import { useTranslate } from "../../i18n/useTranslate.js";
import { Button, buttonClasses, IconButton } from "../Button.js";
import { ChoiceSelect } from "../ChoiceSelect.js";
import { Checkbox, Segments } from "../Choices.js";
import { promptText } from "../dialogs.js";
import { AddIcon, CloseIcon, PinIcon, SortDownIcon, SortUpIcon, ViewIcon } from "../icons.js";
import { ShellDropdownMenu } from "../ShellDropdownMenu.js";
import type { TableDensity } from "./adaptiveTable.js";
import { FilterConditions } from "./FilterConditions.js";
import type { DataTableProps } from "./tableProps.js";
import { groupableColumns } from "./tableRows.js";
import { quickFilterKey, type useDataTable } from "./useDataTable.js";

/**
 * Offers the personal arrangement of a table in a panel that opens from the toolbar. There is no
 * draft and no confirming: each choice goes straight to the table's view, filters or page size,
 * and the panel shows what comes back from there. The whole arrangement can be kept under a name,
 * applied again or forgotten. Ready-made filters share one list with the conditions set here, so
 * they are sorted out by their key when the list is read and put back when it is written.
 */
type TableViewMenuProps<Row> = { given: DataTableProps<Row>; table: ReturnType<typeof useDataTable<Row>> };

export function TableViewMenu<Row>({ given, table }: TableViewMenuProps<Row>) {
  const translate = useTranslate();
  // Held here rather than in the panel, as both the trigger and the menu's closing change it.
  const [isOpen, setIsOpen] = useState(false);
  // The number beside the trigger leaves the ready-made filter out, because the toolbar shows that
  // one itself. Three filters, one of them ready-made, give 2.
  const conditions = table.state.filters.filter(({ key }) => key !== quickFilterKey).length;
  return (
    <ShellDropdownMenu
      label={translate("View")}
      align="end"
      isOpen={isOpen}
      onToggle={() => setIsOpen(!isOpen)}
      onClose={() => setIsOpen(false)}
      panelClassName="w-84 max-w-full"
      panel={<ViewPanel given={given} table={table} />}
      triggerClassName={buttonClasses({ variant: "plain", className: "font-normal text-ink aria-expanded:bg-press" })}
    >
      <ViewIcon className="text-ink-2" />
      {!table.room.compact && translate("View")}
      {conditions > 0 && <span className="text-ink-3 tabular-nums">{conditions}</span>}
    </ShellDropdownMenu>
  );
}

/**
 * Some parts depend on the page: grouping needs columns fit for it, page size needs paging or a
 * given `totalRows`, and conditions need `totalRows` to be absent.
 */
function ViewPanel<Row>({ given, table }: TableViewMenuProps<Row>) {
  const translate = useTranslate();
  const { state, density, all, paging } = table;
  // `settings` is the arrangement in force and `named` the list of kept ones. Each control hands
  // `change` only the field it is about.
  const { settings, change, named, changeNamed } = state.view;
  // With `totalRows` given there are no choices, so the part for groups is not drawn at all.
  const groupable = given.totalRows === undefined ? groupableColumns(given.columns, all) : [];
  const densities: { value: TableDensity; label: string }[] = [
    { value: "ultra", label: translate("Smallest") },
    { value: "compact", label: translate("Small") },
    { value: "standard", label: translate("Medium") },
    { value: "spacious", label: translate("Large") },
  ];
  // A name is used once, since it is also the key of the drawn list. Saving "A" beside "A" and "B"
  // drops the old "A" and leaves "B", "A". Names are compared exactly, so "a" would be a view of
  // its own.
  const saveView = async () => {
    const name = await promptText({ title: translate("Name this view"), required: true });
    // Without a name nothing is saved and the kept views stay as they are.
    if (!name) return;
    changeNamed([...named.filter((view) => view.name !== name), { name, settings: state.currentView() }]);
  };
  return (
    <div data-workspace-dirty-ignore="true" className="flex min-h-0 flex-col gap-4 overflow-y-auto p-4">
      <Part title={translate("Row height")}>
        <Segments
          framed
          legend={translate("Row height")}
          value={density}
          onChange={(value) => change({ density: value })}
          options={densities}
        />
      </Part>
      {groupable.length > 0 && (
        <Part title={translate("Group by")}>
          <ChoiceSelect
            aria-label={translate("Group by")}
            value={settings.groupBy ?? ""}
            onChange={(groupBy) => change({ groupBy })}
            options={[
              { value: "", label: translate("No groups") },
              ...groupable.map(({ key, header }) => ({ value: key, label: header ?? key })),
            ]}
          />
        </Part>
      )}
      {(given.paginate || given.totalRows !== undefined) && (
        <Part title={translate("Rows on a page")}>
          <Segments
            framed
            legend={translate("Rows on a page")}
            value={String(paging.pageSize)}
            onChange={(size) => state.setPageSize(Number(size))}
            options={(given.pageSizeOptions ?? [10, 25, 50, 100]).map((size) => ({
              value: String(size),
              label: String(size),
            }))}
          />
        </Part>
      )}
      {given.totalRows === undefined && (
        <Part title={translate("Conditions")}>
          <FilterConditions
            columns={given.columns}
            conditions={state.filters.filter(({ key }) => key !== quickFilterKey)}
            onChange={(conditions) =>
              state.setFilters([...state.filters.filter(({ key }) => key === quickFilterKey), ...conditions])
            }
          />
        </Part>
      )}
      <Part title={translate("Columns")}>
        <ColumnList given={given} table={table} />
      </Part>
      <Part title={translate("Saved views")}>
        <div className="flex flex-wrap items-center gap-1">
          {named.map((view) => (
            <span key={view.name} className="inline-flex items-center rounded-control border border-line-2">
              <Button variant="plain" size="small" onClick={() => state.applyView(view.settings)}>
                {view.name}
              </Button>
              <IconButton
                icon={CloseIcon}
                size="small"
                label={translate("Forget the view {name}", { name: view.name })}
                onClick={() => changeNamed(named.filter((other) => other !== view))}
              />
            </span>
          ))}
          <Button variant="plain" size="small" icon={AddIcon} onClick={saveView}>
            {translate("Keep this view")}
          </Button>
          <Button variant="plain" size="small" onClick={() => state.applyView({})}>
            {translate("Back to the usual view")}
          </Button>
        </div>
      </Part>
    </div>
  );
}

/**
 * Lists hidden columns as well, so that they can be brought back and moved. The last column still
 * shown cannot be unticked: with four columns and three hidden, its box is disabled.
 */
function ColumnList<Row>({ given, table }: TableViewMenuProps<Row>) {
  const translate = useTranslate();
  const { settings, change } = table.state.view;
  // An arrangement may lack any of these; the defaults stand for nothing hidden, the given order
  // and nothing pinned.
  const { hiddenColumns = [], columnOrder = [], pinnedColumns = {} } = settings;
  const known = given.columns.map(({ key }) => key);
  // A kept order can differ from the columns of today. Keys that no longer exist are dropped, and
  // columns the order does not know follow at the end. With columns a, b, c and a kept order of c,
  // x, a, the list reads c, a, b.
  const order = [
    ...columnOrder.filter((key) => known.includes(key)),
    ...known.filter((key) => !columnOrder.includes(key)),
  ];
  // Takes the key out and puts it back at its former place plus the step. In a, b, c, moving b by
  // -1 leaves a, c and inserts at 1 - 1 = 0, which gives b, a, c. The full order is handed on,
  // hidden columns included, so one step may pass a column that is not shown.
  const move = (key: string, step: number) => {
    const next = order.filter((other) => other !== key);
    // `splice` counts a negative place from the end, so the place is held at zero or above.
    next.splice(Math.max(0, order.indexOf(key) + step), 0, key);
    change({ columnOrder: next });
  };
  return (
    <ul className="-mx-1">
      {order.map((key, index) => {
        const name = given.columns.find((column) => column.key === key)?.header ?? key;
        // The view names what is hidden, not what is shown, so a column it has never heard of
        // appears by itself.
        const isShown = !hiddenColumns.includes(key);
        // Splits this column's pin from the others without touching the settings. Unpinning hands
        // on `otherPins`, where the key is gone altogether; pinning from here is to the left.
        const { [key]: pin, ...otherPins } = pinnedColumns;
        return (
          <li key={key} className="group flex h-7.5 items-center rounded-control px-1 hover:bg-hover">
            <Checkbox
              label={name}
              checked={isShown}
              disabled={isShown && hiddenColumns.length >= known.length - 1}
              onChange={() =>
                change({
                  hiddenColumns: isShown ? [...hiddenColumns, key] : hiddenColumns.filter((other) => other !== key),
                })
              }
              className="min-w-0 flex-1 truncate"
            />
            <IconButton
              icon={PinIcon}
              size="small"
              label={translate("Keep {column} in view", { column: name })}
              aria-pressed={pin !== undefined}
              className="opacity-0 group-hover:opacity-100 focus:opacity-100 aria-pressed:text-accent-text aria-pressed:opacity-100"
              onClick={() => change({ pinnedColumns: pin ? otherPins : { ...otherPins, [key]: "left" } })}
            />
            <IconButton
              icon={SortUpIcon}
              size="small"
              label={translate("Move {column} up", { column: name })}
              disabled={index === 0}
              className="opacity-0 group-hover:opacity-100 focus:opacity-100 disabled:invisible"
              onClick={() => move(key, -1)}
            />
            <IconButton
              icon={SortDownIcon}
              size="small"
              label={translate("Move {column} down", { column: name })}
              disabled={index === order.length - 1}
              className="opacity-0 group-hover:opacity-100 focus:opacity-100 disabled:invisible"
              onClick={() => move(key, 1)}
            />
          </li>
        );
      })}
    </ul>
  );
}

/**
 * Gives each group of controls in the panel the same small heading.
 */
function Part({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section>
      <h2 className="mb-1 text-label text-ink-3">{title}</h2>
      {children}
    </section>
  );
}
