// What opens over a page: messages, questions and windows.
import { useRef, useState } from "react";
import { BottomSheet, Drawer } from "../../design-system/BottomSheet.js";
import { Button } from "../../design-system/Button.js";
import { ChoiceSelect } from "../../design-system/ChoiceSelect.js";
import { useDialogs } from "../../design-system/dialogs.js";
import { Field } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { Modal } from "../../design-system/Modal.js";
import { ModalNote, ModalSection, ModalStat } from "../../design-system/ModalParts.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { showToast, toast } from "../../lib/toasts.js";
import { SpecimenGroup } from "./Specimen.js";

/**
 * Puts things that open over a page behind buttons, to be tried one by one. Messages come first,
 * from a part that keeps its own state; then come questions, each asked by a call from a click;
 * then a window, a sheet and a drawer that stand in the tree and are told whether to show. One
 * shared value names which of those three is open, and one shared function empties it. No answer
 * or input leaves the page: questions drop their results, and saving in the window closes it just
 * as cancelling does.
 */
export function WindowSpecimens() {
  const translate = useTranslate();
  // These open by being called, not by a flag in this component, so there is no matching element
  // further down. Each result is thrown away with `void`: confirming the danger question voids
  // nothing, and the text or password given is not kept here.
  const { confirm, promptText, promptCredentials } = useDialogs();
  // One value instead of three flags, so two of them cannot be open together. After "Open a sheet"
  // the value is "sheet": the window and the drawer compare it with their own word and get false,
  // the sheet gets true. Null closes all three.
  const [opened, setOpened] = useState<"window" | "sheet" | "drawer" | null>(null);
  // Kept here and not inside the window, so a choice of "bank" is still there when the window is
  // closed and opened again. The name and phone inputs get no value from here, so this component
  // never learns what is typed in them.
  const [method, setMethod] = useState("cash");
  // Serves Cancel, Save and the `onClose` of all three. It need not know which one is open,
  // because null fits none of them.
  const close = () => setOpened(null);
  return (
    <>
      <ToastSpecimens />
      <SpecimenGroup title={translate("Questions and windows")}>
        <Button
          onClick={() =>
            void confirm({
              title: translate("Void INV-2615?"),
              description: translate("The posting is reversed today. The number stays in the register as voided."),
              confirmLabel: translate("Void invoice"),
              variant: "danger",
            })
          }
        >
          {translate("Confirm a danger")}
        </Button>
        <Button onClick={() => void promptText({ title: translate("Name this layout"), required: true })}>
          {translate("Ask for a text")}
        </Button>
        <Button
          onClick={() =>
            void promptCredentials({
              title: translate("Authorize export"),
              description: translate("Verify your account before downloading sensitive workspace data."),
              label: translate("Current password"),
              required: true,
            })
          }
        >
          {translate("Ask for the password")}
        </Button>
        <Button onClick={() => setOpened("window")}>{translate("Open a window")}</Button>
        <Button onClick={() => setOpened("sheet")}>{translate("Open a sheet")}</Button>
        <Button onClick={() => setOpened("drawer")}>{translate("Open a drawer")}</Button>
      </SpecimenGroup>
      <Modal
        open={opened === "window"}
        title={translate("New supplier")}
        context="V-0118"
        dirty
        maximizable
        confirmOnClose="auto"
        onClose={close}
        footer={
          <>
            <span className="me-auto text-ink-2">{translate("Saved to the register of this book")}</span>
            <Button variant="plain" onClick={close}>
              {translate("Cancel")}
            </Button>
            <Button variant="primary" keys="Ctrl+Enter" data-modal-submit="true" onClick={close}>
              {translate("Save supplier")}
            </Button>
          </>
        }
      >
        <ModalSection>
          <div className="grid grid-cols-2 gap-3">
            <Field label={translate("Name")} required>
              <Input />
            </Field>
            <Field label={translate("Phone")}>
              <Input type="tel" />
            </Field>
            <Field label={translate("Paid by")}>
              <ChoiceSelect
                value={method}
                onChange={setMethod}
                options={[
                  { value: "cash", label: translate("Cash") },
                  { value: "bank", label: translate("Bank transfer") },
                ]}
              />
            </Field>
          </div>
        </ModalSection>
        <ModalSection title={translate("Balance")}>
          <div className="flex gap-5">
            <ModalStat label={translate("We owe")} value="73,915.50" hint={translate("3 open bills")} />
            <ModalStat label={translate("Paid this year")} value="1,284,000.00" />
          </div>
        </ModalSection>
        <ModalSection>
          <ModalNote tone="warning">{translate("This name is already used by another supplier.")}</ModalNote>
        </ModalSection>
      </Modal>
      <BottomSheet open={opened === "sheet"} title={translate("Filters")} onClose={close}>
        <Field label={translate("Reference")}>
          <Input />
        </Field>
      </BottomSheet>
      <Drawer open={opened === "drawer"} title={translate("Settings navigation")} onClose={close}>
        <p className="text-ink-2">{translate("Nothing here yet")}</p>
      </Drawer>
    </>
  );
}

/**
 * Plays the life of one long task through three buttons: start at 25, advance to 75, finish. All
 * steps must speak of the same message, so its id is carried from one click to the next.
 */
function ToastSpecimens() {
  const translate = useTranslate();
  // A ref, because the id is never drawn and must outlive a redraw. Undefined means that no export
  // is under way.
  const exportId = useRef<string>(undefined);
  // State and not a ref, because the buttons are drawn from it: Start works only while it is
  // false, Advance and Finish only while it is true. That keeps the clicks in order.
  const [isExporting, setIsExporting] = useState(false);
  const advance = (progress: number) => {
    const options = { id: exportId.current, title: translate("Exporting"), progress };
    // The id that comes back is stored on each step. At 25 none exists yet, so undefined goes in
    // and the new id is kept; at 75 that id goes in again, which ties the second step to the first
    // message.
    exportId.current = toast.progress(translate("Preparing a sample export"), options);
    setIsExporting(true);
  };
  const finish = () => {
    const message = translate("Download is available");
    // Sent under the id of the progress message, so that the result belongs to the same export. It
    // has to run before the id is cleared below.
    showToast({ id: exportId.current, title: translate("Export ready"), message, tone: "success" });
    // Without this the next start would send the id of the export that has just ended.
    exportId.current = undefined;
    setIsExporting(false);
  };
  return (
    <SpecimenGroup title={translate("Messages")}>
      <Button
        onClick={() =>
          void showToast({
            title: translate("Draft saved"),
            message: translate("Review this confirmation"),
            tone: "info",
            timeoutMs: 2000,
          })
        }
      >
        {translate("Preview information")}
      </Button>
      <Button
        onClick={() =>
          void showToast({
            title: translate("Posting failed"),
            message: translate("Review the journal balance before retrying."),
            tone: "error",
          })
        }
      >
        {translate("Preview error")}
      </Button>
      <Button disabled={isExporting} onClick={() => advance(25)}>
        {translate("Start sample export")}
      </Button>
      <Button disabled={!isExporting} onClick={() => advance(75)}>
        {translate("Advance sample export")}
      </Button>
      <Button disabled={!isExporting} onClick={finish}>
        {translate("Finish sample export")}
      </Button>
    </SpecimenGroup>
  );
}
