// Starts the client: language and look first, so that nothing on screen changes its words or colours afterwards.
import "./design-system/theme.css";
import { QueryClientProvider } from "@tanstack/react-query";
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { RouterProvider } from "react-router";
import { loadFontsFor } from "./design-system/fonts.js";
import { loadTranslations } from "./i18n/translate.js";
import { applyUiLanguage, currentUiLanguage } from "./i18n/uiLanguage.js";
import { queryClient } from "./lib/queryClient.js";
import { createClientRouter } from "./router.js";

async function start(root: HTMLElement) {
  applyUiLanguage(localStorage.getItem("kelo.language") ?? navigator.language);
  await Promise.all([loadTranslations(currentUiLanguage(), "start"), loadFontsFor(currentUiLanguage())]);
  createRoot(root).render(
    <StrictMode>
      <QueryClientProvider client={queryClient}>
        <RouterProvider router={createClientRouter()} />
      </QueryClientProvider>
    </StrictMode>,
  );
}

const root = document.getElementById("root");
if (root) void start(root);
