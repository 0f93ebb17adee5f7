// The ready-made page for a simple register: its list, a form to add and change records, and the keys for both.
import { type ReactNode, useState } from "react";
import { useFrameShortcuts } from "../components/shell/useFrameShortcuts.js";
import { useTranslate } from "../i18n/useTranslate.js";
import { Button } from "./Button.js";
import { DataTable } from "./DataTable.js";
import { useDialogs } from "./dialogs.js";
import type { FormField } from "./FormFields.js";
import type { HeaderAction } from "./headerActions.js";
import { AddIcon, DeleteIcon, EditIcon, ShowIcon } from "./icons.js";
import { PageHeader } from "./PageHeader.js";
import { PageShell, TablePane } from "./PageShell.js";
import { RecordEditor } from "./RecordEditor.js";
import { readField, type TableColumn } from "./table/tableColumn.js";
import type { DataTableProps } from "./table/tableProps.js";
import type { RowKey } from "./table/useTableSelection.js";

/**
 * Joins a table, a page header and a record form around two pieces of state: the chosen row and
 * the row being edited. Activating a row sets `selected`, which feeds the inspector, the header
 * buttons and the shortcuts; row actions pass their own row instead. Creating and editing both set
 * `editing`, which gives `RecordEditor` its record, and closing the editor clears it. Archiving
 * and bulk deletion ask for confirmation first, and a completed save, archive or deletion drops
 * the choice.
 */
type ListPageProps<Row extends object> = Pick<
  DataTableProps<Row>,
  "tableId" | "rows" | "error" | "onRetry" | "searchPlaceholder" | "quickFilters" | "emptyTitle" | "emptyDescription"
> & {
  title: string;
  subtitle?: string;
  /** The area the page belongs to. */
  eyebrow?: ReactNode;
  columns: readonly TableColumn<Row>[];
  /** "New placement". */
  createLabel: string;
  /** A fresh record for the form. */
  makeNew: () => Row;
  /**
   * The function form is called with the form's values and the mode, so one field can depend on
   * the value of another.
   */
  fields: readonly FormField[] | ((values: Row, mode: "create" | "edit") => readonly FormField[]);
  /** Saves the form. What it throws is shown there, and the form stays open. The list is read again by itself. */
  onSave: (values: Row, mode: "create" | "edit", record: Row | null) => unknown;
  /** Archives or deletes, as `archiveActionLabel` says. */
  onArchive?: (record: Row) => unknown;
  archiveActionLabel?: string;
  /** Opens the record itself; without it, Enter opens the form. */
  onView?: (record: Row) => void;
  /** More about the chosen record, beside the table. */
  inspector?: (record: Row) => ReactNode;
  extraActions?: readonly HeaderAction[];
  /**
   * Without it the table gets no actions for selected rows.
   */
  onBulkDelete?: (keys: RowKey[]) => unknown;
};

/**
 * The mode is kept beside the record because a record from `makeNew` is a full `Row` and could not
 * be told from an existing one.
 */
type Editing<Row> = { mode: "create" | "edit"; record: Row };

