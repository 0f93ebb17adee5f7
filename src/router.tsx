// Which address shows which page: the pages anyone may open, and behind them the signed-in workspace.
import { createBrowserRouter, createHashRouter } from "react-router";
import { publicRoutes } from "./pages/publicRoutes.js";

export function createClientRouter() {
  const routes = [
    ...publicRoutes,
    {
      path: "*",
      lazy: { Component: async () => (await import("./components/shell/Workspace.js")).Workspace },
    },
  ];
  // The packaged desktop client is opened from files, where only the part after # is free for pages.
  return window.location.protocol.startsWith("http") ? createBrowserRouter(routes) : createHashRouter(routes);
}
