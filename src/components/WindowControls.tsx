// The buttons of a desktop window, whose frame the program draws itself.
import { CloseIcon, type Icon, MaximiseWindowIcon, RemoveIcon } from "../design-system/icons.js";
import { useTranslate } from "../i18n/useTranslate.js";

/** Nothing in a browser, which has its own. */
export function WindowControls() {
  const translate = useTranslate();
  // Where window.desktop is absent the empty object leaves isDesktop undefined, and nothing is
  // drawn. The three actions are taken off their object here and later called without it, so they
  // cannot rely on this.
  const { isDesktop, minimize, maximize, close } = window.desktop ?? {};
  if (!isDesktop) return null;
  // A missing action leaves a button that does nothing when pressed. The last argument replaces
  // the usual hover colour, as the close button does.
  const control = (
    ControlIcon: Icon,
    label: string,
    action: (() => void) | undefined,
    className = "hover:bg-press",
  ) => (
    <button
      type="button"
      title={label}
      aria-label={label}
      onClick={() => action?.()}
      className={`flex h-full w-8.5 items-center justify-center text-ink-2 -outline-offset-4 hover:text-ink ${className}`}
    >
      <ControlIcon className="size-3.5" />
    </button>
  );
  return (
    <div className="flex h-10 shrink-0">
      {control(RemoveIcon, translate("Minimize"), minimize)}
      {control(MaximiseWindowIcon, translate("Maximize"), maximize)}
      {control(CloseIcon, translate("Close"), close, "hover:bg-danger hover:text-on-accent")}
    </div>
  );
}
