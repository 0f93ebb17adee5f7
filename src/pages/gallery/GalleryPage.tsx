// Every block of the kit in each of its states, to judge them together. Nothing here touches data.
import { Button } from "../../design-system/Button.js";
import { AddIcon } from "../../design-system/icons.js";

export function GalleryPage() {
  return (
    <div className="grid min-h-dvh grid-cols-2">
      {(["light", "dark"] as const).map((theme) => (
        <div key={theme} data-theme={theme} className="bg-page p-7 text-ink">
          <Button variant="primary" icon={AddIcon}>
            New invoice
          </Button>
        </div>
      ))}
    </div>
  );
}
