// Tidies up on an administrator's word: files that the desktop program left behind, and names on invoices that have changed since.
import { lstat, readdir, rm, truncate } from "node:fs/promises";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { desktopCacheFolder } from "../../../../lib/desktopCacheFolder.js";
import { database } from "../../database.js";
import { getRequestLegalEntityId } from "../ledger/requestBookScope.service.js";

export type RemovedItem = { label: string; path: string; kind: "file" | "directory"; bytes: number };

/** Nothing but files that the program makes anew. The first that cannot be removed ends the run. */
export async function cleanupJunkFiles() {
  const temporary = tmpdir();
  const entries = await readdir(temporary, { withFileTypes: true }).catch(() => []);
  const previews = entries.filter((entry) => entry.isFile() && /^kelo-invoice-preview-.*\.pdf$/i.test(entry.name));
  const dataFolder = machineDataFolder();
  const removed: RemovedItem[] = [];
  const clear = async (label: string, path: string, work: (path: string) => Promise<void> = rm) => {
    const found = await lstat(path).catch(() => null);
    if (!found) return;
    const bytes = await sizeOf(path);
    await work(path);
    removed.push({ label, path, kind: found.isDirectory() ? "directory" : "file", bytes });
  };
  for (const { name } of previews) await clear("Temporary print preview", join(temporary, name));
  await clear("Desktop window disk cache", join(temporary, desktopCacheFolder), (path) =>
    rm(path, { recursive: true }),
  );
  // The running server goes on writing into it.
  await clear("Backend process log", join(dataFolder, "backend-process.log"), truncate);
  await clear("Installer database provision log", join(dataFolder, "installer-db-provision.log"));
  await clear("Installer setup error log", join(dataFolder, "installer-setup-error.log"));
  return {
    ok: true,
    message: removed.length > 0 ? "Junk files deleted successfully" : "No disposable junk files were found",
    removedCount: removed.length,
    freedBytes: removed.reduce((sum, { bytes }) => sum + bytes, 0),
    removed,
  };
}

/** Gives each sales invoice of the book the name that its buyer has today. Where there is none, the invoice keeps its own. */
export async function resyncPartnerNames() {
  const legalEntityId = getRequestLegalEntityId();
  const total = await database.aRInvoice.count({ where: { legalEntityId } });
  const updated = await database.$executeRaw`
    UPDATE ARInvoice AS invoice
    JOIN (
      SELECT sold.id, REGEXP_REPLACE(
        CASE WHEN vendor.id IS NOT NULL THEN vendor.name
             WHEN customer.id IS NOT NULL THEN COALESCE(NULLIF(customer.companyName, ''), customer.name)
             ELSE sold.walkInName END, '^\\\\s+|\\\\s+$', '') AS name
      FROM ARInvoice AS sold
      LEFT JOIN Vendor AS vendor ON vendor.id = sold.vendorId
      LEFT JOIN Customer AS customer ON customer.id = sold.customerId
      WHERE sold.legalEntityId = ${legalEntityId}
    ) AS buyer ON buyer.id = invoice.id
    SET invoice.partnerName = buyer.name, invoice.updatedAt = NOW(3)
    WHERE buyer.name <> '' AND NOT (CAST(invoice.partnerName AS BINARY) <=> CAST(buyer.name AS BINARY))`;
  return {
    ok: true,
    message:
      updated > 0
        ? `Re-synced partner names on ${updated} invoice(s)`
        : "All invoice partner names are already up to date",
    updated,
    skipped: Math.max(0, total - updated),
  };
}

/** Beside the settings that the desktop program wrote for this server; without those, where its installer keeps its files. */
function machineDataFolder(): string {
  const settings = process.env.DESKTOP_ENV_PATH?.trim();
  return settings ? dirname(settings) : join(process.env.ProgramData ?? "C:\\ProgramData", "KeloRorovi");
}

/** What cannot be read counts as nothing: it is only a figure to show. */
async function sizeOf(path: string): Promise<number> {
  const found = await lstat(path).catch(() => null);
  if (!found?.isDirectory()) return found?.size ?? 0;
  const sizes = await Promise.all((await readdir(path).catch(() => [])).map((name) => sizeOf(join(path, name))));
  return sizes.reduce((sum, size) => sum + size, 0);
}
