// A page of the settings. It knows its own name and place; what was typed in its forms is saved from its foot.
import { type ReactNode, useEffect, useRef } from "react";
import { Link, useLocation } from "react-router";
import { Button } from "../../design-system/Button.js";
import { FormError } from "../../design-system/Field.js";
import { type FormField, FormFields } from "../../design-system/FormFields.js";
import type { HeaderAction } from "../../design-system/headerActions.js";
import { SuccessIcon } from "../../design-system/icons.js";
import { PageHeader } from "../../design-system/PageHeader.js";
import { PageShell } from "../../design-system/PageShell.js";
import { FailedState, SkeletonRows } from "../../design-system/StateMessage.js";
import { StatusBadge } from "../../design-system/StatusBadge.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { runScrollMethod } from "../../lib/runScrollMethod.js";
import { useSettingsDestinations } from "./settingsCatalogue.js";
import { settingsCategories, settingsScopes } from "./settingsPlace.js";
import type { SettingsForm } from "./useSettingsForm.js";

/**
 * Provides the frame that settings pages share: a header taken from the settings catalogue, the
 * state of loading, and a bar for saving. A page passes its forms in. SettingsPage waits for their
 * values before it shows the children, SettingsFields binds a form to its inputs, and SaveBar
 * saves or discards the changed forms together. The scrolling content element is shared by two
 * helpers, one that focuses the first wrong field after a save and one that brings a linked field
 * into view.
 */
type SettingsPageProps = {
  /**
   * May be left out by pages that save in another way. With no forms there is nothing to wait for,
   * and the save bar stays away.
   */
  forms?: readonly SettingsForm[];
  actions?: readonly HeaderAction[];
  /** The page is one list that fills it. */
  isList?: boolean;
  /**
   * For a page that is not a list, these are rendered only once every form has its values, and not
   * while a form reports a load error.
   */
  children: ReactNode;
};

/**
 * Finds its own entry in the catalogue by the address, so a page passes no title or description. A
 * list page gets its children directly, without the scrolling container and without the loading
 * and failure states.
 */
export function SettingsPage({ forms = [], actions, isList = false, children }: SettingsPageProps) {
  const translate = useTranslate();
  const { pathname } = useLocation();
  // An exact match on the path. A destination that is not available to the person is missing here
  // too, and the page then renders nothing.
  const place = useSettingsDestinations().find(({ path }) => path === pathname);
  // Stays null on a list page, where the element is not rendered. The focus after a failed save
  // and the jump to an anchor then do nothing.
  const content = useRef<HTMLDivElement>(null);
  // Only the first failure is shown, and retrying applies to that form. It is checked before
  // isLoaded, as a form that failed to load may have no values and would otherwise show the
  // skeleton without end.
  const failed = forms.find(({ loadError }) => loadError);
  // True for an empty list of forms. An empty object of values counts as loaded, because only
  // undefined means still waiting.
  const isLoaded = forms.every(({ values }) => values !== undefined);
  // Must stay above the early return below, since React needs the same hooks in the same order on
  // each render.
  useShownAnchor(content, isLoaded);
  if (!place) return null;
  const category = settingsCategories[place.category];
  return (
    <PageShell variant={isList ? "list" : "settings"} className="h-full">
      <PageHeader
        title={translate(place.label)}
        subtitle={translate(place.description)}
        eyebrow={
          <Link to={category.path} className="hover:text-ink">
            {translate(category.title)}
          </Link>
        }
        metadata={<StatusBadge>{translate(settingsScopes[place.scope])}</StatusBadge>}
        actions={actions}
      />
      {isList ? (
        children
      ) : (
        <div ref={content} className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
          <div className="@container max-w-240 px-5 py-4 max-narrow:px-4">
            {failed ? (
              <FailedState error={failed.loadError} onRetry={failed.retry} className="px-0" />
            ) : isLoaded ? (
              children
            ) : (
              <SkeletonRows />
            )}
          </div>
        </div>
      )}
      <SaveBar forms={forms} content={content} />
    </PageShell>
  );
}

type SettingsSectionProps = {
  title: string;
  description?: ReactNode;
  /** Links lead to it by this name. */
  anchor?: string;
  children: ReactNode;
};

/** A part of a settings page: its heading at the start, and beside it what can be set. */
export function SettingsSection({ title, description, anchor, children }: SettingsSectionProps) {
  return (
    <section
      id={anchor}
      className="grid scroll-my-4 grid-cols-[minmax(0,3fr)_minmax(0,8fr)] gap-x-7 gap-y-3 border-line py-5 not-first:border-t first:pt-1 @max-narrow:grid-cols-1"
    >
      <div>
        <h2 className="font-semibold">{title}</h2>
        {description && <p className="mt-0.5 text-label text-ink-3">{description}</p>}
      </div>
      <div className="min-w-0">{children}</div>
    </section>
  );
}

