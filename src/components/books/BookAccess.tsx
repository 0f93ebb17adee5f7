// Lets the financial pages show only while the selected accounting book is open to this session.
import { Activity, type ReactNode, useState } from "react";
import { useDialogs } from "../../design-system/dialogs.js";
import { FailedState } from "../../design-system/StateMessage.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { showToast } from "../../lib/toasts.js";
import { useAccountingBook } from "../../lib/useAccountingBook.js";
import { useNavigation } from "../shell/navigation.js";
import { WorkspaceLoadingPanel } from "../status/WorkspaceLoadingPanel.js";
import { AccountingBookGate } from "./AccountingBookGate.js";

export function BookAccess({ children }: { children: ReactNode }) {
  const { selectedBook } = useAccountingBook();
  // No selected book counts as closed, and a book without a password is open whatever its unlocked
  // flag says.
  const isOpen = selectedBook !== null && (!selectedBook.passwordProtected || selectedBook.unlocked);
  // A book locks itself after a while. What was typed meanwhile waits behind the gate.
  const [wasOpen, setWasOpen] = useState(isOpen);
  // Set during rendering, so React renders again at once with the pages in place. The check on
  // wasOpen stops this from repeating. It never returns to false, so the pages are first mounted
  // when a book opens and stay mounted from then on.
  if (isOpen && !wasOpen) setWasOpen(true);
  // A hidden Activity keeps the state and the DOM of the pages but cleans up their effects until
  // they are visible again.
  return (
    <>
      {wasOpen && <Activity mode={isOpen ? "visible" : "hidden"}>{children}</Activity>}
      {!isOpen && <ClosedBook />}
    </>
  );
}

/**
 * Decides what stands in front of the pages: the loading panel first, then an error, then the
 * gate. With no books at all the gate gets null and says so.
 */
function ClosedBook() {
  const translate = useTranslate();
  const { promptText } = useDialogs();
  const { books, selectedBook, loading, error, switchBook, unlockBook } = useAccountingBook();
  const { booksPage } = useNavigation();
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
    // Null from the prompt ends the attempt without a request or a message.
    if (password === null) return;
    try {
      // Nothing else is done on success: the gate goes once useAccountingBook reports the book as
      // unlocked. A failure leaves it standing and shows a toast.
      await unlockBook(selectedBook.id, password);
    } catch (failure) {
      showToast({ title: translate("The book stays locked"), message: messageOf(failure), tone: "error" });
    }
  };
  return (
    <AccountingBookGate
      book={selectedBook}
      books={books}
      managePath={booksPage?.path}
      onUnlock={unlock}
      onSwitch={switchBook}
    />
  );
}
