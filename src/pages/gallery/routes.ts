// The pages on which all blocks of the kit can be judged side by side.
import { textToTranslate } from "../../i18n/useTranslate.js";
import type { WorkspaceRoute } from "../workspaceRoutes.js";

/**
 * Lists the gallery's addresses, each with a label and a function that fetches its page. All of
 * them are marked as working without a book.
 */
export const routes: WorkspaceRoute[] = [
  {
    path: "/gallery",
    // The import sits inside the function, so the page's code is loaded when the function is
    // called and not along with this list.
    page: async () => (await import("./GalleryPage.js")).GalleryPage,
    label: textToTranslate("Gallery"),
    withoutBook: true,
  },
  {
    path: "/gallery/list",
    page: async () => (await import("./ListSpecimenPage.js")).ListSpecimenPage,
    label: textToTranslate("Sales invoices"),
    withoutBook: true,
  },
  {
    path: "/gallery/register",
    page: async () => (await import("./RegisterSpecimenPage.js")).RegisterSpecimenPage,
    label: textToTranslate("Departments"),
    withoutBook: true,
  },
  {
    path: "/gallery/shop",
    page: async () => (await import("./ShopSpecimenPage.js")).ShopSpecimenPage,
    label: textToTranslate("Shop counter"),
    withoutBook: true,
  },
];
