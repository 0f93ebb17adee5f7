// Names the browser's tab after the page, which is how people find it among others.
import { useEffect } from "react";
import { defaultBranding } from "./appearance/branding.js";

export function useDocumentTitle(title: string, appName = defaultBranding().appName): void {
  useEffect(() => {
    const before = document.title;
    document.title = title ? `${title} · ${appName}` : appName;
    return () => {
      document.title = before;
    };
  }, [title, appName]);
}
