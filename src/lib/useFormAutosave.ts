// Keeps the draft of a form on this device, so that a reload or a power cut loses nothing that was typed.
import { useEffect, useRef, useState } from "react";
import { dayMilliseconds } from "../../lib/durations.js";
import { isRecord } from "../../lib/isRecord.js";
import { readPersonal, writePersonal } from "./accountStorage.js";
import { parseJson } from "./browserStorage.js";

type AutosaveOptions = {
  /** False while there is nothing worth keeping: an untouched form, or one being saved. */
  enabled?: boolean;
  /** Drafts that are older are not offered any more. */
  maxAgeMs?: number;
};

const pauseMs = 600;
const weekMs = 7 * dayMilliseconds;

/**
 * Keeps `draft` under a name of its own. A draft from an earlier visit is offered by `hasRecovery`: `restore` gives it
 * back, `dismiss` forgets it. Call `clear` once the form was saved.
 */
export function useFormAutosave<Draft>(name: string, draft: Draft, options: AutosaveOptions = {}) {
  const { enabled = true, maxAgeMs = weekMs } = options;
  const key = `kelo.draft.${name}`;
  const [recovery, setRecovery] = useState(() => readDraft<Draft>(key, maxAgeMs));
  const text = JSON.stringify(draft);
  const savedText = useRef<string | null>(null);
  useEffect(() => {
    if (!enabled || text === savedText.current) return;
    const save = () => {
      savedText.current = text;
      writePersonal(key, JSON.stringify({ draft: JSON.parse(text), at: Date.now() }));
    };
    const timer = setTimeout(save, pauseMs);
    // A tab that is closed has no time to wait.
    window.addEventListener("pagehide", save);
    return () => {
      clearTimeout(timer);
      window.removeEventListener("pagehide", save);
    };
  }, [enabled, key, text]);
  const clear = () => {
    setRecovery(null);
    savedText.current = text;
    writePersonal(key, null);
  };
  return {
    hasRecovery: recovery !== null,
    restore(): Draft | null {
      setRecovery(null);
      return recovery;
    },
    dismiss: clear,
    clear,
  };
}

function readDraft<Draft>(key: string, maxAgeMs: number): Draft | null {
  const stored = parseJson(readPersonal(key));
  if (!isRecord(stored) || typeof stored.at !== "number" || Date.now() - stored.at > maxAgeMs) return null;
  // Only this hook writes under the key, and it wrote a draft of the same form.
  return (stored.draft as Draft | undefined) ?? null;
}
