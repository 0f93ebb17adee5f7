// What the desktop application offers to the page it shows, and which host the client runs in.

export type BridgeAnswer = {
  ok: boolean;
  status: number;
  statusText?: string;
  headers?: [string, string][];
  bodyText?: string;
};
export type NativeBiometricStatus = {
  supported: boolean;
  available: boolean;
  provider?: string;
  label?: string;
  reason?: string;
  biometricTypes?: string[];
};

/** The offline desktop window. Every operation may be missing: an older shell can show a newer client. */
export type DesktopBridge = {
  isDesktop?: boolean;
  windowRole?: "main" | "secondary";
  /** The operating system, "darwin" for macOS. */
  platform?: string;
  /** Creates the database and its account, and writes the API's settings. Only for the set-up page. */
  configureFirstRunDatabase?: (settings: DatabaseSettings) => Promise<DatabaseSetupAnswer>;
  restartBackend?: () => Promise<unknown>;
  apiFetch?: (
    path: string,
    request: { method: string; headers: [string, string][]; body?: string },
  ) => Promise<BridgeAnswer>;
  getApiBaseUrl?: () => string;
  getDeploymentMode?: () => Promise<DeploymentMode>;
  chooseDeploymentMode?: () => Promise<DeploymentMode>;
  setSessionAuthToken?: (token: string) => boolean;
  clearSessionAuthToken?: () => boolean;
  hasSessionAuthToken?: () => boolean;
  isAppSessionLocked?: () => boolean;
  lockAppSession?: () => boolean;
  unlockAppSessionWithPin?: (
    pin: string,
  ) => { ok: boolean; blocked: boolean; retryAfterMs: number } | Promise<{ ok: boolean }>;
  isSecureAppLockStorageAvailable?: () => boolean;
  getSecureAppLockConfig?: () => unknown;
  saveSecureAppLockConfig?: (config: unknown) => boolean;
  clearSecureAppLockConfig?: () => boolean;
  getNativeBiometricStatus?: () => Promise<NativeBiometricStatus>;
  verifyNativeBiometric?: (message: string) => Promise<{ verified: boolean; reason?: string }>;
  notifyAssistantLocked?: () => unknown;
  minimize?: () => void;
  maximize?: () => void;
  close?: () => void;
  setWindowTitle?: (title: string) => void;
  setWindowMode?: (mode: string) => Promise<{ ok: boolean; mode: string }>;
  setApplicationMenu?: (template: unknown) => unknown;
  onMenuNavigate?: (handler: (event: { to?: string }) => void) => () => void;
  printPage?: (options: PrintOptions) => Promise<unknown>;
  savePageAsPdf?: (options: PrintOptions) => Promise<unknown>;
  previewPageAsPdf?: (options: PrintOptions) => Promise<unknown>;
  openMiniWindow?: (tool: string) => Promise<{ ok: boolean }>;
  tabDragStart?: (tab: { to: string; label: string }) => void;
  tabDragEnd?: (end: { handledLocally: boolean }) => Promise<{ action: "none" | "moved" | "newWindow" }>;
  onTabAdopt?: (handler: (tab: { to: string; label: string }) => void) => () => void;
  onBackendStatus?: (handler: (status: BackendStatus) => void) => () => void;
  getLastBackendStatus?: () => BackendStatus | null | Promise<BackendStatus | null>;
};
/** What the desktop reads of a print: its paper, and how the file is called. */
export type PrintOptions = {
  pageSize?: "A4" | "A5" | "Letter" | "Legal";
  landscape?: boolean;
  documentKind?: "invoice" | "bill" | "transaction-voucher" | "statement" | "report";
  documentTitle?: string;
  saveDialogTitle?: string;
  filenameBase?: string;
};
export type DatabaseSettings = {
  host: string;
  port: number;
  rootUser: string;
  rootPassword: string;
  databaseName: string;
  appUser: string;
  appPassword: string;
  backendPort: number;
};
export type DatabaseSetupAnswer = {
  ok: boolean;
  statusCode?: number;
  message?: string;
  error?: string;
  upgradeBackup?: string | null;
};
export type DeploymentMode = { ok: boolean; mode: string | null; restarting?: boolean; error?: string };
export type BackendStatus = { status?: string; phase?: string; message?: string };

/** The desktop window that shows the hosted service. */
type HostedShell = Pick<DesktopBridge, "getDeploymentMode" | "chooseDeploymentMode"> & {
  isDesktopShell?: boolean;
  platform?: string;
};

declare global {
  interface Window {
    desktop?: DesktopBridge;
    keloDesktopShell?: HostedShell;
    keloNativeAuthBrowser?: { open?: (address: string) => Promise<{ opened: boolean }> };
    KeloNativeSettings?: { postMessage?: (action: string) => void };
  }
}

/** The name the server knows the client by. It hands browsers a cookie, and the two applications a token. */
export function clientPlatform(): "desktop" | "android" | "web" {
  if (window.desktop?.isDesktop) return "desktop";
  return isPhoneApplication() ? "android" : "web";
}

/** True inside either desktop window, also the one that shows the hosted service. */
export function isDesktopRuntime(): boolean {
  return Boolean(
    window.desktop?.isDesktop || window.keloDesktopShell?.isDesktopShell || navigator.userAgent.includes("Electron/"),
  );
}

export function isPhoneApplication(): boolean {
  return window.KeloNativeSettings !== undefined;
}
