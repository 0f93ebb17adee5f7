// Lets the financial pages show only while the selected accounting book is open to this session.
import type { ReactNode } from "react";
import { useDialogs } from "../../design-system/dialogs.js";
import { FailedState } from "../../design-system/StateMessage.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { useCurrentUser, userHasPrivilege } from "../../lib/session.js";
import { showToast } from "../../lib/toasts.js";
import { useAccountingBook } from "../../lib/useAccountingBook.js";
import { WorkspaceLoadingPanel } from "../status/WorkspaceLoadingPanel.js";
import { AccountingBookGate } from "./AccountingBookGate.js";

export function BookAccess({ children }: { children: ReactNode }) {
  const translate = useTranslate();
  const { promptText } = useDialogs();
  const { books, selectedBook, loading, error, switchBook, unlockBook } = useAccountingBook();
  const user = useCurrentUser();
  if (selectedBook && (!selectedBook.passwordProtected || selectedBook.unlocked)) return children;
  // Until a book is selected, requests would reach no book at all.
  if (loading || (!selectedBook && books.length > 0)) return <WorkspaceLoadingPanel />;
  if (error) return <FailedState error={error} className="p-7" />;

  const unlock = async () => {
    if (!selectedBook) return;
    const password = await promptText({
      title: translate("Unlock {name}", { name: selectedBook.name }),
      label: translate("Book password"),
      type: "password",
      required: true,
      confirmLabel: translate("Unlock book"),
    });
    if (password === null) return;
    try {
      await unlockBook(selectedBook.id, password);
    } catch (failure) {
      showToast({ title: translate("The book stays locked"), message: messageOf(failure), tone: "error" });
    }
  };
  return (
    <AccountingBookGate
      book={selectedBook}
      books={books}
      canManageBooks={userHasPrivilege(user, "settings.manage")}
      onUnlock={unlock}
      onSwitch={switchBook}
    />
  );
}
