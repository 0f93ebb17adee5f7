// A place for notes and figures, kept for each person in each accounting book.
import { useState } from "react";
import { useTranslate } from "../../i18n/useTranslate.js";
import { readPersonal, writePersonal } from "../../lib/accountStorage.js";

const storageKey = "accounting.mini.scratchpad.v1";

export function Scratchpad() {
  const translate = useTranslate();
  const [text, setText] = useState(() => readPersonal(storageKey) ?? "");
  return (
    <textarea
      // biome-ignore lint/a11y/noAutofocus: the window has nothing else
      autoFocus
      aria-label={translate("Scratchpad")}
      placeholder={translate("Jot notes, paste figures… auto-saved for this account and book.")}
      spellCheck={false}
      value={text}
      onChange={({ target }) => {
        setText(target.value);
        // At once: the window may be closed with the next click.
        writePersonal(storageKey, target.value);
      }}
      className="flex-1 resize-none bg-page p-3 tabular-nums outline-none placeholder:text-ink-3"
    />
  );
}
