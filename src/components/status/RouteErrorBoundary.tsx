// A page that cannot be drawn leaves the rest of the program usable.
import { Component, type ErrorInfo, type ReactNode } from "react";
import { Button } from "../../design-system/Button.js";
import { translate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { StatusPage } from "./StatusPage.js";

/**
 * Replaces a failed page with a StatusPage alert and offers two ways on: drawing the children
 * again, or reloading everything. getDerivedStateFromError switches to the alert,
 * componentDidCatch only logs, and "Try again" clears the state so that render returns the
 * children once more. If they throw again, the same path brings the alert back.
 */
export class RouteErrorBoundary extends Component<{ children: ReactNode }, { error: unknown; hasFailed: boolean }> {
  /**
   * A flag of its own tells failure from rest, since the thrown value may itself be null or
   * undefined.
   */
  override state = { error: null as unknown, hasFailed: false };

  static getDerivedStateFromError(error: unknown) {
    return { error, hasFailed: true };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error("RouteErrorBoundary caught an error", error, componentStack);
  }

  override render() {
    const { error, hasFailed } = this.state;
    // The children stay away until the state is cleared or the boundary is mounted anew; passing
    // other children does not reset it.
    if (!hasFailed) return this.props.children;
    return (
      <StatusPage
        title={translate("This page hit an error")}
        role="alert"
        action={
          <>
            <Button variant="primary" onClick={() => this.setState({ error: null, hasFailed: false })}>
              {translate("Try again")}
            </Button>
            <Button onClick={() => window.location.reload()}>{translate("Reload app")}</Button>
            <details className="mt-3 w-full text-ink-2">
              <summary>{translate("Error details")}</summary>
              <p dir="ltr" className="mt-1 select-text">
                {messageOf(error, String(error))}
              </p>
            </details>
          </>
        }
      >
        {translate(
          "The rest of the app is still working. You can retry this page, or switch to another screen from the sidebar.",
        )}
      </StatusPage>
    );
  }
}
