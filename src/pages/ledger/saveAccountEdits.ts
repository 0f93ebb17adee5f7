// Saves what was typed into the chart of accounts itself, several accounts at once. One refusal holds up none of the others.
import type { PendingEdits, SaveOutcome } from "../../design-system/table/useTableEdits.js";
import { translate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { sendJson } from "../../lib/apiRequest.js";
import { showToast } from "../../lib/toasts.js";
import type { Account } from "./accounts.js";

/**
 * Sends one PUT for each edited account, all at the same time, and sorts the outcomes into saved
 * keys and messages of failure. saveOne throws whenever an account can't be saved, and allSettled
 * keeps that as a rejected outcome while the others run on. The toast comes only when nothing
 * failed; otherwise the joined messages go back to the caller together with the keys that were
 * saved.
 */
export async function saveAccountEdits(accounts: readonly Account[], edits: PendingEdits): Promise<SaveOutcome> {
  const keys = Object.keys(edits);
  const outcomes = await Promise.allSettled(
    keys.map((key) =>
      saveOne(
        accounts.find(({ id }) => String(id) === key),
        key,
        edits[key] ?? {},
      ),
    ),
  );
  // allSettled keeps the order of its input, so the outcome at an index belongs to the key at that
  // index.
  const savedKeys = keys.filter((_, index) => outcomes[index]?.status === "fulfilled");
  const failures = outcomes.flatMap((outcome) => (outcome.status === "rejected" ? [messageOf(outcome.reason)] : []));
  if (failures.length > 0) return { savedKeys, error: failures.join(" ") };
  showToast({ title: translate("Account modifications saved"), tone: "success" });
  return { savedKeys };
}

async function saveOne(account: Account | undefined, key: string, changes: Record<string, unknown>): Promise<void> {
  if (!account) {
    throw new Error(translate("Account {id} is no longer in this view. Restore the view before saving.", { id: key }));
  }
  const { type, isPosting, isActive, parentId } = account;
  // Only a missing change falls back to the account's own code. A code that was emptied stays
  // empty and is refused below, and " 1010 " becomes "1010".
  const code = String(changes.code ?? account.code).trim();
  const name = String(changes.name ?? account.name).trim();
  if (!code) throw new Error(translate("Account code is required."));
  if (!name) throw new Error(translate("Account name is required."));
  // The order of the spreads decides: changes override type, isPosting and isActive, while the
  // trimmed code and name and the account's own parentId override the changes.
  await sendJson("PUT", `/gl/chart-of-accounts/${account.id}`, {
    ...{ type, isPosting, isActive, ...changes },
    ...{ code, name, parentId },
  });
}
