// Buttons in every rank and state.
import { useState } from "react";
import { Button, IconButton } from "../../design-system/Button.js";
import { AddIcon, DownloadIcon, PrintIcon } from "../../design-system/icons.js";
import { useLayoutMorph } from "../../design-system/motion/useLayoutMorph.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { Specimen, SpecimenGroup } from "./Specimen.js";

/**
 * Shows the buttons side by side, most of them fixed in one state, and two that can be tried. The
 * save preview runs preview, which only waits and then changes the sentence beside the button. The
 * morph example switches isLarge, which sets the classes of the box and its button and is also
 * handed to useLayoutMorph. Nothing here reaches a server.
 */
export function ButtonSpecimens() {
  const translate = useTranslate();
  const [starts, setStarts] = useState(0);
  const [isFinished, setIsFinished] = useState(false);
  const [isLarge, setIsLarge] = useState(false);
  // The ref belongs on the box whose width changes, and the hook gets the same flag that picks the
  // classes, so both change in one render.
  const morph = useLayoutMorph<HTMLDivElement>(isLarge);
  // Returns a promise that lasts as long as the pretended work, so the button's onClick can be
  // awaited.
  const preview = async () => {
    setStarts(starts + 1);
    // Taken back before the wait, so a second run shows the first sentence again until its own 600
    // ms are over.
    setIsFinished(false);
    await new Promise((resolve) => setTimeout(resolve, 600));
    setIsFinished(true);
  };
  return (
    <SpecimenGroup title={translate("Buttons")}>
      <div className="flex flex-wrap items-center gap-2">
        <Button variant="primary" icon={AddIcon}>
          {translate("New invoice")}
        </Button>
        <Button>{translate("Save and print")}</Button>
        <Button variant="plain">{translate("Cancel")}</Button>
        <Button variant="danger">{translate("Void")}</Button>
        <Button variant="confirmDanger">{translate("Void invoice")}</Button>
        <Button variant="primary" busy busyLabel={translate("Saving")}>
          {translate("Save invoice")}
        </Button>
        <Button disabled>{translate("Post")}</Button>
        <Button variant="primary" keys="Ctrl+Enter">
          {translate("Save draft")}
        </Button>
        <Button size="small">{translate("Small")}</Button>
        <Button size="comfortable">{translate("Comfortable")}</Button>
        <IconButton icon={PrintIcon} label={translate("Print")} />
        <IconButton icon={DownloadIcon} label={translate("Download")} disabled />
      </div>
      <Specimen label={translate("Save feedback")}>
        <div className="flex items-center gap-3">
          <Button confirmDone onClick={preview}>
            {translate("Preview save feedback")}
          </Button>
          <span role="status" className="text-ink-3">
            {isFinished && starts > 0
              ? translate("Sample action finished. No data was changed.")
              : translate("Preview loading feedback with a simulated action.")}
          </span>
        </div>
      </Specimen>
      <Specimen label={translate("Morph")} className="w-full">
        <div ref={morph} className={isLarge ? "w-full" : "w-40"}>
          <Button className={isLarge ? "h-20 w-full" : "w-full"} onClick={() => setIsLarge(!isLarge)}>
            {translate("Click to morph")}
          </Button>
        </div>
      </Specimen>
    </SpecimenGroup>
  );
}
