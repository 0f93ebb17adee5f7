// The language of the screen: applied to the document, and followed by everything that writes words, dates or amounts.
import { useSyncExternalStore } from "react";
import { type Language, languageOf } from "./languages.js";
import { subscribeTranslationLoads, translationLoadVersion } from "./translate.js";

let current: Language = languageOf("en");

/** Turns the document to the language and its direction. Its translations are loaded separately. */
export function applyUiLanguage(value: unknown): void {
  current = languageOf(value);
  const root = document.documentElement;
  root.lang = current.id;
  root.dir = current.dir;
  root.dataset.uiLanguage = current.id;
  root.dataset.uiLanguageDir = current.dir;
  window.dispatchEvent(new CustomEvent("accounting-language-change", { detail: { language: current.id } }));
}

export function currentUiLanguage(): Language["id"] {
  return current.id;
}

export function currentUiLocale(): string {
  return current.locale;
}

/** Calls the listener when the language changes and when more of its translations have arrived. */
export function subscribeUiLanguage(listener: () => void): () => void {
  window.addEventListener("accounting-language-change", listener);
  const stopLoads = subscribeTranslationLoads(listener);
  return () => {
    window.removeEventListener("accounting-language-change", listener);
    stopLoads();
  };
}

/** The language of the screen; what uses it is drawn again when it changes. */
export function useUiLanguage(): { language: Language["id"]; dir: Language["dir"]; locale: string } {
  useSyncExternalStore(subscribeUiLanguage, () => `${current.id}:${translationLoadVersion()}`);
  return { language: current.id, dir: current.dir, locale: current.locale };
}
