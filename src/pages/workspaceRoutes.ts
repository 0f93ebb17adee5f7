// The pages of the signed-in workspace. Each area lists its own in `src/pages/<area>/routes.ts`.
import type { ComponentType } from "react";

export type WorkspaceRoute = {
  /** As in "/gl/journals" or "/ar/customers/:id/report". */
  path: string;
  page: () => Promise<ComponentType>;
  /** The person needs this privilege, or one of the list. */
  privilege?: string;
  anyPrivilege?: readonly string[];
};

const areas = import.meta.glob<{ routes: WorkspaceRoute[] }>("./*/routes.ts", { eager: true });

export const workspaceRoutes: readonly WorkspaceRoute[] = Object.values(areas).flatMap((area) => area.routes);