/** The fields of a form; some of them where the page shows them in several parts. */
export function SettingsFields<Values extends object>({
  form,
  fields,
}: {
  /**
   * One form can feed several SettingsFields, each with its own fields, and they share its values,
   * errors and saving state.
   */
  form: SettingsForm<Values>;
  fields: readonly FormField[];
}) {
  // The form's name is passed as the anchor for its fields, and values not loaded yet are replaced
  // by an empty object.
  return (
    <FormFields
      anchor={form.name}
      fields={fields}
      values={form.values ?? {}}
      errors={form.errors}
      disabled={form.saving}
      onChange={form.setValue}
    />
  );
}

/** It comes with the first change, and says what became of the last. */
function SaveBar({ forms, content }: { forms: readonly SettingsForm[]; content: React.RefObject<HTMLElement | null> }) {
  // Several forms on one page share this bar. Its status shows one thing at a time, in this order:
  // a problem, the number of wrong fields, unsaved changes, and last the message of success.
  const translate = useTranslate();
  const dirty = forms.filter((form) => form.dirty);
  const problem = forms.find((form) => form.problem)?.problem;
  const message = forms.find((form) => form.message)?.message;
  // Counts across all forms, changed or not. Two wrong fields in one form and one in another give
  // 3.
  const wrongFields = forms.flatMap(({ errors }) => Object.keys(errors)).length;
  // Saves the changed forms side by side and waits for all of them. One that returns false does
  // not hold the others back, so part of the page may be saved while the rest stays changed.
  const save = async () => {
    const results = await Promise.all(dirty.map((form) => form.save()));
    // The first field that is wrong, as soon as it is marked.
    if (results.includes(false)) {
      // The timeout lets React render the errors first. Asked at once, the page might not yet
      // carry aria-invalid on the field. The search stays inside the content, so fields elsewhere
      // in the workspace are not touched.
      setTimeout(() => content.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus());
    }
  };
  // A message keeps the bar in place after the last change is saved, then without its buttons.
  if (dirty.length === 0 && !message) return null;
  return (
    <footer className="flex min-h-13.5 shrink-0 animate-fade-in flex-wrap items-center gap-2 border-t border-line-2 px-5 py-2.5 max-narrow:px-4">
      <div role="status" className="min-w-0 flex-1 text-ink-2">
        {problem ? (
          <FormError message={problem} />
        ) : wrongFields > 0 ? (
          <FormError message={translate("{count} fields need your attention", { count: wrongFields })} />
        ) : dirty.length > 0 ? (
          translate("Changes not saved yet")
        ) : (
          <span className="flex items-center gap-2">
            <SuccessIcon className="text-positive" />
            {message}
          </span>
        )}
      </div>
      {dirty.length > 0 && (
        <>
          <Button
            disabled={dirty.some(({ saving }) => saving)}
            onClick={() => {
              for (const form of dirty) form.discard();
            }}
          >
            {translate("Discard changes")}
          </Button>
          <Button
            variant="primary"
            keys="Ctrl+S"
            data-modal-submit="true"
            busy={dirty.some(({ saving }) => saving)}
            busyLabel={translate("Saving")}
            onClick={save}
          >
            {translate("Save changes")}
          </Button>
        </>
      )}
    </footer>
  );
}

/** A link from the search leads to one field among many: it comes into view and takes the focus. */
function useShownAnchor(content: React.RefObject<HTMLElement | null>, isLoaded: boolean): void {
  // The key changes with each navigation, even to an address that is already open, so following
  // the same link again scrolls and focuses again.
  const { hash, key } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same link may be followed again
  useEffect(() => {
    // Before the forms are loaded their fields are not on the page, so the effect waits and runs
    // again when isLoaded changes. The leading # is cut off and the rest decoded: "#text%20size"
    // looks for the id "text size".
    const target = isLoaded && hash ? document.getElementById(decodeURIComponent(hash.slice(1))) : null;
    // An id found outside this page's content is ignored.
    if (!target || !content.current?.contains(target)) return;
    runScrollMethod(target, "scrollIntoView", { block: "start" });
    // Takes the first match in document order, not in the order of the selectors. The focus must
    // not scroll, or it could undo the position just set with the start of the target at the top.
    target
      .querySelector<HTMLElement>("input:not([type=file]), textarea, [aria-haspopup], button")
      ?.focus({ preventScroll: true });
  }, [hash, key, isLoaded, content]);
}
