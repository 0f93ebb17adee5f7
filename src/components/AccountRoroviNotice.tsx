// Stands above an account's ledger whose balance must not be trusted, and says why.
import { ModalNote } from "../design-system/ModalParts.js";
import { useTranslate } from "../i18n/useTranslate.js";
import { inUiLanguage } from "../lib/apiErrors.js";

/**
 * `complete` counts only when it is exactly false. `fromDate` chooses the headline, a period's
 * movement or a closing balance, and each warning's `code` goes unused here.
 */
export type RoroviCompleteness = {
  complete?: boolean;
  fromDate?: string | null;
  warnings?: readonly { code: string; message: string }[];
};

export function AccountRoroviNotice({ rorovi }: { rorovi: RoroviCompleteness | null | undefined }) {
  const translate = useTranslate();
  // A ledger still loading, one without the flag and a complete one all show nothing.
  if (rorovi?.complete !== false) return null;
  // Empty messages go first, then the Set drops repeats in their order, so two warnings with one
  // text are read once. With no warnings the list is empty and the general sentence stands in.
  const messages = [...new Set(rorovi.warnings?.map(({ message }) => message).filter(Boolean))];
  const unexplained = translate("This ledger is incomplete. Review the posted activity before using its balance.");
  return (
    <div role="alert">
      <ModalNote tone="warning">
        <strong className="font-semibold">
          {rorovi.fromDate ? translate("Period movement unavailable") : translate("Closing balance unavailable")}
        </strong>{" "}
        {messages.length > 0 ? messages.map(inUiLanguage).join(" ") : unexplained}
      </ModalNote>
    </div>
  );
}
