// Names the company and the accounting book that everything on screen belongs to, and changes it.
import { useNavigate } from "react-router";
import { classNames } from "../../design-system/classNames.js";
import { CheckIcon, LedgerIcon, LockIcon, SettingsIcon, SwitchIcon } from "../../design-system/icons.js";
import { type MenuItem, ShellDropdownMenu } from "../../design-system/ShellDropdownMenu.js";
import { StatusBadge } from "../../design-system/StatusBadge.js";
import { textsToTranslate, useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { useBranding } from "../../lib/appearance/branding.js";
import { showToast } from "../../lib/toasts.js";
import { type AccountingBook, useAccountingBook } from "../../lib/useAccountingBook.js";
import { KeloMark } from "../KeloMark.js";

/**
 * The keys are in lower case, because the status is lowered before the lookup. A status that is
 * not listed here shows no badge.
 */
const statusTexts: Record<string, string> = textsToTranslate({
  opening: "opening",
  closed: "closed",
  archived: "archived",
});

type AccountingBookBarProps = {
  /** Where books are created and closed, for those who may. */
  managePath?: string;
  /** Only the mark, where there is no room. */
  compact?: boolean;
  className?: string;
};

export function AccountingBookBar({ managePath, compact = false, className }: AccountingBookBarProps) {
  const translate = useTranslate();
  const navigate = useNavigate();
  const { appName, logoUrl } = useBranding();
  const { books, selectedBook, switchBook, lockBook } = useAccountingBook();
  // A book without a status looks up the empty string, finds nothing and so gets no badge.
  const status = selectedBook && statusTexts[selectedBook.status?.toLowerCase() ?? ""];
  // The name from the branding stands in while no book is selected or the book carries no legal
  // entity.
  const company = selectedBook?.legalEntityName ?? appName;
  // A company with one book knows it by its own name.
  const bookName = books.length > 1 && selectedBook ? selectedBook.name : "";
  // Handles its own failure, since the menu item starts it without waiting for the result.
  const lock = async (book: AccountingBook) => {
    try {
      await lockBook(book.id);
    } catch (failure) {
      showToast({ title: translate("The book stays open"), message: messageOf(failure), tone: "error" });
    }
  };

  const items: MenuItem[] = [];
  // With a single book there is nothing to switch to, so neither the heading nor the list appears.
  if (books.length > 1) {
    items.push({ type: "label", label: translate("Switch accounting book") });
    for (const book of books) {
      // The tick goes by object identity, so selectedBook has to be the very object held in books;
      // an equal copy would get none. It also comes before the lock: a selected book that is
      // locked shows the tick, another locked one the lock.
      const icon = book === selectedBook ? CheckIcon : book.passwordProtected && !book.unlocked ? LockIcon : LedgerIcon;
      // Locked books can be chosen as well; the switch itself asks for no password here.
      items.push({ key: String(book.id), label: book.name, icon, onClick: () => switchBook(book.id) });
    }
  }
  // Offered only where locking changes something: the book has a password and is open now.
  if (selectedBook?.passwordProtected && selectedBook.unlocked) {
    items.push({ label: translate("Lock current book"), icon: LockIcon, onClick: () => lock(selectedBook) });
  }
  // Without a path the entry is left out.
  if (managePath) {
    items.push({ label: translate("Manage books"), icon: SettingsIcon, onClick: () => navigate(managePath) });
  }

  // Shared by the plain bar and the menu button, so both look the same. In compact form only the
  // logo or mark is left, and the names reach the reader through the label of the menu.
  const content = (
    <>
      {logoUrl ? <img src={logoUrl} alt="" className="size-5 rounded-badge" /> : <KeloMark className="size-5" />}
      {!compact && (
        <span className="truncate text-ink-3">
          <span className="font-semibold text-ink">{company}</span> {bookName}
        </span>
      )}
      {!compact && status && <StatusBadge tone="pending">{translate(status)}</StatusBadge>}
    </>
  );
  const classes = classNames("flex min-w-0 items-center gap-2.5 px-3.5", className);
  // One book, nothing to lock and no path to manage leave the menu empty, so the bar is plain
  // content and not a button that opens nothing.
  if (items.length === 0) return <div className={classes}>{content}</div>;
  return (
    <ShellDropdownMenu
      label={translate("Current accounting book: {name}", { name: `${company} ${bookName}`.trim() })}
      items={items}
      triggerClassName={classNames(classes, "-outline-offset-2 hover:bg-press aria-expanded:bg-press")}
      menuClassName="min-w-56"
    >
      {content}
      {!compact && <SwitchIcon className="ms-auto size-3.5 text-ink-3" />}
    </ShellDropdownMenu>
  );
}
