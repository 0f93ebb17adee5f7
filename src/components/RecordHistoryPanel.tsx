// Who did what to a record, and when: the newest first. Only those who may read the audit trail see it.
import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { isRecord } from "../../lib/isRecord.js";
import { classNames } from "../design-system/classNames.js";
import { iconNamed } from "../design-system/iconRegistry.js";
import { Modal } from "../design-system/Modal.js";
import { textToTranslate, useTranslate } from "../i18n/useTranslate.js";
import { getJson } from "../lib/apiRequest.js";
import { formatDateTime } from "../lib/dateTimeFormat.js";
import { useCurrentUser, userHasPrivilege } from "../lib/session.js";
import { RecordSnapshot } from "./RecordSnapshot.js";

/**
 * `details` may have any shape, so it is looked into only through `isRecord`. `area` serves to
 * sort out events, and `id` may be missing.
 */
export type HistoryEvent = {
  id?: string | number;
  at: string;
  action: string;
  area?: string;
  actorName?: string | null;
  details?: unknown;
};
type HistoryTone = "create" | "update" | "delete" | "post";
type HistoryClass = { verb: string; tone: HistoryTone; icon: string };

/**
 * Keyed by every tone, so a new one does not compile until it has a colour.
 */
const toneClasses: Record<HistoryTone, string> = {
  create: "text-positive",
  post: "text-positive",
  update: "text-warning",
  delete: "text-negative",
};

/** The first that fits counts: "updatePostingDate" is an edit, not a posting. */
const classes: readonly [RegExp, HistoryClass][] = [
  [/^create/i, { verb: textToTranslate("Created"), tone: "create", icon: "CirclePlus" }],
  [/^(update|edit)/i, { verb: textToTranslate("Edited"), tone: "update", icon: "PencilLine" }],
  [/^(delete|void)/i, { verb: textToTranslate("Voided / deleted"), tone: "delete", icon: "Trash2" }],
  [/post/i, { verb: textToTranslate("Posted"), tone: "post", icon: "CircleCheck" }],
  [/close/i, { verb: textToTranslate("Closed"), tone: "post", icon: "Lock" }],
  [/reopen/i, { verb: textToTranslate("Reopened"), tone: "update", icon: "LockOpen" }],
];

/**
 * The verb comes back untranslated; the list translates it when drawing.
 */
export function classifyHistoryAction(action: string): HistoryClass {
  // The first three patterns look only at the start of the action, the others anywhere in it.
  // "voidPostedInvoice" therefore counts as voided, because its pattern stands before the one for
  // "post". A new pattern must be placed with this in mind.
  const known = classes.find(([pattern]) => pattern.test(action))?.[1];
  // An unknown action is shown under its own name, and an empty one as "Activity".
  return known ?? { verb: action || textToTranslate("Activity"), tone: "update", icon: "Activity" };
}

/** Whether the event tells how the record looked. */
export function hasRecordSnapshot(details: unknown): boolean {
  // One filled field is enough: a new record with `before` null and `after` set counts. A field
  // that is null, 0 or "" does not, and details that are no record never do.
  return isRecord(details) && ["snapshot", "after", "before", "version"].some((name) => Boolean(details[name]));
}

/** Which rules an unusual record has met. */
function reasonsOf(details: unknown): string[] {
  // Missing details, missing rules or rules that are no list give an empty list, and entries that
  // are not text are left out. The caller can join the result without further checks.
  const rules = isRecord(details) ? details.rules : null;
  return Array.isArray(rules) ? rules.filter((rule) => typeof rule === "string") : [];
}

type RecordHistoryPanelProps = { entityType: string; entityId: number; className?: string };

export function RecordHistoryPanel({ entityType, entityId, className }: RecordHistoryPanelProps) {
  const translate = useTranslate();
  // Without this privilege the query below is disabled and sends no request.
  const mayRead = userHasPrivilege(useCurrentUser(), "audit.read");
  // The empty list stands in while nothing has arrived, be it that the query is loading, disabled
  // or has failed. The panel then shows nothing at all, not even an error. Type and id are both in
  // the key, so two records never share a cached history.
  const { data: events = [] } = useQuery({
    queryKey: ["record-history", entityType, entityId],
    // Nothing here sorts: the events appear in the order of the answer.
    queryFn: () => getJson<HistoryEvent[]>(`/admin/audit-events?entityType=${entityType}&entityId=${entityId}`),
    enabled: mayRead,
  });
  // What the workflow passes on was recorded already when it was done.
  const own = events.filter(({ area }) => area !== "businessWorkflow");
  // Tested after the filter, so a record with nothing but workflow events gets no bare heading.
  if (own.length === 0) return null;
  return (
    <section className={className}>
      <h2 className="mb-1 font-semibold">{translate("History")}</h2>
      <HistoryList events={own} />
    </section>
  );
}

/**
 * Needs no record and asks for nothing itself: it draws the events it is given, so it can be used
 * apart from the panel. One dialog serves all rows.
 */
export function HistoryList({ events }: { events: readonly HistoryEvent[] }) {
  const translate = useTranslate();
  // Holds the event itself, not its place in the list, so the open dialog keeps its content when
  // the list is loaded anew. Null closes it.
  const [opened, setOpened] = useState<HistoryEvent | null>(null);
  return (
    <>
      <ol>
        {events.map(({ id, at, action, actorName, details }, index) => {
          const { verb, tone, icon } = classifyHistoryAction(action);
          const HistoryIcon = iconNamed(icon);
          // The rules are translated one by one before they are joined. With none the text is
          // empty and its place in the row is left out.
          const reasons = reasonsOf(details)
            .map((rule) => translate(rule))
            .join(", ");
          return (
            <li key={id ?? index} className="flex h-7.5 items-center gap-2">
              <HistoryIcon aria-hidden="true" className={classNames("shrink-0", toneClasses[tone])} />
              <span className="shrink-0 font-medium">{translate(verb)}</span>
              {reasons && <span className="truncate text-ink-2">{reasons}</span>}
              {actorName && <span className="truncate text-ink-2">{actorName}</span>}
              <time dateTime={at} className="shrink-0 text-ink-3 tabular-nums">
                {formatDateTime(at)}
              </time>
              {hasRecordSnapshot(details) && (
                <button
                  type="button"
                  className="text-accent-text hover:underline"
                  title={translate("As it was recorded, {time}", { time: formatDateTime(at) })}
                  onClick={() => setOpened({ id, at, action, details })}
                >
                  {translate("Show")}
                </button>
              )}
            </li>
          );
        })}
      </ol>
      <Modal
        open={opened !== null}
        title={translate("As it was recorded")}
        context={opened && formatDateTime(opened.at)}
        onClose={() => setOpened(null)}
      >
        <RecordSnapshot details={isRecord(opened?.details) ? opened.details : {}} />
      </Modal>
    </>
  );
}
