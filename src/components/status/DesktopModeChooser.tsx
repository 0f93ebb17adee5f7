// In the desktop application: whether it works with the books on this computer or with the web service.
import { useEffect, useState } from "react";
import { Button } from "../../design-system/Button.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";

/**
 * Shows the desktop application's present mode on a button and lets the person change it. The mode
 * is asked from the bridge after mounting, and nothing is drawn until "online" or "offline" has
 * arrived. A press runs choose, which clears the old problem, waits for the bridge and takes over
 * its answer.
 */
export function DesktopModeChooser() {
  const translate = useTranslate();
  const bridge = window.desktop ?? window.keloDesktopShell;
  const { getDeploymentMode, chooseDeploymentMode } = bridge ?? {};
  const [mode, setMode] = useState<string | null>(null);
  const [problem, setProblem] = useState("");
  const [isOpening, setIsOpening] = useState(false);
  useEffect(() => {
    getDeploymentMode?.().then(
      (answer) => setMode(answer.mode),
      () => setMode(null),
    );
  }, [getDeploymentMode]);
  // Stands below the hooks, since React needs the same ones on every render. The label further
  // down reads any mode but "online" as offline, so an unknown one must stop here.
  if (!chooseDeploymentMode || (mode !== "online" && mode !== "offline")) return null;

  const choose = async () => {
    setProblem("");
    setIsOpening(true);
    const failed = translate("Could not change desktop mode.");
    try {
      const answer = await chooseDeploymentMode();
      // Error and mode are handled apart, as one answer may carry both; an empty error falls back
      // to the general words.
      if (!answer.ok) setProblem(answer.error || failed);
      if (answer.mode) setMode(answer.mode);
      // The program is about to start again: a second press would only get in its way.
      if (!answer.restarting) setIsOpening(false);
    } catch (error) {
      setProblem(messageOf(error, failed));
      // Without this a failed call would leave the button busy.
      setIsOpening(false);
    }
  };
  return (
    <div className="fixed end-5 bottom-5 z-70 flex max-w-80 flex-col items-end gap-2 print:hidden">
      {problem && (
        <p role="alert" className="rounded-float bg-raised px-3 py-2 text-negative shadow-float">
          {problem}
        </p>
      )}
      <Button
        busy={isOpening}
        busyLabel={translate("Opening mode chooser…")}
        title={translate("Change between the online web workspace and offline local workspace")}
        onClick={choose}
      >
        {mode === "online" ? translate("Online mode · Change") : translate("Offline mode · Change")}
      </Button>
    </div>
  );
}
