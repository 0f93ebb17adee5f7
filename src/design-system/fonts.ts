// The letters of all eight languages. Every font is served by the program itself, since it must work offline.
import "@fontsource-variable/inter/opsz.css";
import "@fontsource-variable/vazirmatn/index.css";
import "./languageNames.css";

/** Hindi and Chinese fonts are large, so only those who read them wait for them. */
export async function loadFontsFor(language: string): Promise<void> {
  if (language === "hi") await import("@fontsource-variable/noto-sans-devanagari/index.css");
  if (language === "zh-CN") await import("@fontsource-variable/noto-sans-sc/index.css");
}
