// Names the browser's tab after the page, which is how people find it among others.
import { useEffect } from "react";
import { defaultBranding } from "./appearance/branding.js";

export function useDocumentTitle(title: string, appName = defaultBranding().appName): void {
  useEffect(() => {
    document.title = title ? `${title} · ${appName}` : appName;
  }, [title, appName]);
}
