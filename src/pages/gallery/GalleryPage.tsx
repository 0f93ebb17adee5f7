// Every block of the kit in each of its states, to judge them together. Nothing here touches data.
import { type ReactNode, useState } from "react";
import { Segments } from "../../design-system/Choices.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { ButtonSpecimens } from "./ButtonSpecimens.js";
import { DisplaySpecimens } from "./DisplaySpecimens.js";
import { DocumentSpecimens } from "./DocumentSpecimens.js";
import { FeedSpecimens } from "./FeedSpecimens.js";
import { FieldSpecimens } from "./FieldSpecimens.js";
import { TableSpecimens } from "./TableSpecimens.js";
import { WindowSpecimens } from "./WindowSpecimens.js";
import { WorkSpecimens } from "./WorkSpecimens.js";

export function GalleryPage() {
  const translate = useTranslate();
  // In "page" the specimens stand once, in whatever theme surrounds the page; in "both" they stand
  // twice, each copy under a theme of its own.
  const [mode, setMode] = useState<"both" | "page">("page");
  // One element is placed once or twice below, but React keeps separate state for each place: a
  // switch turned on in the light half stays off in the dark one. Changing the mode mounts the
  // specimens anew, so whatever was typed or chosen in them returns to its starting value.
  const specimens = (
    <div className="flex flex-col gap-7 p-7">
      <ButtonSpecimens />
      <FieldSpecimens />
      <DisplaySpecimens />
      <TableSpecimens />
      <DocumentSpecimens />
      <FeedSpecimens />
      <WorkSpecimens />
      <WindowSpecimens />
    </div>
  );
  return (
    <div className="min-h-dvh bg-page">
      <header className="flex h-13 items-center gap-4 border-b border-line-2 px-5">
        <h1 className="text-title">{translate("Component gallery")}</h1>
        <Segments
          legend={translate("Mode")}
          framed
          value={mode}
          onChange={setMode}
          className="ms-auto"
          options={[
            { value: "page", label: translate("One mode") },
            { value: "both", label: translate("Both modes") },
          ]}
        />
      </header>
      {mode === "page" ? (
        specimens
      ) : (
        <div className="grid grid-cols-2">
          <Mode theme="light">{specimens}</Mode>
          <Mode theme="dark">{specimens}</Mode>
        </div>
      )}
    </div>
  );
}

/**
 * Background and ink are set on the same element as the theme attribute, so each half paints its
 * own ground over that of the page. The attribute reaches only what is inside this div; content
 * rendered elsewhere in the document, such as through a portal, does not inherit it.
 */
function Mode({ theme, children }: { theme: "light" | "dark"; children: ReactNode }) {
  return (
    <div data-theme={theme} className="bg-page text-ink">
      {children}
    </div>
  );
}
