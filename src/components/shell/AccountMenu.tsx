// Who is signed in, how the program looks and speaks for them, and the way out.
import { type ReactNode, useState } from "react";
import { useNavigate } from "react-router";
import { Button, buttonClasses } from "../../design-system/Button.js";
import { ChoiceSelect } from "../../design-system/ChoiceSelect.js";
import { Segments } from "../../design-system/Choices.js";
import { KeyboardIcon, OpenListIcon, SettingsIcon, SignOutIcon } from "../../design-system/icons.js";
import { ShellDropdownMenu } from "../../design-system/ShellDropdownMenu.js";
import { languageNames } from "../../i18n/languages.js";
import { loadTranslations } from "../../i18n/translate.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { saveWorkspaceTemplate, useWorkspaceTemplate } from "../../lib/appearance/workspaceTemplate.js";
import { type StoredProfile, useCurrentUser, userHasPrivilege } from "../../lib/session.js";
import { signOut } from "../../lib/signOut.js";
import { Avatar } from "../Avatar.js";

/**
 * Draws the account button of the title bar and the menu behind it. The signed-in user gives the
 * name, picture and role, while the two choices in the middle read the workspace template and save
 * to it directly, without passing through the menu. AccountMenu holds the open state, and the rows
 * that lead elsewhere close the menu before they act. Changing the appearance leaves it open;
 * changing the language closes it.
 */
type AccountMenuProps = {
  onShortcuts: () => void;
  /** Without the name, where room is short. */
  compact?: boolean;
  /** What else belongs here on a phone. */
  children?: ReactNode;
};

export function AccountMenu({ onShortcuts, compact = false, children }: AccountMenuProps) {
  const translate = useTranslate();
  const navigate = useNavigate();
  const user = useCurrentUser();
  // Held here and not in the dropdown, because the rows and LanguageChoice have to close the menu
  // themselves.
  const [isOpen, setIsOpen] = useState(false);
  const { name, role } = useAccountNames(user);
  // Wraps an action into a click handler that closes the menu first. The result is handed on, so a
  // promise from the action still reaches whoever called the handler.
  const leave = (action: () => unknown) => () => {
    setIsOpen(false);
    return action();
  };
  return (
    <ShellDropdownMenu
      label={`${name} ${role}`}
      align="end"
      isOpen={isOpen}
      onToggle={() => setIsOpen(!isOpen)}
      onClose={() => setIsOpen(false)}
      triggerClassName="flex h-full items-center gap-2 px-2 text-start max-narrow:px-3 -outline-offset-4 hover:bg-press aria-expanded:bg-press"
      panelClassName="w-72"
      panel={
        <>
          <div className="flex items-center gap-3 border-b border-line-2 p-4">
            <Avatar name={name} picture={user?.avatarDataUrl} className="size-9 text-body" />
            <div className="min-w-0">
              <p className="truncate font-semibold">{name}</p>
              <p className="truncate text-ink-3">{user?.email}</p>
            </div>
          </div>
          <div className="flex flex-col gap-3 border-b border-line-2 p-4">
            <AppearanceChoice />
            <LanguageChoice onChosen={() => setIsOpen(false)} />
            {children}
          </div>
          <div className="flex flex-col p-1">
            <Button
              variant="plain"
              icon={SettingsIcon}
              className="justify-start font-normal! text-ink"
              onClick={leave(() => navigate("/settings/my-account/security"))}
            >
              {translate("Account and security")}
            </Button>
            <Button
              variant="plain"
              icon={KeyboardIcon}
              className="justify-start font-normal! text-ink"
              onClick={leave(onShortcuts)}
            >
              {translate("Keyboard shortcuts")}
            </Button>
            <button
              type="button"
              onClick={leave(() => signOut({ navigate }))}
              className={buttonClasses({ variant: "plain", className: "justify-start font-normal! text-ink" })}
            >
              <SignOutIcon className="turns" />
              {translate("Sign out")}
            </button>
          </div>
        </>
      }
    >
      <Avatar name={name} picture={user?.avatarDataUrl} />
      {!compact && (
        <span className="max-w-36 leading-none max-medium:hidden">
          <span className="block truncate text-label leading-3.5 font-semibold">{name}</span>{" "}
          <span className="block truncate text-code leading-3.5 text-ink-3">{role}</span>
        </span>
      )}
      {!compact && <OpenListIcon className="size-3.5 text-ink-3 max-medium:hidden" />}
    </ShellDropdownMenu>
  );
}

/**
 * Finds what to call the user, also while there is none. An empty name counts as missing, so the
 * email address takes its place, and after that a general wording.
 */
function useAccountNames(user: StoredProfile | null): { name: string; role: string } {
  const translate = useTranslate();
  const name = user?.name || user?.email || translate("Your account");
  const roles: Record<string, string> = { owner: translate("Owner"), accountant: translate("Accountant") };
  // A role in the table wins over privileges. Any other role, or none, is named by what the user
  // may do: with "settings.manage" it reads "Administrator", otherwise "Team member".
  const role =
    roles[user?.role ?? ""] ??
    (userHasPrivilege(user, "settings.manage") ? translate("Administrator") : translate("Team member"));
  return { name, role };
}

/**
 * Wider than the theme's own mode: "system" is kept in _colorScheme, while "light" and "dark" are
 * kept in theme.mode.
 */
type ColorScheme = "light" | "dark" | "system";

/**
 * Joins two template fields into one choice of three, and splits the answer into them again when
 * saving.
 */
function AppearanceChoice() {
  const translate = useTranslate();
  const { template } = useWorkspaceTemplate();
  // The system setting is asked first, since theme.mode may still hold a light or dark value that
  // is not the user's present choice.
  const chosen = template._colorScheme === "system" ? "system" : template.theme.mode;
  // Choosing "dark" saves both the mode and "manual". Without "manual" a stored "system" would go
  // on winning above, and the choice would not show.
  const choose = (scheme: ColorScheme) =>
    void saveWorkspaceTemplate(
      scheme === "system" ? { _colorScheme: "system" } : { _colorScheme: "manual", theme: { mode: scheme } },
      true,
    );
  return (
    <Segments<ColorScheme>
      framed
      legend={translate("Light or dark")}
      value={chosen}
      onChange={choose}
      className="w-full *:flex-1 *:justify-center"
      options={[
        { value: "light", label: translate("Light") },
        { value: "dark", label: translate("Dark") },
        { value: "system", label: translate("System") },
      ]}
    />
  );
}

/**
 * Switches the language in three steps whose order matters: load the texts, close the menu, save
 * the choice.
 */
function LanguageChoice({ onChosen }: { onChosen: () => void }) {
  const translate = useTranslate();
  const { template } = useWorkspaceTemplate();
  return (
    <ChoiceSelect
      aria-label={translate("Language")}
      value={template.language}
      options={languageNames}
      onChange={async (language) => {
        // The texts are fetched before the template changes, so they are there when the page is
        // drawn in the new language. If loading fails, the menu stays open and nothing is saved.
        await loadTranslations(language, "workspace");
        // The menu's button may be on the other side now.
        onChosen();
        // The select shows the template's language, so its value changes through this save and not
        // through a state of its own.
        await saveWorkspaceTemplate({ language }, true);
      }}
    />
  );
}
