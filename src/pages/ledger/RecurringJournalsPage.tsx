// Journals that come round again: kept once as templates, and written for every day that has come when someone asks.
import { useQuery } from "@tanstack/react-query";
import { DataTable } from "../../design-system/DataTable.js";
import { useDialogs } from "../../design-system/dialogs.js";
import { AddIcon, DeleteIcon, PauseIcon, RecurringIcon, ResumeIcon } from "../../design-system/icons.js";
import { PageHeader } from "../../design-system/PageHeader.js";
import { PageShell } from "../../design-system/PageShell.js";
import { useOpenedWindow } from "../../design-system/useOpenedWindow.js";
import { textsToTranslate, useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { getJson, sendJson } from "../../lib/apiRequest.js";
import { useCurrentUser, userHasPrivilege } from "../../lib/session.js";
import { showToast } from "../../lib/toasts.js";
import { useNewRecordRequest } from "../../lib/useNewRecordRequest.js";
import { type Frequency, frequencies, RecurringWindow } from "./RecurringWindow.js";

/**
 * Lists the templates of repeating journals and offers the actions on them: run what is due,
 * create, pause, resume and delete. One privilege decides whether these are offered; without it
 * the page is a plain list. Rows come from a single query, and the actions send their requests
 * through small functions that turn a failure into a toast. New templates are made in a separate
 * window, which is opened from the header or by a request for a new record that the page picks up
 * when it is shown.
 */
type Template = {
  id: number;
  name: string;
  frequency: Frequency;
  interval: number;
  nextRunDate: string;
  endDate: string | null;
  autoPost: boolean;
  status: "active" | "paused" | "completed";
  runCount: number;
};
/**
 * A run that succeeds as a request may still carry errors of single templates, so `results` must
 * be looked through as well.
 */
type RunAnswer = { dueCount: number; generated: number; results: { name: string; error?: string | null }[] };

/**
 * Needs a text for each status a template can have, as the table looks its words up here.
 */
const states = textsToTranslate({ active: "Active", paused: "Paused", completed: "Completed" });

export function RecurringJournalsPage() {
  const translate = useTranslate();
  const { confirm } = useDialogs();
  const request = useNewRecordRequest();
  const mayManage = userHasPrivilege(useCurrentUser(), "gl.manage");
  // A request for a new record opens the window only for those who may manage templates; for
  // others the answer is null, just as when nothing was asked.
  const template = useOpenedWindow(() => (mayManage && request.isAsked ? {} : null));
  const { data, error, refetch } = useQuery({
    queryKey: ["recurring"],
    queryFn: () => getJson<Template[]>("/gl/recurring"),
  });

  // Two kinds of failure are kept apart: a template that stopped is named in a warning beside what
  // was generated, while a request that failed as a whole ends in the catch below.
  const runDue = async () => {
    try {
      const { generated, dueCount, results } = await sendJson<RunAnswer>("POST", "/gl/recurring/run-due", {});
      // The others have run; the one that stopped waits at the day that failed.
      const failures = results.flatMap((result) => (result.error ? [`${result.name}: ${result.error}`] : []));
      // With 3 templates due and one of them failing, the message gives the 3, then the name and
      // error of that one, and the tone is a warning.
      showToast({
        title: translate("Generated {count} transactions", { count: generated }),
        message: [translate("{count} templates were due.", { count: dueCount }), ...failures].join(" "),
        tone: failures.length > 0 ? "warning" : "success",
      });
    } catch (failure) {
      showToast({ title: translate("Run failed"), message: messageOf(failure), tone: "error" });
    }
  };
  // Takes a function rather than a promise, so that the request starts inside the try. Failures
  // end here in a toast with the label as its title, so callers need no catch of their own;
  // success is silent.
  const change = async (label: string, send: () => Promise<unknown>) => {
    try {
      await send();
    } catch (failure) {
      showToast({ title: label, message: messageOf(failure), tone: "error" });
    }
  };
  // Sends only the two states a user may choose. A completed template is offered neither pause nor
  // resume, since the row actions test for active and paused.
  const setStatus = ({ id, name }: Template, status: "active" | "paused") =>
    change(translate("Could not change {name}", { name }), () =>
      sendJson("PUT", `/gl/recurring/${id}/status`, { status }),
    );
  const remove = async ({ id, name }: Template) => {
    const isConfirmed = await confirm({
      title: translate("Delete {name}?", { name }),
      description: translate("Journals that it has already written stay in the books."),
      confirmLabel: translate("Delete template"),
      variant: "danger",
    });
    // Nothing has been sent up to here, so declining leaves the template as it was.
    if (!isConfirmed) return;
    await change(translate("Could not delete {name}", { name }), () => sendJson("DELETE", `/gl/recurring/${id}`));
  };
  return (
    <PageShell>
      <PageHeader
        eyebrow={translate("General ledger")}
        title={translate("Recurring journals")}
        actions={[
          mayManage && {
            label: translate("Run what is due"),
            icon: RecurringIcon,
            variant: "outline",
            onClick: runDue,
          },
          mayManage && { label: translate("New recurring journal"), icon: AddIcon, onClick: () => template.open({}) },
        ]}
      />
      <DataTable<Template>
        tableId="recurring-journals"
        rows={data}
        error={error}
        onRetry={refetch}
        emptyKind="recurring"
        rowActions={(template) =>
          mayManage
            ? [
                ...(template.status === "active"
                  ? [{ label: translate("Pause"), icon: PauseIcon, onClick: () => setStatus(template, "paused") }]
                  : []),
                ...(template.status === "paused"
                  ? [{ label: translate("Resume"), icon: ResumeIcon, onClick: () => setStatus(template, "active") }]
                  : []),
                {
                  label: translate("Delete"),
                  icon: DeleteIcon,
                  tone: "danger" as const,
                  // Here `template` is the row, hiding the window of the same name outside this
                  // callback.
                  onClick: () => remove(template),
                },
              ]
            : []
        }
        columns={[
          { key: "name", header: translate("Name"), mobileRole: "primary" },
          {
            key: "frequency",
            header: translate("Repeats"),
            // The factor appears only above 1: monthly with an interval of 3 reads "Monthly × 3",
            // with 1 just "Monthly".
            render: ({ frequency, interval }) =>
              interval > 1 ? `${translate(frequencies[frequency])} × ${interval}` : translate(frequencies[frequency]),
          },
          { key: "nextRunDate", header: translate("Next on"), type: "date" },
          { key: "endDate", header: translate("Ends on"), type: "date", priority: 5 },
          { key: "autoPost", header: translate("Posts at once"), type: "boolean", priority: 6 },
          { key: "status", header: translate("Status"), render: ({ status }) => translate(states[status]) },
          { key: "runCount", header: translate("Journals written"), type: "number", priority: 7 },
        ]}
      />
      {template.opened && (
        <RecurringWindow
          key={template.opened.key}
          onClose={() => {
            // The window may have been opened by the button or by the request for a new record, so
            // closing it settles both.
            template.close();
            request.finish();
          }}
        />
      )}
    </PageShell>
  );
}
