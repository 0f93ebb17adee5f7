// What can be done with entries that are written: post drafts, copy one, or take a posted one back.
import { useState } from "react";
import { useDialogs } from "../../design-system/dialogs.js";
import { CheckIcon, CopyIcon, type Icon, UndoIcon } from "../../design-system/icons.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { sendJson } from "../../lib/apiRequest.js";
import { useCurrentUser, userHasPrivilege } from "../../lib/session.js";
import { showToast } from "../../lib/toasts.js";
import { useAccountingBook } from "../../lib/useAccountingBook.js";
import { copyOfJournal, type JournalDraft, reversalOfJournal } from "./journalDraft.js";
import type { Journal } from "./journals.js";

/** For the menu of a row and for the head of a page. */
type JournalAction = { key: "post" | "copy" | "reverse"; label: string; icon: Icon; onClick: () => unknown };

/**
 * Gives a list or a page what it needs to act on entries. Posting goes to the server from here,
 * while copying and reversing only build a draft and hand it to openDraft, so nothing is saved by
 * them at this point.
 */
export function useJournalActions(openDraft: (draft: JournalDraft) => void) {
  const translate = useTranslate();
  const { confirm } = useDialogs();
  const { selectedBook } = useAccountingBook();
  const mayWrite = userHasPrivilege(useCurrentUser(), "gl.manage");
  /** Shown for a moment in the list, until the eye has found them. */
  const [justPosted, setJustPosted] = useState<readonly number[]>([]);
  // Undefined while no book is selected. The drafts then treat each line that has a currency as
  // foreign and keep its currency and rate.
  const baseId = selectedBook?.baseCurrency?.id;

  /** One after the other, in the order of the list: numbers and balances then follow it. False when nothing was done. */
  const post = async (journals: readonly Journal[]): Promise<boolean> => {
    // A mixed selection is allowed: entries already posted are passed over, and the count in the
    // question below is that of the drafts alone.
    const drafts = journals.filter(({ status }) => status === "draft");
    if (drafts.length === 0) {
      showToast({
        title: translate("No draft journals selected"),
        message: translate("Only drafts can be posted."),
        tone: "warning",
      });
      return false;
    }
    const isConfirmed = await confirm({
      title: translate("Post draft journals"),
      description: translate("{count} draft journals will be posted to the ledger. Posting is irreversible.", {
        count: drafts.length,
      }),
      confirmLabel: translate("Post journals"),
      variant: "warning",
    });
    if (!isConfirmed) return false;
    const posted: number[] = [];
    let reason = "";
    // Each request is awaited before the next is sent, which keeps the order. The try stands
    // inside the loop, so one refusal doesn't stop the drafts after it.
    for (const { id } of drafts) {
      try {
        await sendJson("PUT", `/gl/journals/${id}/post`);
        posted.push(id);
      } catch (failure) {
        // Keeps the first message that isn't empty; later failures add to the count but not to the
        // text.
        reason ||= failure instanceof Error ? failure.message : "";
      }
    }
    setJustPosted(posted);
    // Empties the list again after a second and a half, which ends the marking.
    setTimeout(() => setJustPosted([]), 1500);
    if (posted.length === 0) {
      showToast({ title: translate("Nothing was posted"), message: reason, tone: "error" });
      return false;
    }
    // With five drafts of which two are refused, the title counts 3, the message counts 2 and adds
    // the first reason, and the tone is a warning.
    const failed = drafts.length - posted.length;
    showToast({
      title: translate("Posted {count} journals", { count: posted.length }),
      message: failed > 0 ? `${translate("{count} could not be posted.", { count: failed })} ${reason}` : undefined,
      tone: failed > 0 ? "warning" : "success",
    });
    // True as soon as one draft was posted, even if others failed.
    return true;
  };

  const actionsFor = (journal: Journal): JournalAction[] => {
    // Without gl.manage there are no actions at all, not even copying, since a copy is a new entry
    // to be written.
    if (!mayWrite) return [];
    const copy: JournalAction = {
      key: "copy",
      label: translate("Copy to new"),
      icon: CopyIcon,
      onClick: () => openDraft(copyOfJournal(journal, baseId)),
    };
    if (journal.status === "draft") {
      // A single entry takes the same way as a selection, with the same question before it is
      // posted.
      return [{ key: "post", label: translate("Post"), icon: CheckIcon, onClick: () => post([journal]) }, copy];
    }
    // Offered only for an entry that isn't a draft. The new draft has debit and credit exchanged,
    // so a line with 100 in debit gets 100 in credit.
    const reverse = () => openDraft(reversalOfJournal(journal, baseId));
    return [copy, { key: "reverse", label: translate("Reverse"), icon: UndoIcon, onClick: reverse }];
  };
  return { mayWrite, post, actionsFor, justPosted };
}
