// Which address shows which page: the pages anyone may open, and behind them the signed-in workspace.
import { createBrowserRouter, createHashRouter, type RouteObject } from "react-router";
import { DocumentLanguageLayout } from "./i18n/DocumentLanguageLayout.js";
import { publicRoutes } from "./pages/publicRoutes.js";

export function createClientRouter() {
  const routes: RouteObject[] = [
    { element: <DocumentLanguageLayout />, hydrateFallbackElement: <></>, children: publicRoutes },
    {
      path: "*",
      hydrateFallbackElement: <></>,
      lazy: { Component: async () => (await import("./components/shell/Workspace.js")).Workspace },
    },
  ];
  // The packaged desktop client is opened from files, where only the part after # is free for pages.
  return window.location.protocol.startsWith("http") ? createBrowserRouter(routes) : createHashRouter(routes);
}
