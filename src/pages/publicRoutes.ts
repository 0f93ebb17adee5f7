// The pages that need no signing in. Each loads on its own, since a visitor sees one or two of them.
import type { RouteObject } from "react-router";
import { NotFoundPage } from "../components/status/NotFoundPage.js";

export const publicRoutes: RouteObject[] = [{ path: "/login", Component: NotFoundPage }];
