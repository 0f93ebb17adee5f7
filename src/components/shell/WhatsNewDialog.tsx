// After an update, says once on each device what has changed.
import { useEffect, useState } from "react";
import { Button } from "../../design-system/Button.js";
import { Modal } from "../../design-system/Modal.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { getJson } from "../../lib/apiRequest.js";
import { readStored, writeStored } from "../../lib/browserStorage.js";

/**
 * The answer of the changelog request. Each version serves as the key of its section and each
 * change text as the key of its list item, so both have to be distinct within their lists.
 */
type Changelog = {
  currentVersion: string | null;
  entries: { version: string; date: string | null; changes: string[] }[];
};

/**
 * Renaming this key makes a device count as new again: its current version is noted silently and
 * that round of news is not shown.
 */
const seenKey = "kelo.seenVersion";

export function WhatsNewDialog() {
  const translate = useTranslate();
  const [changelog, setChangelog] = useState<Changelog | null>(null);
  useEffect(() => {
    const seen = readStored(seenKey) ?? "";
    // With a remembered version but no entries nothing is written, so the next start asks from the
    // same version again.
    const take = (answer: Changelog) => {
      // Whoever starts here for the first time has missed nothing.
      if (!seen) noteSeen(answer);
      else if (answer.entries?.length > 0) setChangelog(answer);
    };
    // News can wait: without an answer there is none.
    getJson<Changelog>(`/admin/changelog?since=${encodeURIComponent(seen)}`).then(take, () => {});
  }, []);
  // Noting waits for the closing, so a reload while the dialog is still open brings the same news
  // back. The button and the modal's own closing both come through here.
  const close = () => {
    if (changelog) noteSeen(changelog);
    setChangelog(null);
  };
  const version = changelog?.currentVersion;
  return (
    <Modal
      open={changelog !== null}
      title={version ? translate("What's new in {version}", { version }) : translate("What's new")}
      description={translate("Here's what changed since your last update.")}
      maximizable={false}
      onClose={close}
      footer={
        <Button variant="primary" onClick={close}>
          {translate("Got it")}
        </Button>
      }
    >
      {changelog?.entries.map(({ version, date, changes }) => (
        <section key={version} className="mb-4 last:mb-0">
          <h3 className="font-semibold">
            {version} {date && <span className="font-normal text-ink-3">{date}</span>}
          </h3>
          <ul className="list-disc ps-5">
            {changes.map((change) => (
              <li key={change}>{change}</li>
            ))}
          </ul>
        </section>
      ))}
    </Modal>
  );
}

/**
 * A null version leaves the stored one as it was. On a first start the key then stays missing, and
 * the next start counts as the first again.
 */
function noteSeen({ currentVersion }: Changelog): void {
  if (currentVersion) writeStored(seenKey, currentVersion);
}
