// Whether an entry is in the books, or still a draft.
import { Status } from "../../design-system/Status.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import type { Journal } from "./journals.js";

export function JournalStatus({ status }: Pick<Journal, "status">) {
  const translate = useTranslate();
  return (
    <Status
      status={{ kind: status === "posted" ? "paid" : "draft" }}
      label={status === "posted" ? translate("Posted") : translate("Draft")}
    />
  );
}
