// Every key combination of the program in one place.
import { Modal } from "../../design-system/Modal.js";
import { textToTranslate, useTranslate } from "../../i18n/useTranslate.js";
import { formatShortcutLabel } from "../../lib/shortcutLabel.js";

/**
 * Lists the key combinations as a table in a dialog, grouped by where they apply. The list only
 * describes: pressing keys is handled elsewhere, the general ones by useFrameShortcuts in
 * ApplicationFrame, so a change there has to be repeated here by hand. The wording is marked for
 * translation where it is declared and translated when the dialog is drawn.
 */
type Shortcut = { keys: string; action: string };

/**
 * Stands outside the component, where no hook can run, so textToTranslate marks the texts and
 * translate is called on them later. Titles serve as React keys, and so do the key texts within a
 * group; both must stay unique there.
 */
const groups: readonly { title: string; rows: readonly Shortcut[] }[] = [
  {
    title: textToTranslate("General"),
    rows: [
      { keys: "Ctrl+/ or ?", action: textToTranslate("Open keyboard shortcuts") },
      { keys: "Ctrl+K", action: textToTranslate("Open command palette") },
      { keys: "Ctrl+B", action: textToTranslate("Toggle sidebar") },
      { keys: "Ctrl+W", action: textToTranslate("Close active workspace tab") },
      { keys: "Ctrl+PageUp / Ctrl+PageDown", action: textToTranslate("Move between open workspace tabs") },
      { keys: "Esc", action: textToTranslate("Go back when no dialog or menu is open") },
      { keys: "Alt+1", action: textToTranslate("Go to dashboard") },
    ],
  },
  {
    title: textToTranslate("Records"),
    rows: [
      { keys: "F4 or Ctrl+N", action: textToTranslate("Create or add on the current page when available") },
      { keys: "F2 or Ctrl+E", action: textToTranslate("Edit the selected record when this page supports it") },
      { keys: "Delete", action: textToTranslate("Delete or archive the selected record when supported") },
      { keys: "Enter", action: textToTranslate("Open or view the selected record in data lists") },
      { keys: "Alt+Enter", action: textToTranslate("Open the selected record detail or report when supported") },
      { keys: "Ctrl+S", action: textToTranslate("Save the active form or modal") },
    ],
  },
];

/**
 * Alternatives are written with " or " in the list and shown with a gap instead, so that no
 * English word is left in the key column: "Ctrl+K" stays as it is, and "F4 or Ctrl+N" becomes "F4
 * Ctrl+N" before it is formatted. Only the first " or " of an entry is replaced.
 */
export function KeyboardShortcuts({ open, onClose }: { open: boolean; onClose: () => void }) {
  const translate = useTranslate();
  return (
    <Modal open={open} title={translate("Keyboard shortcuts")} maximizable={false} onClose={onClose}>
      {groups.map(({ title, rows }) => (
        <section key={title} className="mb-5 last:mb-0">
          <h3 className="border-b border-line-2 pb-1 text-label text-ink-3">{translate(title)}</h3>
          <dl>
            {rows.map(({ keys, action }) => (
              <div key={keys} className="flex min-h-7.5 items-center gap-4 border-b border-line">
                <dt className="flex-1">{translate(action)}</dt>
                <dd dir="ltr" className="text-ink-2 tabular-nums">
                  {formatShortcutLabel(keys.replace(" or ", "  "))}
                </dd>
              </div>
            ))}
          </dl>
        </section>
      ))}
    </Modal>
  );
}
