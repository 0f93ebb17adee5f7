// The frame around every page of the settings: their navigation at the start, and the page beside it.
import { useRef, useState } from "react";
import { Outlet } from "react-router";
import { useWorkspaceDirtyState } from "../../components/shell/unsavedWork.js";
import { Drawer } from "../../design-system/BottomSheet.js";
import { Button } from "../../design-system/Button.js";
import { MenuIcon } from "../../design-system/icons.js";
import { useResponsiveLayout } from "../../design-system/useResponsiveLayout.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { SettingsNavigation } from "./SettingsNavigation.js";
import { useSettingsDestinations } from "./settingsCatalogue.js";
import { SettingsDraftsContext, useDraftKeeper } from "./settingsDrafts.js";

/**
 * Holds the navigation and the current settings page side by side, or stacks them with the
 * navigation in a drawer when the frame is compact. The draft keeper lives here, above the Outlet,
 * so what it holds outlasts the page that is swapped out. The same keeper reaches the pages and
 * the navigation through SettingsDraftsContext, and a single draft is enough to report the
 * workspace as having unsaved work.
 */
export function SettingsLayout() {
  const frame = useRef<HTMLDivElement>(null);
  const { compact } = useResponsiveLayout(frame);
  const keeper = useDraftKeeper();
  useWorkspaceDirtyState(Object.keys(keeper.drafts).length > 0);
  return (
    <SettingsDraftsContext value={keeper}>
      <div ref={frame} className={compact ? "flex h-full flex-col" : "flex h-full"}>
        {compact ? (
          <NavigationDrawer />
        ) : (
          <aside className="w-58 shrink-0 overflow-y-auto border-e border-line-2">
            <SettingsNavigation />
          </aside>
        )}
        <div className="min-h-0 min-w-0 flex-1 overflow-y-auto overscroll-contain">
          <Outlet />
        </div>
      </div>
    </SettingsDraftsContext>
  );
}

/**
 * Stands in for the side column in the compact layout. It keeps its own open state, and
 * SettingsNavigation closes it through onNavigate once a link or search result is followed.
 */
function NavigationDrawer() {
  const translate = useTranslate();
  const [isOpen, setIsOpen] = useState(false);
  // Counts the destinations available, not the categories and not the results of a search.
  const { length: count } = useSettingsDestinations();
  return (
    <div className="border-b border-line px-2 py-1">
      <Button
        variant="plain"
        icon={MenuIcon}
        aria-haspopup="dialog"
        aria-label={translate("Open settings navigation")}
        onClick={() => setIsOpen(true)}
      >
        {translate("Settings")}
      </Button>
      <Drawer
        open={isOpen}
        title={translate("Settings navigation")}
        subtitle={translate("{count} available options", { count })}
        contentClassName="px-0! py-0!"
        onClose={() => setIsOpen(false)}
      >
        <SettingsNavigation onNavigate={() => setIsOpen(false)} />
      </Drawer>
    </div>
  );
}
