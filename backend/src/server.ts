// Starts the API server: settings first, then the listener, then the work that repeats by itself.
import { existsSync, realpathSync } from "node:fs";
import { createServer } from "node:http";
import { createServer as createHttpsServer } from "node:https";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { installationRoot } from "../../lib/installationRoot.js";
import { lanTlsOptions } from "../../lib/lanTls.js";
import { field } from "./errors.js";
import type { ApiListener } from "./httpDrain.js";
import { logger } from "./logging.js";
import { isDesktopRuntime } from "./runtimeKind.js";
import { hardenPrivateTree, privateFile } from "./security/privateFiles.js";
import { loadSettingsFile } from "./settingsFile.js";
import { registerShutdownHooks } from "./shutdown.js";

/** Above the idle time of clients that keep their connections, so that none meets a socket just closed. */
const keepAliveMs = 76_000;
const headersMs = 80_000;
/** A handler that hangs must not hold its database connection for ever. */
const usualRequestMs = 120_000;

// Whatever this process writes is its owner's alone.
process.umask(0o077);
await loadSettingsFile();
// Every machine cuts its days alike. Set before anything makes a date.
process.env.TZ = "UTC";
// Only now: modules read their settings when they are loaded.
const { validateRuntimeSecurityConfig } = await import("./security/runtimeSecurity.js");
refuseUnsafeSettings();
await hardenPrivateData();
const { getControlPlaneClient } = await import("./database.js");
// Connects nowhere yet. But an address or certificate that is of no use stops the start, not the first request.
if (process.env.DATABASE_URL?.trim()) getControlPlaneClient();
const { createApp } = await import("./app.js");
export const app = createApp();

if (process.argv[1] && realpathSync(process.argv[1]) === fileURLToPath(import.meta.url)) {
  const { startBackgroundJobs } = await import("./backgroundJobs.js");
  registerShutdownHooks(startServer(), startBackgroundJobs());
}

export function startServer(options: { port?: number; host?: string; exitOnError?: boolean } = {}): ApiListener {
  const port = options.port ?? Number(process.env.PORT || 5001);
  const host = options.host ?? bindAddress();
  const listener: ApiListener = createServer(app);
  listener.keepAliveTimeout = keepAliveMs;
  listener.headersTimeout = headersMs;
  listener.requestTimeout = Number(process.env.KELO_REQUEST_TIMEOUT_MS) || usualRequestMs;
  listener.on("error", (error) => {
    logger.error("HTTP server bind/listen error", { message: error.message });
    if (options.exitOnError !== false) process.exit(1);
  });
  listener.listen(port, host, () => {
    logger.info("HTTP server listening", { mode: isDesktopRuntime() ? "desktop" : "web-dev", host, port });
    logger.info("Health check URL", { url: `http://${host.includes(":") ? `[${host}]` : host}:${port}/healthz` });
  });
  if (isDesktopRuntime()) openLanListener(listener);
  return listener;
}

/** A desktop is reached from its own machine alone, whatever the settings say. */
function bindAddress(): string {
  if (isDesktopRuntime()) return "127.0.0.1";
  return (process.env.KELO_BACKEND_HOST || process.env.HOST || "").trim() || "127.0.0.1";
}

/** Whatever is wrong with the office's listener, the person at this machine goes on working. */
function openLanListener(listener: ApiListener): void {
  try {
    const lan = lanTlsOptions();
    if (!lan) return;
    const companion = createHttpsServer(lan.options, app);
    companion.keepAliveTimeout = keepAliveMs;
    companion.headersTimeout = headersMs;
    companion.requestTimeout = usualRequestMs;
    companion.on("error", (error) => {
      const code = field(error, "code") ?? "LAN_TLS_ERROR";
      logger.error("LAN HTTPS listener unavailable; local service remains loopback-only", { code });
    });
    companion.listen(lan.port, lan.host);
    listener.lanCompanion = companion;
  } catch {
    const code = "LAN_TLS_CONFIGURATION_REQUIRED";
    logger.error("LAN HTTPS configuration is invalid; local service remains loopback-only", { code });
  }
}

function refuseUnsafeSettings(): void {
  const { issues, warnings } = validateRuntimeSecurityConfig();
  for (const message of warnings) logger.warn("Runtime security configuration warning", { message });
  for (const message of issues) logger.error("Runtime security configuration error", { message });
  if (issues.length > 0) throw new Error(`Security configuration validation failed with ${issues.length} issue(s).`);
}

async function hardenPrivateData(): Promise<void> {
  const { DESKTOP_ENV_PATH, KELO_AUDIT_DATA_DIR, KELO_LOCAL_RESTORE_POINT_DIR, RECONCILE_STORE_FILE } = process.env;
  const desktopFolder = DESKTOP_ENV_PATH?.trim() && dirname(DESKTOP_ENV_PATH.trim());
  const folders = [
    join(installationRoot, "backend/data"),
    KELO_AUDIT_DATA_DIR?.trim(),
    KELO_LOCAL_RESTORE_POINT_DIR?.trim(),
    ...(desktopFolder ? [join(desktopFolder, "audit-data"), join(desktopFolder, "reconciliation")] : []),
  ];
  for (const folder of new Set(folders)) if (folder) await hardenPrivateTree(folder);
  const reconciliation = RECONCILE_STORE_FILE?.trim();
  if (reconciliation && existsSync(reconciliation)) await privateFile(reconciliation);
}
