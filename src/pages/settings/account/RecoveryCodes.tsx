// The codes that let somebody in who has lost the phone. They are shown once.
import { Button } from "../../../design-system/Button.js";
import { CopyIcon, DownloadIcon } from "../../../design-system/icons.js";
import { Modal } from "../../../design-system/Modal.js";
import { useTranslate } from "../../../i18n/useTranslate.js";
import { downloadFile } from "../../../lib/downloadFile.js";
import { copyOrShowText } from "../copyOrShowText.js";

/**
 * Shows the codes in a list that one click selects whole, with buttons to copy and to download
 * them. Both the set-up window and the window for renewed codes use it. The code itself is the key
 * of its row, so the codes must differ from each other.
 */
export function RecoveryCodes({ codes }: { codes: readonly string[] }) {
  const translate = useTranslate();
  // One code per line; copying and downloading share this text, so both give the same.
  const text = codes.join("\n");
  return (
    <>
      <p className="mb-2 text-ink-2">
        {translate("Each lets you in once without the phone. They are shown only now: print them or keep them safe.")}
      </p>
      <ul
        dir="ltr"
        className="grid grid-cols-2 gap-x-4 max-narrow:grid-cols-1 gap-y-1 rounded-control bg-well px-3 py-2 tabular-nums select-all"
      >
        {codes.map((code) => (
          <li key={code}>{code}</li>
        ))}
      </ul>
      <div className="mt-2 flex gap-2">
        <Button icon={CopyIcon} onClick={() => copyOrShowText(text, translate("Recovery codes"))}>
          {translate("Copy")}
        </Button>
        <Button icon={DownloadIcon} onClick={() => downloadFile("recovery-codes.txt", text, "text/plain")}>
          {translate("Download")}
        </Button>
      </div>
    </>
  );
}

/**
 * Shows codes that have just replaced the old ones. A click beside the window does not close it,
 * because a stray click would lose codes that are not shown again. Closing, by the button or
 * otherwise, is left to the caller, which holds the codes.
 */
export function RecoveryCodesWindow({ codes, onClose }: { codes: readonly string[]; onClose: () => void }) {
  const translate = useTranslate();
  return (
    <Modal
      open
      size="sm"
      title={translate("Recovery codes regenerated")}
      description={translate("Your old codes no longer work — save the new ones now.")}
      closeOnBackdrop={false}
      maximizable={false}
      onClose={onClose}
      footer={
        <Button variant="primary" data-modal-submit="true" onClick={onClose}>
          {translate("Done")}
        </Button>
      }
    >
      <RecoveryCodes codes={codes} />
    </Modal>
  );
}
