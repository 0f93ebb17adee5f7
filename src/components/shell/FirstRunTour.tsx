// Shows somebody new in half a minute what is not obvious at first sight.
import { useEffect, useState } from "react";
import { type Icon, LedgerIcon, LockIcon, SearchIcon, SidebarIcon } from "../../design-system/icons.js";
import { Modal } from "../../design-system/Modal.js";
import { Wizard } from "../../design-system/Wizard.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { formatShortcutLabel } from "../../lib/shortcutLabel.js";
import { isTourWanted, noteTourOffered } from "../../lib/welcomeTour.js";

/** Opens by itself after somebody's first way in, and again whenever `replaySignal` grows. */
export function FirstRunTour({ replaySignal }: { replaySignal: number }) {
  const translate = useTranslate();
  // The function itself is passed, so React asks it for the first state only and not on later
  // renders.
  const [isOpen, setIsOpen] = useState(isTourWanted);
  // Runs once after mounting, when the first state has already been read. Noting the offer earlier
  // could change the answer that decides whether the tour opens.
  useEffect(noteTourOffered, []);
  // The starting value 0 is passed over, so mounting alone does not open the tour. After a replay
  // is closed it stays closed, because the effect runs again only when the number changes, for
  // example from 1 to 2.
  useEffect(() => {
    if (replaySignal > 0) setIsOpen(true);
  }, [replaySignal]);
  // Finishing and dismissing end the same way; neither records how far somebody came.
  const close = () => setIsOpen(false);
  // Builds one step for the wizard. The title is used twice, as the label of the step and as the
  // heading of its content. The icon parameter begins with a capital because JSX would otherwise
  // take it for an HTML element.
  const step = (key: string, StepIcon: Icon, title: string, body: string) => ({
    key,
    label: title,
    content: (
      <div className="min-h-24">
        <h3 className="flex items-center gap-2 text-heading">
          <StepIcon className="text-ink-2" />
          {title}
        </h3>
        <p className="mt-1.5 text-ink-2">{body}</p>
      </div>
    ),
  });
  return (
    <Modal open={isOpen} size="md" title={translate("Take a quick tour?")} maximizable={false} onClose={close}>
      <Wizard
        finishLabel={translate("Get started")}
        onFinish={close}
        steps={[
          step(
            "search",
            SearchIcon,
            translate("Find everything by typing"),
            translate("Press {keys}, type a few letters of what you look for, and press Enter.", {
              keys: formatShortcutLabel("Ctrl+K"),
            }),
          ),
          step(
            "tabs",
            LedgerIcon,
            translate("Keep several things open"),
            translate(
              "Each piece of work has a tab of its own and waits there as you left it, also when it is not saved yet.",
            ),
          ),
          step(
            "sidebar",
            SidebarIcon,
            translate("Your daily work comes first"),
            translate(
              "The sidebar begins with what is needed every day. A star beside any other page brings it there.",
            ),
          ),
          step(
            "lock",
            LockIcon,
            translate("Step away without worry"),
            translate("The lock at the top covers your work until you enter your PIN."),
          ),
        ]}
      />
    </Modal>
  );
}
