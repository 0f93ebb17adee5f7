// Which language a visitor chose before signing in; inside the workspace its appearance decides.
import { useSyncExternalStore } from "react";
import { useWorkspaceTemplate } from "../lib/appearance/workspaceTemplate.js";
import { readStored, writeStored } from "../lib/browserStorage.js";
import { changeListeners } from "../lib/changeListeners.js";
import { type LanguageId, normalizeLanguage } from "./languages.js";

const choiceKey = "kelo.language";
const changes = changeListeners();

/** The visitor's choice on this device, else the first language of the browser that we speak. */
export function publicLanguage(): LanguageId {
  return normalizeLanguage(readStored(choiceKey) ?? navigator.language);
}

export function choosePublicLanguage(language: LanguageId): void {
  writeStored(choiceKey, language);
  changes.notify();
}

/** The language that the document should be in, followed as it changes. */
export function useDocumentLanguage(publicSite: boolean): LanguageId {
  const visitorsChoice = useSyncExternalStore(changes.subscribe, publicLanguage);
  const { template } = useWorkspaceTemplate();
  return publicSite ? visitorsChoice : template.language;
}
