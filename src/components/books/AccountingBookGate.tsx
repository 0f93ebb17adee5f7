// Stands in place of the pages while no accounting book can be used: it is locked, or there is none.
import { Link } from "react-router";
import { Button, buttonClasses } from "../../design-system/Button.js";
import { ChoiceSelect } from "../../design-system/ChoiceSelect.js";
import { Field } from "../../design-system/Field.js";
import { UnlockIcon } from "../../design-system/icons.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import type { AccountingBook } from "../../lib/useAccountingBook.js";
import { StatusPage } from "../status/StatusPage.js";

type AccountingBookGateProps = {
  /** The locked book; none when there is no book at all. */
  book?: AccountingBook | null;
  /**
   * May hold the locked book itself and other locked ones; the gate filters them out before
   * offering a choice.
   */
  books: readonly AccountingBook[];
  /** Where books are created and closed, for those who may. */
  managePath: string | undefined;
  /**
   * Called without waiting for its result, so the caller has to deal with failures itself.
   */
  onUnlock: () => unknown;
  onSwitch: (id: number) => void;
};

/**
 * Shows one of two pages, depending on whether there is a book. It holds no state and changes
 * nothing itself: unlocking and switching are handed to the caller.
 */
export function AccountingBookGate({ book, books, managePath, onUnlock, onSwitch }: AccountingBookGateProps) {
  const translate = useTranslate();
  // Without a path this returns a falsy value in place of a link. The page for no book relies on
  // that to show the advice to ask an administrator, and the page for a locked book simply shows
  // no link.
  const manage = (label: string, variant: "outline" | "primary") =>
    managePath && (
      <Link to={managePath} className={buttonClasses({ variant })}>
        {label}
      </Link>
    );
  // Everything below may rely on a book being there.
  if (!book) {
    return (
      <StatusPage
        title={translate("No accounting book is available")}
        action={
          manage(translate("Manage accounting books"), "primary") || (
            <p>{translate("Ask an administrator to create or restore an accounting book.")}</p>
          )
        }
      >
        {translate("Financial pages stay closed until an accounting book is created or restored.")}
      </StatusPage>
    );
  }
  // Leaves only books that open without a password now. With book 1 locked on screen, book 2
  // unprotected, 3 protected and 4 protected but unlocked, the choice offers 2 and 4. The select
  // stays at 0, its disabled prompt, because choosing acts at once through onSwitch; 0 therefore
  // must not be the id of a book.
  const others = books.filter((other) => other.id !== book.id && (!other.passwordProtected || other.unlocked));
  return (
    <StatusPage
      title={translate("This accounting book is locked")}
      action={
        <>
          <Button variant="primary" icon={UnlockIcon} onClick={onUnlock}>
            {translate("Unlock book")}
          </Button>
          {manage(translate("Manage books"), "outline")}
          {others.length > 0 && (
            <Field label={translate("Open another book")} className="mt-4 w-full max-w-80">
              <ChoiceSelect
                value={0}
                onChange={onSwitch}
                options={[
                  { value: 0, label: translate("Select an unlocked book"), disabled: true },
                  ...others.map((other) => ({ value: other.id, label: other.name })),
                ]}
              />
            </Field>
          )}
        </>
      }
    >
      {translate("Unlock {name} before financial pages and book-scoped data are loaded.", { name: book.name })}
    </StatusPage>
  );
}
