// One page in the sidebar, with a star to keep it at the top.
import { Link } from "react-router";
import { classNames } from "../../design-system/classNames.js";
import { FavouriteIcon } from "../../design-system/icons.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import type { NavigationEntry } from "./navigation.js";
import { noteVisit, toggleFavourite } from "./sidebarState.js";

/**
 * Draws one page as a link, with a star button beside it when the sidebar is wide. What is current
 * or favourite comes in as props; a click only reports back to the sidebar state, through
 * noteVisit for the link and toggleFavourite for the star. The star is a sibling laid over the end
 * of the link, because a button must not sit inside an anchor.
 */
type SidebarLinkProps = {
  entry: NavigationEntry;
  isCurrent: boolean;
  isExpanded: boolean;
  isFavourite: boolean;
  /** Belongs to an opened area. */
  isInside?: boolean;
};

/**
 * An inside link has an indent instead of an icon, so isInside needs isExpanded: in the narrow
 * form neither icon nor text would be left. The page at "/" gets no star. The star is hidden by
 * opacity, which keeps it within reach of the Tab key.
 */
export function SidebarLink({ entry, isCurrent, isExpanded, isFavourite, isInside = false }: SidebarLinkProps) {
  const translate = useTranslate();
  const { path, navigation } = entry;
  const PageIcon = navigation.icon;
  // Translated once for the text, the tooltip and the names of the star button.
  const label = translate(entry.label);
  return (
    <div className="group relative flex shrink-0">
      <Link
        to={path}
        title={isExpanded ? undefined : label}
        aria-label={isExpanded ? undefined : label}
        aria-current={isCurrent ? "page" : undefined}
        onClick={() => noteVisit(path)}
        className={classNames(
          "flex h-7 min-w-0 flex-1 items-center gap-2.5 rounded-control no-underline transition-colors duration-120 pointer-coarse:h-10",
          isExpanded ? "px-2" : "px-2.5",
          isInside && "ps-8.5",
          isCurrent
            ? "bg-page font-semibold text-ink outline -outline-offset-1 outline-line-2"
            : "text-ink-2 hover:bg-press hover:text-ink",
        )}
      >
        {!isInside && <PageIcon />}
        {isExpanded && <span className="truncate">{label}</span>}
      </Link>
      {isExpanded && path !== "/" && (
        <button
          type="button"
          aria-pressed={isFavourite}
          aria-label={
            isFavourite
              ? translate("Remove {page} from favourites", { page: label })
              : translate("Add {page} to favourites", { page: label })
          }
          onClick={() => toggleFavourite(path)}
          className="absolute inset-y-0 end-0 flex w-7 items-center justify-center rounded-control text-ink-3 opacity-0 group-hover:opacity-100 hover:text-ink focus-visible:opacity-100 pointer-coarse:hidden"
        >
          <FavouriteIcon className={classNames("size-3.5", isFavourite && "fill-current")} />
        </button>
      )}
    </div>
  );
}
