// Keeps the document in the language of what it shows: the visitor's choice outside, the workspace's inside.
import { useEffect, useLayoutEffect } from "react";
import { Outlet } from "react-router";
import { loadFontsFor } from "../design-system/fonts.js";
import { useDocumentLanguage } from "./languageChoice.js";
import { loadTranslations } from "./translate.js";
import { applyUiLanguage } from "./uiLanguage.js";

export function DocumentLanguageLayout() {
  useAppliedLanguage({ publicSite: true });
  return <Outlet />;
}

export function useAppliedLanguage({ publicSite }: { publicSite: boolean }): void {
  const language = useDocumentLanguage(publicSite);
  useLayoutEffect(() => applyUiLanguage(language), [language]);
  useEffect(() => {
    void loadTranslations(language, publicSite ? "start" : "workspace");
    void loadFontsFor(language);
  }, [language, publicSite]);
}
