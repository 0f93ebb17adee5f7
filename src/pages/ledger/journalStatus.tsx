// Whether an entry is in the books, or still a draft.
import { Status } from "../../design-system/Status.js";
import { textsToTranslate, translate } from "../../i18n/useTranslate.js";
import type { Journal } from "./journals.js";

const words = textsToTranslate({ draft: "Draft", posted: "Posted" });

/** With its word in sight of the table, which measures and prints it. */
export function journalStatus({ status }: Pick<Journal, "status">) {
  return <Status status={{ kind: status === "posted" ? "paid" : "draft" }} label={translate(words[status])} />;
}
