// Every language by its own name, in its own script and at its own side: whoever reads only one of them finds it.
import { ChoiceSelect } from "../../design-system/ChoiceSelect.js";
import { classNames } from "../../design-system/classNames.js";
import { loadFontsFor } from "../../design-system/fonts.js";
import { CheckIcon } from "../../design-system/icons.js";
import { choosePublicLanguage } from "../../i18n/languageChoice.js";
import { type LanguageId, languageNames } from "../../i18n/languages.js";
import { loadTranslations } from "../../i18n/translate.js";
import { useUiLanguage } from "../../i18n/uiLanguage.js";
import { useTranslate } from "../../i18n/useTranslate.js";

export function LanguageList() {
  const translate = useTranslate();
  const { language } = useUiLanguage();
  return (
    <nav
      aria-label={translate("Language")}
      className="border-t font-names border-b-4 border-line-2 border-b-ink [border-bottom-style:double]"
    >
      {languageNames.map(({ value: id, dir, label }) => {
        const isCurrent = id === language;
        return (
          <button
            key={id}
            type="button"
            lang={id}
            dir={dir}
            aria-current={isCurrent || undefined}
            onClick={() => chooseLanguage(id)}
            className={classNames(
              "flex h-17 w-full items-center justify-between border-b border-line-2 px-10 text-figure transition-colors duration-120",
              "-outline-offset-2 last:border-b-0 hover:text-ink",
              isCurrent ? "text-ink" : "font-normal text-ink-3",
            )}
          >
            {label}
            {isCurrent && <CheckIcon className="size-5 text-accent-text" />}
          </button>
        );
      })}
    </nav>
  );
}

/** The same choice where there is no room for the list. */
export function LanguageSelect() {
  const translate = useTranslate();
  const { language } = useUiLanguage();
  return (
    <ChoiceSelect
      aria-label={translate("Language")}
      value={language}
      options={languageNames}
      onChange={chooseLanguage}
    />
  );
}

/** The words arrive before the page turns to them, so that it never shows half of each. */
async function chooseLanguage(language: LanguageId): Promise<void> {
  await Promise.all([loadTranslations(language, "start"), loadFontsFor(language)]);
  choosePublicLanguage(language);
}
