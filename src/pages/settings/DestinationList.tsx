// Pages of the settings to choose from, each with what it is for.
import { Link } from "react-router";
import { toggleFavourite, useSidebarState } from "../../components/shell/sidebarState.js";
import { IconButton } from "../../design-system/Button.js";
import { classNames } from "../../design-system/classNames.js";
import { FavouriteIcon } from "../../design-system/icons.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import type { SettingsDestination } from "./settingsCatalogue.js";
import { settingsScopes } from "./settingsPlace.js";

/**
 * Renders a list of settings pages as links, each with its icon, description and scope, and a
 * button that marks it as a favourite. The favourites come from the shared sidebar state, and the
 * button writes back to it through toggleFavourite, so no copy is held here. The caller chooses
 * and orders the destinations, and the category page and the settings home both use this list.
 */
export function DestinationList({ destinations }: { destinations: readonly SettingsDestination[] }) {
  const translate = useTranslate();
  const [{ favourites }] = useSidebarState();
  return (
    <ul>
      {destinations.map(({ path, label: text, description, scope, icon: PageIcon }) => {
        // Favourites are matched by path, the same value that keys the row and goes to
        // toggleFavourite. The flag drives the pressed state, the wording of the button and the
        // filled star together.
        const isFavourite = favourites.includes(path);
        // Translated once, because the name also goes into the button's label, which tells the
        // otherwise identical star buttons apart.
        const label = translate(text);
        return (
          <li key={path} className="group flex items-center gap-1 border-b border-line last:border-0">
            <Link
              to={path}
              className="-mx-2 flex min-w-0 flex-1 items-center gap-3 rounded-control px-2 py-2 no-underline hover:bg-hover"
            >
              <PageIcon className="text-ink-2" />
              <span className="min-w-0 flex-1">
                <span className="block font-medium">{label}</span>
                <span className="block text-label text-ink-3">{translate(description)}</span>
              </span>
              <span className="text-label text-ink-3">{translate(settingsScopes[scope])}</span>
            </Link>
            <IconButton
              icon={FavouriteIcon}
              aria-pressed={isFavourite}
              label={
                isFavourite
                  ? translate("Remove {page} from favourites", { page: label })
                  : translate("Add {page} to favourites", { page: label })
              }
              onClick={() => toggleFavourite(path)}
              className={classNames("text-ink-3", isFavourite && "[&_svg]:fill-current")}
            />
          </li>
        );
      })}
    </ul>
  );
}
