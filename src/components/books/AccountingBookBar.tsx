// Names the accounting book that everything on screen belongs to, and changes it.
import { Link } from "react-router";
import { buttonClasses, IconButton } from "../../design-system/Button.js";
import { ChoiceSelect } from "../../design-system/ChoiceSelect.js";
import { LockIcon, SettingsIcon } from "../../design-system/icons.js";
import { StatusBadge } from "../../design-system/StatusBadge.js";
import { textsToTranslate, useTranslate } from "../../i18n/useTranslate.js";
import { useAccountingBook } from "../../lib/useAccountingBook.js";

const statusTexts: Record<string, string> = textsToTranslate({
  active: "active",
  opening: "opening",
  closed: "closed",
  archived: "archived",
});

export function AccountingBookBar({ canManage = true }: { canManage?: boolean }) {
  const translate = useTranslate();
  const { books, selectedBook, switchBook, lockBook } = useAccountingBook();
  if (!selectedBook) return null;
  const status = selectedBook.status?.toLowerCase() || "active";
  const statusName = (value: string) => translate(statusTexts[value || "active"] ?? value);
  return (
    <section aria-label={translate("Current accounting book")} className="flex min-w-0 items-center gap-1.5">
      {books.length > 1 ? (
        <ChoiceSelect
          id="active-accounting-book"
          aria-label={translate("Switch accounting book")}
          controlSize="compact"
          className="min-w-40"
          value={selectedBook.id}
          onChange={switchBook}
          options={books.map((book) => ({
            value: book.id,
            label: `${book.name} (${statusName(book.status)})`,
          }))}
        />
      ) : (
        <span aria-live="polite" title={selectedBook.name} className="truncate">
          {selectedBook.name}
        </span>
      )}
      {status !== "active" && (
        <span title={translate("Book status: {status}", { status: statusName(status) })}>
          <StatusBadge tone="warning">{statusName(status)}</StatusBadge>
        </span>
      )}
      {selectedBook.passwordProtected && selectedBook.unlocked && (
        <IconButton
          icon={LockIcon}
          size="small"
          label={translate("Lock current book")}
          onClick={() => lockBook(selectedBook.id)}
        />
      )}
      {canManage && (
        <Link
          to="/settings/company/books"
          title={translate("Manage books")}
          aria-label={translate("Manage books")}
          className={buttonClasses({ variant: "plain", size: "small" })}
        >
          <SettingsIcon />
        </Link>
      )}
    </section>
  );
}
