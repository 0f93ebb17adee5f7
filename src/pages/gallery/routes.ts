// The pages on which all blocks of the kit can be judged side by side.
import type { WorkspaceRoute } from "../workspaceRoutes.js";

export const routes: WorkspaceRoute[] = [
  { path: "/gallery", page: async () => (await import("./GalleryPage.js")).GalleryPage },
  { path: "/gallery/list", page: async () => (await import("./ListSpecimenPage.js")).ListSpecimenPage },
];
