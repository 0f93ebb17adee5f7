// All settings at a glance. A star keeps a page in the sidebar.
import { Link } from "react-router";
import { PageHeader } from "../../design-system/PageHeader.js";
import { PageShell } from "../../design-system/PageShell.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { DestinationList } from "./DestinationList.js";
import { useSettingsDestinations } from "./settingsCatalogue.js";
import { type SettingsCategoryId, settingsCategories } from "./settingsPlace.js";

/**
 * Lists the available settings pages under their categories, with each heading linking to the page
 * of that category. The destinations are sorted into the categories by id, and DestinationList
 * draws each set.
 */
export function SettingsHomePage() {
  const translate = useTranslate();
  const destinations = useSettingsDestinations();
  // The order of the sections follows the keys of settingsCategories, and the order of pages
  // within one follows the destinations. A category for which no destination is available is
  // dropped, so no heading stands over an empty list.
  const categories = (Object.keys(settingsCategories) as SettingsCategoryId[])
    .map((id) => ({ ...settingsCategories[id], pages: destinations.filter(({ category }) => category === id) }))
    .filter(({ pages }) => pages.length > 0);
  return (
    <PageShell variant="settings">
      <PageHeader title={translate("Settings")} />
      <div className="flex max-w-190 flex-col gap-7 px-5 py-4 max-narrow:px-4">
        {categories.map(({ path, title, pages }) => (
          <section key={path}>
            <h2 className="mb-1 text-heading">
              <Link to={path} className="no-underline hover:underline">
                {translate(title)}
              </Link>
            </h2>
            <DestinationList destinations={pages} />
          </section>
        ))}
      </div>
    </PageShell>
  );
}
