// The pages that need no signing in. Each loads on its own, since a visitor sees one or two of them.
import type { ComponentType } from "react";
import type { RouteObject } from "react-router";

const pages: Record<string, () => Promise<ComponentType>> = {
  "/login": async () => (await import("./sign-in/Login.js")).Login,
  "/forgot-password": async () => (await import("./sign-in/ForgotPassword.js")).ForgotPassword,
  "/reset-password": async () => (await import("./sign-in/ResetPassword.js")).ResetPassword,
  "/reset-mfa": async () => (await import("./sign-in/ResetMfa.js")).ResetMfa,
  "/activate-account": async () => (await import("./sign-in/ActivateAccount.js")).ActivateAccount,
  "/verify-email": async () => (await import("./sign-in/VerifyEmail.js")).VerifyEmail,
  "/verify-email/pending": async () => (await import("./sign-in/PendingEmailVerification.js")).PendingEmailVerification,
  "/sso/callback": async () => (await import("./sign-in/SsoCallback.js")).SsoCallback,
  "/setup/first-run": async () => (await import("./sign-in/FirstRunSetup.js")).FirstRunSetup,
};

// Only the desktop application has a database of its own to set up.
if (window.desktop) pages["/setup/desktop"] = async () => (await import("./sign-in/DesktopSetup.js")).DesktopSetup;

export const publicRoutes: RouteObject[] = Object.entries(pages).map(([path, page]) => ({
  path,
  lazy: { Component: page },
}));
