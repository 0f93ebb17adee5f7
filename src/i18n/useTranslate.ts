// The function through which every text on a page goes.
import { useCallback, useSyncExternalStore } from "react";
import type { TextValues } from "./formatTemplate.js";
import { translateText, translationLoadVersion } from "./translate.js";
import { currentUiLanguage, subscribeUiLanguage } from "./uiLanguage.js";

export type Translate = (text: string, values?: TextValues) => string;

/** Gives the function. Pass it whole sentences with {names} in them: the order of words differs between languages. */
export function useTranslate(): Translate {
  const version = useSyncExternalStore(subscribeUiLanguage, () => `${currentUiLanguage()}:${translationLoadVersion()}`);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new function tells memoised views that the words changed
  return useCallback((text, values) => translateText(currentUiLanguage(), text, values), [version]);
}

/** The same outside of views. */
export function translate(text: string, values?: TextValues): string {
  return translateText(currentUiLanguage(), text, values);
}

/** The same for several, each under a name. */
export function textsToTranslate<Texts extends Record<string, string>>(texts: Texts): Texts {
  return texts;
}

/** Marks a text that is written in one place and translated where it is shown. */
export function textToTranslate(text: string): string {
  return text;
}
