// The head of a page, in one line: where it stands, its title, two or three facts, and at the end the next step.
import { type ReactNode, useContext, useEffect, useRef, useState } from "react";
import { Link, useNavigate } from "react-router";
import { useFrameShortcuts } from "../components/shell/useFrameShortcuts.js";
import { useTranslate } from "../i18n/useTranslate.js";
import { BottomSheet } from "./BottomSheet.js";
import { IconButton } from "./Button.js";
import { ActionButton, actionKey, actionShortLabel, actionsSignature, type HeaderAction } from "./headerActions.js";
import { AddIcon, HomeIcon, InfoIcon, MoreIcon } from "./icons.js";
import { PageToolbar, type SearchFieldProps } from "./PageToolbar.js";
import { PagePartsContext } from "./pageLayout.js";
import { type MenuItem, ShellDropdownMenu } from "./ShellDropdownMenu.js";
import { useResponsiveLayout } from "./useResponsiveLayout.js";

type PageHeaderProps = {
  title: string;
  /** What the page is for, behind the info button. */
  subtitle?: ReactNode;
  /** The area the page belongs to. */
  eyebrow?: ReactNode;
  /** Two or three facts after the title: a count, what is open. */
  metadata?: ReactNode;
  /**
   * Null and false are let in so that a page can write a condition straight into the list. They
   * are dropped together with the hidden ones before anything is chosen or drawn.
   */
  actions?: readonly (HeaderAction | null | false)[];
  search?: SearchFieldProps;
  id?: string;
};

/**
 * Splits the actions into one next step and the others. Where room is short the others go into a
 * menu and the next step stays a button with its short label. The next step is also published to
 * the surrounding shell and may get the keys for a new record.
 */
export function PageHeader({ title, subtitle, eyebrow, metadata, actions = [], search, id }: PageHeaderProps) {
  const translate = useTranslate();
  const head = useRef<HTMLElement>(null);
  const { compact } = useResponsiveLayout(head);
  // May be missing, hence the question marks below: the head still draws without a shell around
  // it, just with no place for tools and nothing published.
  const parts = useContext(PagePartsContext);
  const shown = actions.filter((action): action is HeaderAction => Boolean(action && !action.hidden));
  // An action without a variant counts as primary, and the first one wins. With the variants
  // "outline", none and "primary" the second is the next step, and the third stays among the
  // others.
  const nextStep = shown.find(({ variant = "primary" }) => variant === "primary") ?? null;
  // Compared by identity, which works because `nextStep` was taken from this same array.
  const others = shown.filter((action) => action !== nextStep);
  usePublishedHead(title, nextStep);
  useCreateKeys(nextStep);
  return (
    <>
      <header
        ref={head}
        className="flex min-h-13 shrink-0 items-center gap-x-5 border-b border-line px-5 py-2 @container max-narrow:px-4"
      >
        <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-5">
          <div className="flex min-w-0 max-w-full items-center gap-2 whitespace-nowrap text-ink-3">
            {!compact && eyebrow && (
              <nav aria-label={translate("You are here")} className="flex min-w-0 items-center gap-2">
                <Link to="/" aria-label={translate("Home")} className="rounded-control hover:text-ink">
                  <HomeIcon />
                </Link>
                <span aria-hidden="true">/</span>
                <span className="truncate">{eyebrow}</span>
                <span aria-hidden="true">/</span>
              </nav>
            )}
            <h1 id={id} className="truncate text-title text-ink">
              <bdi>{title}</bdi>
            </h1>
            {subtitle && <PageDescriptionButton title={title}>{subtitle}</PageDescriptionButton>}
          </div>
          {metadata && (
            <div className="flex min-w-0 gap-x-5 overflow-hidden whitespace-nowrap text-ink-2">{metadata}</div>
          )}
        </div>
        <div className="flex shrink-0 items-center gap-2">
          <span ref={parts?.setToolsSlot} className="flex items-center gap-1 empty:hidden" />
          {compact && others.length > 0 ? (
            <ShellDropdownMenu label={translate("More actions")} align="end" items={others.flatMap(menuItemsOf)}>
              <MoreIcon />
            </ShellDropdownMenu>
          ) : (
            others.map((action, index) => <ActionButton key={actionKey(action, index)} action={action} />)
          )}
          {nextStep && (
            <ActionButton action={nextStep} variant={parts?.isEmpty ? "outline" : "primary"}>
              {compact ? actionShortLabel(nextStep) : undefined}
            </ActionButton>
          )}
        </div>
      </header>
      {search && <PageToolbar search={search} />}
    </>
  );
}

