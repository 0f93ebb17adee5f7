// Starts the client: language and look first, so that nothing on screen changes its words or colours afterwards.
import "./design-system/theme.css";
import { lazy, StrictMode, Suspense } from "react";
import { createRoot } from "react-dom/client";
import { RouterProvider } from "react-router";
import { ConnectivityBadge } from "./components/status/ConnectivityBadge.js";
import { ErrorBoundary } from "./components/status/ErrorBoundary.js";
import { WebsiteUpdateNotice } from "./components/status/WebsiteUpdateNotice.js";
import { loadFontsFor } from "./design-system/fonts.js";
import { ToastViewport } from "./design-system/ToastViewport.js";
import { publicLanguage } from "./i18n/languageChoice.js";
import { loadTranslations } from "./i18n/translate.js";
import { applyUiLanguage } from "./i18n/uiLanguage.js";
import { applyTheme, readStoredTheme } from "./lib/appearance/theme.js";
import { readWorkspaceTemplate, showCachedAppearance } from "./lib/appearance/workspaceTemplate.js";
import { isDesktopRuntime } from "./lib/desktopBridge.js";
import { trackLayoutMode } from "./lib/layoutMode.js";
import { followSignOutElsewhere, isSignedIn } from "./lib/session.js";
import { takeSetupLink } from "./lib/setupToken.js";
import { initWebVitals } from "./lib/webVitals.js";
import { trackWindowFocusState } from "./lib/windowFocusState.js";
import { createClientRouter } from "./router.js";

/**
 * Prepares the page in a fixed order and renders once at the end. Theme, cached appearance and the
 * trackers are set up first, without waiting; then the language is chosen, and its texts and fonts
 * are awaited before React draws anything. The desktop notices are a chunk of their own, which is
 * asked for only when the desktop runtime renders them.
 */
const DesktopNotices = lazy(async () => ({
  default: (await import("./components/status/DesktopNotices.js")).DesktopNotices,
}));

async function start(root: HTMLElement) {
  takeSetupLink();
  const theme = readStoredTheme();
  applyTheme(theme.paletteId, theme.mode);
  showCachedAppearance();
  trackLayoutMode();
  trackWindowFocusState();
  followSignOutElsewhere();
  initWebVitals();

  // Somebody signed in gets the language of the stored workspace template, anybody else the public
  // one.
  const language = isSignedIn() ? readWorkspaceTemplate().template.language : publicLanguage();
  applyUiLanguage(language);
  // Both load side by side, so the wait is as long as the slower one. Rendering comes after this
  // line, so it happens only when both have succeeded.
  await Promise.all([loadTranslations(language, "start"), loadFontsFor(language)]);
  createRoot(root).render(
    <StrictMode>
      <ErrorBoundary>
        {isDesktopRuntime() && (
          <Suspense>
            <DesktopNotices />
          </Suspense>
        )}
        <RouterProvider router={createClientRouter()} />
        <ConnectivityBadge />
        <ToastViewport />
        <WebsiteUpdateNotice />
      </ErrorBoundary>
    </StrictMode>,
  );
}

const root = document.getElementById("root");
// Without the root element nothing is started, not even the theme or the measurements.
if (root) void start(root);