export function ListPage<Row extends object>(props: ListPageProps<Row>) {
  const { createLabel, makeNew, onSave, onArchive, onView, onBulkDelete, fields } = props;
  const translate = useTranslate();
  const { confirm } = useDialogs();
  // Holds the row object itself, so once `rows` has been read again it may be an older object than
  // the one in the table. That is why `isCurrent` compares ids and not objects.
  const [selected, setSelected] = useState<Row | null>(null);
  const [editing, setEditing] = useState<Editing<Row> | null>(null);
  const archiveLabel = props.archiveActionLabel ?? translate("Archive");

  // `makeNew` runs at each call, so no two new records share values left from an earlier form,
  // provided it returns a new object.
  const create = () => setEditing({ mode: "create", record: makeNew() });
  // Null is accepted and ignored, so the shortcuts can pass `selected` without checking it.
  const edit = (record: Row | null) => record && setEditing({ mode: "edit", record });
  // A null record falls through to `edit`, which does nothing with it.
  const open = (record: Row | null) => (record && onView ? onView(record) : edit(record));
  // Serves the Delete key, the header button and the row action. It returns early when there is no
  // record or the page cannot archive, so the shortcut can stay registered on every page.
  const archive = async (record: Row | null) => {
    if (!record || !onArchive) return;
    const isConfirmed = await confirm({
      title: archiveLabel,
      description: translate("{action} {record}. This cannot be undone.", {
        action: archiveLabel,
        record: recordLabel(record),
      }),
      confirmLabel: archiveLabel,
      variant: "danger",
    });
    if (!isConfirmed) return;
    await onArchive(record);
    // Comes after the await: if `onArchive` rejects, the record stays chosen.
    setSelected(null);
  };
  // `clear` comes from the table and empties its selection. It runs after the deletion, so a
  // refusal or a failure leaves the rows selected for another try.
  const deleteAll = async (keys: RowKey[], clear: () => void) => {
    const isConfirmed = await confirm({
      title: translate("Confirm"),
      description: translate("Delete {count} selected records? This cannot be undone.", { count: keys.length }),
      confirmLabel: translate("Continue"),
      variant: "danger",
    });
    if (!isConfirmed) return;
    await onBulkDelete?.(keys);
    clear();
    setSelected(null);
  };
  // These keys work on the chosen row and do nothing while `selected` is null.
  useFrameShortcuts({
    F2: () => edit(selected),
    "Ctrl+E": () => edit(selected),
    Delete: () => archive(selected),
    "Alt+Enter": () => open(selected),
  });

  // An entry is false when its action does not apply: edit and archive need a chosen row, and
  // archive also needs `onArchive`. In the extra actions "outline" stands before the spread, so an
  // action's own variant replaces it.
  const actions: (HeaderAction | false)[] = [
    ...(props.extraActions ?? []).map((action) => ({ variant: "outline" as const, ...action })),
    selected !== null && {
      key: "edit",
      label: translate("Edit"),
      icon: EditIcon,
      variant: "outline",
      onClick: () => edit(selected),
    },
    selected !== null &&
      onArchive !== undefined && {
        key: "archive",
        label: archiveLabel,
        icon: DeleteIcon,
        variant: "danger",
        onClick: () => archive(selected),
      },
    { key: "create", label: createLabel, icon: AddIcon, onClick: create },
  ];
  return (
    <PageShell>
      <PageHeader title={props.title} subtitle={props.subtitle} eyebrow={props.eyebrow} actions={actions} />
      <TablePane inspector={selected !== null && props.inspector?.(selected)}>
        <DataTable<Row>
          tableId={props.tableId}
          columns={props.columns}
          rows={props.rows}
          error={props.error}
          onRetry={props.onRetry}
          searchPlaceholder={props.searchPlaceholder}
          quickFilters={props.quickFilters}
          emptyTitle={props.emptyTitle}
          emptyDescription={props.emptyDescription}
          onActivate={setSelected}
          onOpen={open}
          isCurrent={(row) => selected !== null && recordId(row) === recordId(selected)}
          rowActions={(row) => [
            ...(onView ? [{ key: "view", label: translate("View"), icon: ShowIcon, onClick: () => onView(row) }] : []),
            { key: "edit", label: translate("Edit"), icon: EditIcon, shortcut: "F2", onClick: () => edit(row) },
            ...(onArchive
              ? [
                  {
                    key: "archive",
                    label: archiveLabel,
                    icon: DeleteIcon,
                    shortcut: "Delete",
                    tone: "danger" as const,
                    // Works on the row whose action was used, which need not be the chosen one.
                    onClick: () => archive(row),
                  },
                ]
              : []),
          ]}
          selectionActions={
            onBulkDelete &&
            ((rows, clear) => (
              <Button variant="danger" icon={DeleteIcon} onClick={() => deleteAll(rows.map(recordId), clear)}>
                {translate("Delete")}
              </Button>
            ))
          }
        />
      </TablePane>
      <RecordEditor
        title={
          editing?.mode === "edit" ? translate("Edit {record}", { record: recordLabel(editing.record) }) : createLabel
        }
        record={editing?.record ?? null}
        fields={(values) => (typeof fields === "function" ? fields(values, editing?.mode ?? "create") : fields)}
        onSave={async (values) => {
          if (!editing) return;
          // A new record passes null as the third argument, so `onSave` can tell that there is
          // nothing to compare with. When it rejects, the next line is not reached and the choice
          // stays.
          await onSave(values, editing.mode, editing.mode === "edit" ? editing.record : null);
          setSelected(null);
        }}
        onClose={() => setEditing(null)}
      />
    </PageShell>
  );
}

/**
 * The key for comparing rows and for bulk deletion. Numbers stay numbers and other values become
 * text, so 7 and "7" are different keys. Each row needs an id of its own: without one the key is
 * "", which two such rows would share.
 */
function recordId(record: object): RowKey {
  const id = readField(record, "id");
  return typeof id === "number" ? id : String(id ?? "");
}

/**
 * Names a record in questions and titles. `||` also skips an empty text: a record with id 12, name
 * "" and title "North" is called "North", and without that title "12".
 */
function recordLabel(record: object): string {
  return String(readField(record, "name") || readField(record, "title") || recordId(record));
}
