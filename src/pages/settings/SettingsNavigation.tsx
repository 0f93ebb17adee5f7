// The way through the settings: a search over everything in them, and their pages by category.
import { useContext, useState } from "react";
import { Link, useLocation, useNavigate } from "react-router";
import { classNames } from "../../design-system/classNames.js";
import { UnsavedDot } from "../../design-system/Modal.js";
import { SearchField } from "../../design-system/PageToolbar.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { isPathUnder } from "../../lib/pathPrefix.js";
import { useSettingsDestinations, useSettingsSearch } from "./settingsCatalogue.js";
import { SettingsDraftsContext } from "./settingsDrafts.js";
import { type SettingsCategoryId, settingsCategories } from "./settingsPlace.js";

/** `onNavigate` is told when the person has chosen. */
export function SettingsNavigation({ onNavigate }: { onNavigate?: () => void }) {
  const translate = useTranslate();
  const navigate = useNavigate();
  // The search text decides what the navigation shows: blank or only spaces gives the categories,
  // anything else gives the results.
  const [typed, setTyped] = useState("");
  const found = useSettingsSearch(typed);
  // Runs after a choice from the categories, the results or the Enter key. Clearing the text
  // brings the categories back, which matters in the side column because it stays in place after
  // the move. The callback is optional, since only the drawer has something to close.
  const leave = () => {
    setTyped("");
    onNavigate?.();
  };
  // Takes the top result, so Enter goes where a click on the first link would. With no result, or
  // a first result without a route, nothing happens and the typed text stays.
  const openFirst = () => {
    const [first] = found;
    if (!first?.route) return;
    navigate(first.route);
    // Called only after a move has been started, so a search that leads nowhere neither clears the
    // field nor closes the drawer.
    leave();
  };
  return (
    <>
      <div className="sticky top-0 z-1 flex h-13 items-center border-b border-line bg-page px-3">
        <form
          className="w-full"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the document anew,
            // losing the drafts held in memory.
            event.preventDefault();
            openFirst();
          }}
        >
          <SearchField
            value={typed}
            onChange={setTyped}
            placeholder={translate("Search settings")}
            className="w-full!"
          />
        </form>
      </div>
      <nav aria-label={translate("Settings navigation")} className="flex flex-col p-2">
        {typed.trim() === "" ? (
          <Categories onNavigate={leave} />
        ) : (
          found.map(({ id, route = "", label, description, kind }) => (
            <Link
              key={id}
              to={route}
              onClick={leave}
              className="flex flex-col rounded-control px-2 py-1 text-ink-2 no-underline hover:bg-hover hover:text-ink"
            >
              {translate(label)}
              {kind !== "destination" && (
                <span className="truncate text-label text-ink-3">{translate(description)}</span>
              )}
            </Link>
          ))
        )}
        {typed.trim() !== "" && found.length === 0 && (
          <p className="px-2 py-1 text-ink-3">{translate("No setting has that name.")}</p>
        )}
      </nav>
    </>
  );
}

/**
 * Draws the navigation while no search is typed: each category as a link, with its pages below. A
 * dot marks a page that has a draft, even when another page is open.
 */
function Categories({ onNavigate }: { onNavigate: () => void }) {
  const translate = useTranslate();
  const { pathname } = useLocation();
  const destinations = useSettingsDestinations();
  const { drafts } = useContext(SettingsDraftsContext);
  // Each draft names the page it belongs to. Several drafts may name the same page, which does no
  // harm as the list is only asked whether it includes a path.
  const unsaved = Object.values(drafts).map(({ page }) => page);
  const categories = Object.keys(settingsCategories) as SettingsCategoryId[];
  // Categories without an available page are left out, as on the settings home, so both places
  // show the same set in the same order.
  return categories
    .map((id) => ({ ...settingsCategories[id], pages: destinations.filter(({ category }) => category === id) }))
    .filter(({ pages }) => pages.length > 0)
    .map(({ path, title, pages }) => (
      <section key={path} className="mb-3 flex flex-col gap-px">
        <Link
          to={path}
          onClick={onNavigate}
          aria-current={pathname === path ? "page" : undefined}
          className="rounded-control px-2 py-1 text-label text-ink-3 no-underline hover:text-ink aria-[current]:text-ink"
        >
          {translate(title)}
        </Link>
        {pages.map(({ path: page, label, icon: PageIcon }) => {
          // Page links are matched through isPathUnder, while the category link above them needs
          // an exact match. The result sets both the highlight and aria-current, so what is seen
          // and what is announced agree.
          const isCurrent = isPathUnder(pathname, page);
          return (
            <Link
              key={page}
              to={page}
              onClick={onNavigate}
              data-settings-path={page}
              aria-current={isCurrent ? "page" : undefined}
              className={classNames(
                "flex h-7 items-center gap-2.5 rounded-control px-2 no-underline transition-colors duration-120 pointer-coarse:h-10",
                isCurrent ? "bg-press font-semibold text-ink" : "text-ink-2 hover:bg-hover hover:text-ink",
              )}
            >
              <PageIcon />
              <span className="min-w-0 flex-1 truncate">{translate(label)}</span>
              {unsaved.includes(page) && <UnsavedDot />}
            </Link>
          );
        })}
      </section>
    ));
}
