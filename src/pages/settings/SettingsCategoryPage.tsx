// The pages of one category of settings, under their headings.
import { useLocation } from "react-router";
import { PageHeader } from "../../design-system/PageHeader.js";
import { PageShell } from "../../design-system/PageShell.js";
import { EmptyState } from "../../design-system/StateMessage.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { DestinationList } from "./DestinationList.js";
import { groupCategoryDestinations, useSettingsDestinations } from "./settingsCatalogue.js";
import { type SettingsCategoryId, settingsCategories } from "./settingsPlace.js";

/**
 * Shows the pages of one settings category, which it works out from the current address instead of
 * taking it as a prop. The category id selects both the title and the groups made from the
 * available destinations, and each group is handed to DestinationList. With no groups an empty
 * state appears, and with a single group its heading is left out.
 */
export function SettingsCategoryPage() {
  const translate = useTranslate();
  const { pathname } = useLocation();
  const destinations = useSettingsDestinations();
  const ids = Object.keys(settingsCategories) as SettingsCategoryId[];
  // The path must equal the category's path exactly, so a longer address below it finds no
  // category and the page renders nothing.
  const id = ids.find((category) => settingsCategories[category].path === pathname);
  if (!id) return null;
  const { title } = settingsCategories[id];
  const groups = groupCategoryDestinations(id, destinations);
  return (
    <PageShell variant="settings">
      <PageHeader title={translate(title)} eyebrow={translate("Settings")} />
      <div className="flex max-w-190 flex-col gap-7 px-5 py-4 max-narrow:px-4">
        {groups.length === 0 && <EmptyState className="px-0" />}
        {groups.map((group) => (
          <section key={group.title}>
            {groups.length > 1 && <h2 className="mb-1 text-heading">{translate(group.title || "More settings")}</h2>}
            <DestinationList destinations={group.destinations} />
          </section>
        ))}
      </div>
    </PageShell>
  );
}
