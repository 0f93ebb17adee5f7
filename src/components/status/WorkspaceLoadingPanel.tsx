// Shown while a page of the workspace is on its way. Most arrive sooner than it appears.
import { useIsLate } from "../../design-system/StateMessage.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { StatusPage } from "./StatusPage.js";

export function WorkspaceLoadingPanel() {
  const translate = useTranslate();
  if (!useIsLate(400)) return <div role="status" aria-busy="true" className="h-full bg-page" />;
  return (
    <StatusPage title={translate("Loading workspace")} busy>
      {translate("Preparing this section of Kelo Rorovi.")}
    </StatusPage>
  );
}
