// What the desktop application's own window takes from the workspace: its title, its size, and the system's menu.
import { useEffect } from "react";
import { useNavigate } from "react-router";
import { isRecord } from "../../../lib/isRecord.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { useBranding } from "../../lib/appearance/branding.js";
import { useCurrentUser } from "../../lib/session.js";
import type { Navigation } from "./navigation.js";

/**
 * Hands the workspace's name, window mode and menu to the desktop bridge, and turns choices in
 * that menu back into navigation. Without a bridge, as in a plain browser, the effects run but do
 * nothing. The saved preference passes through windowModeOf before it reaches the bridge, and
 * appliedMode carries the last wish across mounts.
 */
const windowModes = ["windowed", "maximized", "fullscreen"];
let appliedMode = "";

export function useDesktopWindow({ daily, areas }: Navigation): void {
  const translate = useTranslate();
  const navigate = useNavigate();
  const user = useCurrentUser();
  const { appName } = useBranding();
  const bridge = window.desktop?.isDesktop ? window.desktop : undefined;
  const mode = windowModeOf(user?.preferences);

  useEffect(() => bridge?.setWindowTitle?.(appName), [bridge, appName]);

  useEffect(() => {
    // Once for each person and choice: who makes the window smaller afterwards means it.
    const wish = `${user?.id}:${mode}`;
    // For user 7 and "maximized" the wish is "7:maximized": a second run with the same pair stops
    // here, another person or mode passes.
    if (!bridge?.setWindowMode || bridge.windowRole === "secondary" || !mode || appliedMode === wish) return;
    // Noted before the call, so a rejected request is not repeated while the wish stays the same.
    appliedMode = wish;
    void bridge.setWindowMode(mode).catch(() => {});
  }, [bridge, user?.id, mode]);

  useEffect(() => {
    const item = ({ label, path }: { label: string; path: string }) => ({ label: translate(label), to: path });
    // Separators stand only between sections: three sections give two.
    const blocks = areas.map(({ title, sections }) => ({
      label: translate(title),
      items: sections.flatMap(({ entries }, index) => [
        ...(index > 0 ? [{ type: "separator" }] : []),
        ...entries.map(item),
      ]),
    }));
    const first = daily.length > 0 ? [{ label: translate("Daily work"), items: daily.map(item) }] : [];
    try {
      bridge?.setApplicationMenu?.([...first, ...blocks]);
    } catch {
      // The system's menu stays as it was.
    }
  }, [bridge, translate, daily, areas]);

  useEffect(() => bridge?.onMenuNavigate?.(({ to }) => to && navigate(to)), [bridge, navigate]);
}

function windowModeOf(preferences: Record<string, unknown> | undefined): string | null {
  const device = isRecord(preferences?.device) ? preferences.device : {};
  const appearance = isRecord(device.desktopAppearance) ? device.desktopAppearance : {};
  // A missing or unlisted mode gives null, and the window is then left alone.
  return windowModes.find((mode) => mode === appearance.windowMode) ?? null;
}
