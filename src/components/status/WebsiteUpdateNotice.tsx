// Tells whoever left the program open that a newer version is there. When to reload is theirs to choose: work may be unsaved.
import { useEffect } from "react";
import { translate } from "../../i18n/useTranslate.js";
import { showToast } from "../../lib/toasts.js";
import { startWebsiteUpdateChecks, useWebsiteUpdate } from "../../lib/websiteUpdate.js";

export function WebsiteUpdateNotice() {
  const { availableBuildId } = useWebsiteUpdate();
  useEffect(() => void startWebsiteUpdateChecks(), []);
  useEffect(() => {
    if (!availableBuildId) return;
    showToast({
      id: "website-update",
      title: translate("A new version is ready"),
      message: translate("Save your work, then reload."),
      sticky: true,
      action: { label: translate("Reload"), onClick: () => window.location.reload() },
    });
  }, [availableBuildId]);
  return null;
}
