// The line under a page's head: search, ready-made filters, and at the end what arranges the view.
import { type ReactNode, type Ref, useId, useRef, useState } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { BottomSheet } from "./BottomSheet.js";
import { buttonClasses, IconButton } from "./Button.js";
import { classNames } from "./classNames.js";
import { Input } from "./Input.js";
import { CloseIcon, FilterIcon, SearchIcon } from "./icons.js";
import { useResponsiveLayout } from "./useResponsiveLayout.js";

export type SearchFieldProps = {
  /**
   * Held by the owner: the field shows this text and reports each change, keeping nothing itself.
   */
  value: string;
  onChange: (text: string) => void;
  /** Says what can be searched: "Search number or customer". */
  placeholder?: string;
  id?: string;
  className?: string;
  inputRef?: Ref<HTMLInputElement>;
  /** The arrow down leads on into what was found. */
  onDown?: () => void;
};

/**
 * The placeholder doubles as the accessible name, so a text that says what can be searched is also
 * what is read out. The button for clearing and the Escape key both report the empty text through
 * `onChange`, just as deleting by hand does.
 */
export function SearchField({ value, onChange, placeholder, id, className, inputRef, onDown }: SearchFieldProps) {
  const translate = useTranslate();
  const label = placeholder ?? translate("Search");
  return (
    <search className={classNames("relative flex w-68 min-w-0", className)}>
      <SearchIcon className="pointer-events-none absolute start-2 top-1/2 z-1 -translate-y-1/2 text-ink-2" />
      <Input
        ref={inputRef}
        id={id}
        type="search"
        density="compact"
        aria-label={label}
        placeholder={label}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => {
          // The default is not prevented here; an owner that moves the focus does so in `onDown`.
          // The key then falls out at the next check, as it is not Escape.
          if (event.key === "ArrowDown") onDown?.();
          // With nothing typed, Escape is left alone and reaches whatever surrounds the field.
          // With text in it, the first press clears and the second one passes on.
          if (event.key !== "Escape" || !value) return;
          event.preventDefault();
          // Keeps handlers further out, such as one that closes a window, from acting on the same
          // press that cleared the text.
          event.stopPropagation();
          onChange("");
        }}
        className="truncate ps-8 pe-7"
      />
      {value && (
        <IconButton
          icon={CloseIcon}
          size="small"
          label={translate("Clear the search")}
          className="absolute end-0.5 top-1/2 -translate-y-1/2"
          onClick={() => onChange("")}
        />
      )}
    </search>
  );
}

type PageToolbarProps = {
  search?: SearchFieldProps;
  /** Controls that go into a sheet where room is short. */
  filters?: ReactNode;
  /** Controls that always stay: ready-made filters. */
  children?: ReactNode;
  /** At the end: the period, the view. */
  trailing?: ReactNode;
  label?: string;
  className?: string;
};

/**
 * The parts adapt separately. The search takes the full width in the compact mode, the filters
 * move into a sheet in every mode but "wide", while `children` and `trailing` stay in the line
 * throughout.
 */
export function PageToolbar({ search, filters, children, trailing, label, className }: PageToolbarProps) {
  const translate = useTranslate();
  const toolbar = useRef<HTMLFieldSetElement>(null);
  // Unique for each toolbar, so two on one page do not share an id. An id given inside `search`
  // replaces it, because the spread comes after.
  const searchId = `page-workspace-search-${useId()}`;
  const { mode } = useResponsiveLayout(toolbar);
  const name = label ?? translate("Page controls");
  // Must stay below the hooks: returning before them would change their number between renders,
  // which React does not allow. An empty toolbar draws nothing, so no blank line is left under the
  // head.
  if (!search && !filters && !children && !trailing) return null;
  return (
    <fieldset
      ref={toolbar}
      aria-label={name}
      data-page-region="toolbar"
      data-workspace-dirty-ignore="true"
      data-layout-mode={mode}
      className={classNames(
        "flex min-h-10.5 min-w-0 shrink-0 items-center gap-3 px-5 py-1 max-narrow:flex-wrap max-narrow:px-4",
        className,
      )}
    >
      <div className="flex min-w-0 flex-1 items-center gap-3 max-narrow:basis-auto max-narrow:flex-wrap">
        {search && <SearchField id={searchId} {...search} className={mode === "compact" ? "w-full" : undefined} />}
        {filters && (mode === "wide" ? filters : <PageFiltersSheet label={name} filters={filters} />)}
        {children}
      </div>
      {trailing && <div className="flex shrink-0 items-center gap-1">{trailing}</div>}
    </fieldset>
  );
}

/**
 * The filters are handed through as they are and keep their state with their owner, so there is no
 * button to apply them: each acts as soon as it is changed. The label names the sheet, not the
 * button.
 */
export function PageFiltersSheet({ filters, label }: { filters: ReactNode; label: string }) {
  const translate = useTranslate();
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <button
        type="button"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(true)}
        className={buttonClasses({ variant: "plain", className: "-ms-3" })}
      >
        <FilterIcon />
        {translate("Filters")}
      </button>
      <BottomSheet open={isOpen} title={label} onClose={() => setIsOpen(false)}>
        <div data-workspace-dirty-ignore="true" className="flex flex-col items-start gap-3">
          {filters}
        </div>
      </BottomSheet>
    </>
  );
}
