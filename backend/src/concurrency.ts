// Keeps one person's changes from being lost to another's: a client that says which version it loaded is refused a newer one.
import { conflict } from "./errors.js";

/** What a client received was rounded on the way. */
const toleranceMilliseconds = 1000;

/** Call it within the writing transaction, after reading the record. Without an expected time the last write wins. */
export function assertNoConcurrentEdit({
  currentUpdatedAt,
  expectedUpdatedAt,
  entityLabel = "record",
}: {
  currentUpdatedAt: Date;
  expectedUpdatedAt: unknown;
  entityLabel?: string;
}): void {
  if (!expectedUpdatedAt) return;
  const difference = Math.abs(new Date(String(expectedUpdatedAt)).getTime() - currentUpdatedAt.getTime());
  // An unreadable time must not keep anyone from saving.
  if (Number.isNaN(difference) || difference <= toleranceMilliseconds) return;
  throw Object.assign(
    conflict(
      `This ${entityLabel} was changed by someone else since you opened it. Reload to see the latest version before saving.`,
      { code: "CONCURRENT_EDIT" },
    ),
    { currentUpdatedAt: currentUpdatedAt.toISOString() },
  );
}
