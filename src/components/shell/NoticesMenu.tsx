// What the program has told this person lately, to be read again at leisure.
import { Button } from "../../design-system/Button.js";
import { classNames } from "../../design-system/classNames.js";
import { ErrorIcon, type Icon, InfoIcon, NoticesIcon, SuccessIcon, WarningIcon } from "../../design-system/icons.js";
import { ShellDropdownMenu } from "../../design-system/ShellDropdownMenu.js";
import { EmptyState } from "../../design-system/StateMessage.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { formatRelativeTime } from "../../lib/dateTimeFormat.js";
import { clearNotices, markNoticesRead, type Notice, useNotices } from "../../lib/notices.js";

/**
 * Shows a menu behind an icon that lists the notices from the shared store and counts those that
 * still ask for attention. NoticesMenu reads the list through useNotices and gives each notice to
 * NoticeRow, which takes its icon and colour from looks. Nothing is kept here: clearing and
 * marking as read go back to the store, and marking waits until the panel closes. Since looks is a
 * Record over the tones, a tone without a look does not compile.
 */
const looks: Record<Notice["tone"], [Icon, string]> = {
  info: [InfoIcon, "text-ink-2"],
  success: [SuccessIcon, "text-positive"],
  warning: [WarningIcon, "text-warning"],
  error: [ErrorIcon, "text-negative"],
};

/**
 * With one info and one error unread the count is 1, so the label says 1 and the dot appears. At 0
 * both go, while the notices themselves stay listed until they are cleared.
 */
export function NoticesMenu({ triggerClassName }: { triggerClassName: string }) {
  const translate = useTranslate();
  const notices = useNotices();
  // Good news was seen when it came. What failed may still need somebody.
  const unread = notices.filter(({ read, tone }) => !read && (tone === "error" || tone === "warning")).length;
  // Marking on close rather than on opening lets the unread titles stay bold while the panel is
  // being read.
  return (
    <ShellDropdownMenu
      label={unread > 0 ? translate("Notices, {count} unread", { count: unread }) : translate("Notices")}
      align="end"
      triggerClassName={triggerClassName}
      onClose={markNoticesRead}
      panelClassName="w-90 max-w-[calc(100vw-1rem)]"
      panel={
        <>
          <div className="flex h-11.5 shrink-0 items-center justify-between border-b border-line-2 ps-4 pe-2">
            <h2 className="text-heading">{translate("Notices")}</h2>
            {notices.length > 0 && (
              <Button variant="plain" onClick={clearNotices}>
                {translate("Clear all")}
              </Button>
            )}
          </div>
          <ul className="min-h-0 overflow-y-auto overscroll-contain">
            {notices.map((notice) => (
              <NoticeRow key={notice.id} notice={notice} />
            ))}
          </ul>
          {notices.length === 0 && (
            <EmptyState
              className="px-4 py-3"
              title={translate("Nothing to report")}
              description={translate("Messages that have left the corner of the screen stay here.")}
            />
          )}
        </>
      }
    >
      <span className="relative">
        <NoticesIcon />
        {unread > 0 && (
          <span className="absolute -end-0.5 -top-0.5 size-2 rounded-full border-2 border-frame bg-negative box-content" />
        )}
      </span>
    </ShellDropdownMenu>
  );
}

/**
 * Bold depends on read alone, whatever the tone, so an unread info is bold here though the count
 * above leaves it out. A repeatCount of 1 shows no number and 3 shows ×3.
 */
function NoticeRow({ notice: { tone, title, message, repeatCount, updatedAt, read } }: { notice: Notice }) {
  const [ToneIcon, color] = looks[tone];
  return (
    <li className="flex gap-2.5 border-b border-line px-4 py-2 last:border-b-0">
      <ToneIcon className={classNames("mt-0.5", color)} />
      <div className="min-w-0 flex-1">
        <p className={read ? undefined : "font-semibold"}>
          {title}
          {repeatCount > 1 && <span className="ms-1.5 font-normal text-ink-3">×{repeatCount}</span>}
        </p>
        {message && <p className="text-ink-2 break-words">{message}</p>}
      </div>
      <time dateTime={updatedAt} className="shrink-0 text-label leading-5 text-ink-3">
        {formatRelativeTime(updatedAt)}
      </time>
    </li>
  );
}
