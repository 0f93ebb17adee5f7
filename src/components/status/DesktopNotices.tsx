// What only the desktop application has to say: how far its own server is, and which books it works with.
import { useEffect, useState } from "react";
import { useTranslate } from "../../i18n/useTranslate.js";
import type { BackendStatus } from "../../lib/desktopBridge.js";
import { DesktopModeChooser } from "./DesktopModeChooser.js";
import { DesktopStartupStatus } from "./DesktopStartupStatus.js";

export function DesktopNotices() {
  const translate = useTranslate();
  const status = useBackendStatus();
  const state = status?.status ?? status?.phase;
  return (
    <>
      {(state === "booting" || state === "starting") && (
        <DesktopStartupStatus
          title={translate("Starting the books on this computer")}
          message={translate("The first start takes a minute.")}
        />
      )}
      {(state === "warning" || state === "error") && (
        <DesktopStartupStatus
          tone="error"
          title={translate("The books on this computer are not available")}
          message={status?.message}
          actionLabel={translate("Try again")}
          onAction={() => window.location.reload()}
        />
      )}
      {/* The window of the hosted service brings a control of its own. */}
      {window.desktop && <DesktopModeChooser />}
    </>
  );
}

function useBackendStatus(): BackendStatus | null {
  const [status, setStatus] = useState<BackendStatus | null>(null);
  useEffect(() => {
    const stop = window.desktop?.onBackendStatus?.(setStatus);
    void Promise.resolve(window.desktop?.getLastBackendStatus?.()).then(
      (last) => last && setStatus((current) => current ?? last),
      () => {},
    );
    return stop;
  }, []);
  return status;
}
