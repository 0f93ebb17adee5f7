// The signed-in workspace: finds the page for the address and shows it.
import { type ComponentType, lazy, Suspense } from "react";
import { Route, Routes } from "react-router";
import { workspaceRoutes } from "../../pages/workspaceRoutes.js";

const pages = workspaceRoutes.map((route) => ({
  ...route,
  Page: lazy(async (): Promise<{ default: ComponentType }> => ({ default: await route.page() })),
}));

export function Workspace() {
  return (
    <Suspense>
      <Routes>
        {pages.map(({ path, Page }) => (
          <Route key={path} path={path} element={<Page />} />
        ))}
      </Routes>
    </Suspense>
  );
}
