// The name and mark that the frame and printed pages show: the company's own, or ours.
import { useMemo } from "react";
import { useWorkspaceTemplate } from "./workspaceTemplate.js";

export type Branding = { appName: string; tagline: string; logoUrl: string };

export function defaultBranding(): Branding {
  return { appName: "Kelo Rorovi", tagline: "", logoUrl: "" };
}

export function useBranding(): Branding {
  const { template } = useWorkspaceTemplate();
  return useMemo(() => {
    const ours = defaultBranding();
    const text = (value: unknown) => (typeof value === "string" ? value.trim() : "");
    return {
      appName: text(template._brandAppName) || ours.appName,
      tagline: text(template._brandTagline) || ours.tagline,
      logoUrl: text(template._brandLogo) || text(template._brandLogoUrl) || ours.logoUrl,
    };
  }, [template]);
}