type PageDescriptionButtonProps = { title?: string; children: ReactNode };

/**
 * Keeps its own open state, so it can stand beside any title. The same label names the button and
 * heads the sheet, and without a title it speaks of "this page".
 */
export function PageDescriptionButton({ title, children }: PageDescriptionButtonProps) {
  const translate = useTranslate();
  const [isOpen, setIsOpen] = useState(false);
  const label = title ? translate("About {page}", { page: title }) : translate("About this page");
  return (
    <>
      <IconButton
        icon={InfoIcon}
        size="small"
        label={label}
        aria-haspopup="dialog"
        className="text-ink-3"
        onClick={() => setIsOpen(true)}
      />
      <BottomSheet open={isOpen} title={label} onClose={() => setIsOpen(false)}>
        <p className="max-w-160">{children}</p>
      </BottomSheet>
    </>
  );
}

/**
 * Gives a list because an action with `items` of its own turns into several entries: its label as
 * a heading, then the items, all on one level. An action "Export" with two items gives three
 * entries. Of the variants just "danger" lives on, as a tone.
 */
function menuItemsOf(action: HeaderAction): MenuItem[] {
  const { label, icon, to, onClick, disabled, variant, items } = action;
  if (items) return [{ type: "label", label }, ...items];
  return [{ key: action.key, label, icon, to, onClick, disabled, tone: variant === "danger" ? "danger" : undefined }];
}

/** Where the next step is a new record, it has the same keys on every page. */
function useCreateKeys(nextStep: HeaderAction | null): void {
  const navigate = useNavigate();
  // An address wins over a function: with both given, the keys navigate and `onClick` is not
  // called.
  const create = () => (nextStep?.to ? navigate(nextStep.to) : nextStep?.onClick?.());
  // The icon is what marks an action as making a new record. A page that gives its next step
  // another icon gets no keys for it, and a disabled step gets none either.
  const mayCreate = nextStep?.icon === AddIcon && !nextStep.disabled;
  // The hook is called in every render, as hooks must be, and an empty map stands for no keys.
  useFrameShortcuts(mayCreate ? { F4: create, "Ctrl+N": create } : {});
}

/** An empty table below shows the same button. Its function is looked up when it is pressed, and so never an old one. */
function usePublishedHead(title: string, nextStep: HeaderAction | null): void {
  // Undefined outside a shell, in which case the effect below publishes nothing.
  const setHead = useContext(PagePartsContext)?.setHead;
  const latest = useRef(nextStep);
  // Written in every render, also in those where the signature stays the same and the effect does
  // not run. Without it the published button would call the function of an earlier render.
  latest.current = nextStep;
  // Compared by value, since a page usually makes its action objects anew in each render.
  // Depending on the object itself would publish the head again each time and make the readers of
  // the context render for nothing.
  const signature = nextStep && actionsSignature([nextStep]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the signature stands for the action, which is new each time
  useEffect(() => {
    if (!setHead) return;
    // Label, icon and the rest are copied as they are now, and only the function goes through the
    // ref. Without a next step this is null and the title is published alone.
    const action = latest.current && { ...latest.current, onClick: () => latest.current?.onClick?.() };
    setHead({ title, nextStep: action });
    // Takes the head back when the page's header goes away. It also runs before each new
    // publishing, but React joins the two updates, so readers do not see the gap.
    return () => setHead(null);
  }, [title, signature, setHead]);
}
