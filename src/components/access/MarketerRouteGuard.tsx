// People who work in marketing alone see contacts and campaigns, and nothing of the books.
import type { ReactNode } from "react";
import { Navigate, useLocation } from "react-router";
import { useCurrentUser } from "../../lib/session.js";

/**
 * These are whole paths, compared exactly: /tasks is in the list, but /tasks/5 does not match it.
 * Keep /contacts here, since the guard redirects there and would otherwise refuse its own target.
 */
const marketerPages = [
  "/contacts",
  "/contact-center",
  "/intelligence/executive",
  "/notifications",
  "/workspace",
  "/workflows",
  "/organization",
  "/tasks",
  "/support",
  "/marketing/campaigns",
  "/customers/pipeline",
  "/account",
  "/settings/my-account",
  "/settings/account",
];

export function MarketerRouteGuard({ children }: { children: ReactNode }) {
  const user = useCurrentUser();
  const { pathname } = useLocation();
  return user?.role === "marketer" && !mayMarketerOpen(pathname) ? <Navigate to="/contacts" replace /> : children;
}

export function mayMarketerOpen(pathname: string): boolean {
  // The pattern needs the slash after the name, so /crm/leads matches and /crm alone does not.
  return marketerPages.includes(pathname) || /^\/(crm|settings\/my-account)\//.test(pathname);
}
