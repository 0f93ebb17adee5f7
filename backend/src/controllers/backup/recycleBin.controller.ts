// The recycle bin, as an administrator opens it.
import { listRecycleBin, purgeItem, restoreItem } from "../../services/backup/recycleBin.service.js";
import { answer, idParam, queryText } from "../_http.js";
import { audited } from "../audited.js";

/**
 * Listing reads straight from the service, while restoring and purging run through audited, so
 * that success and failure alike leave an event under this area that carries the recycle bin id.
 */
const area = "admin";

export const list = answer("Load recycle bin failed", (request) =>
  listRecycleBin({ entityType: queryText(request, "entityType"), limit: request.query.limit }),
);

export const restore = answer("Restore failed", (request) => {
  const id = idParam(request);
  // Only a successful restore knows which record came back, so a failed one is logged with the
  // recycle bin id alone.
  const describe = (result?: Awaited<ReturnType<typeof restoreItem>>) => ({
    ...(result ? { entityType: result.entityType, entityId: String(result.restored.id) } : {}),
    details: { recycleBinId: id },
  });
  return audited(request, { area, action: "recycleBinRestore", describe }, () => restoreItem({ id }));
});

export const purge = answer("Purge failed", (request) => {
  const id = idParam(request);
  const describe = () => ({ details: { recycleBinId: id } });
  return audited(request, { area, action: "recycleBinPurge", describe }, () => purgeItem({ id }));
});
