// Every text on screen has its translation, and each translation says all that the English says.
import { expect, test } from "vitest";
import { compareLanguage, translatedLanguages } from "./missingTranslations.mjs";

test.each(translatedLanguages)("%s lacks nothing and keeps nothing old", (language) => {
  expect(compareLanguage(language)).toEqual({ missing: {}, unused: {}, broken: [] });
});
